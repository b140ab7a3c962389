#pragma once

#include "UObject/ObjectGlobals.h"

/** Protects an object from garbage collection as long as this exists, for objects that only a test refers to. */
template <typename T>
class TRooted
{
public:
	explicit TRooted(T* object = NewObject<T>()) : Object(object) { Object->AddToRoot(); }
	TRooted(const TRooted&) = delete;
	TRooted& operator=(const TRooted&) = delete;
	~TRooted() { Object->RemoveFromRoot(); }

	T* operator->() const { return Object; }
	operator T*() const { return Object; }

private:
	T* const Object;
};
