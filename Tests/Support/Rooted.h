#pragma once

#include "UObject/ObjectGlobals.h"

/** An object that nobody but a test refers to. The collection of garbage leaves it alone as long as this lives. */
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
