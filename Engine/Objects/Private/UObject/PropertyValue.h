#pragma once

#include "UObject/Property.h"

/** One value of a property's type, zero, empty or null at first. Lives as long as this. */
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
