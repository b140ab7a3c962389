#pragma once

#include "Templates/TypeHash.h"

/** An element that detects containers which move it bytewise, destroy it twice or do not destroy it. */
class FTracked
{
public:
	static inline int32 NumAlive = 0;

	FTracked(int32 value = 0) : Value(value) { ++NumAlive; }
	FTracked(const FTracked& other) : Value(other.Get()) { ++NumAlive; }
	FTracked(FTracked&& other) : Value(other.Get())
	{
		++NumAlive;
		other.Value = -1;
	}
	~FTracked()
	{
		Get();
		Self = nullptr;
		--NumAlive;
	}
	FTracked& operator=(const FTracked& other)
	{
		Value = other.Get();
		return *this;
	}
	FTracked& operator=(FTracked&& other)
	{
		Value = other.Get();
		other.Value = &other == this ? Value : -1;
		return *this;
	}

	int32 Get() const
	{
		check(Self == this);
		return Value;
	}
	friend bool operator==(const FTracked& a, const FTracked& b) { return a.Get() == b.Get(); }
	friend bool operator<(const FTracked& a, const FTracked& b) { return a.Get() < b.Get(); }
	friend uint32 GetTypeHash(const FTracked& tracked) { return tracked.Get() % 7; }

private:
	int32 Value;
	const FTracked* Self = this;
};
