#pragma once

#include "UObject/Property.h"

/** Temporary value of a property's type. Initially zero, empty or null. */
class FPropertyValue
{
public:
	explicit FPropertyValue(const FProperty* property);
	~FPropertyValue();
	FPropertyValue(const FPropertyValue&) = delete;
	FPropertyValue& operator=(const FPropertyValue&) = delete;

	void* Get() const { return Memory; }

private:
	const FProperty* Property;
	void* Memory;
	alignas(16) uint8 Small[48];
};
