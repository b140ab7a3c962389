#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** A number that several threads count on. */
template <typename T>
class TThreadSafeCounter
{
public:
	TThreadSafeCounter(T value = 0) : Counter(value) {}
	TThreadSafeCounter(const TThreadSafeCounter& other) : Counter(other.GetValue()) {}
	TThreadSafeCounter& operator=(const TThreadSafeCounter&) = delete;

	/** The number after the step. */
	T Increment() { return ++Counter; }
	/** The number before the change, as with the next three. */
	T Add(T amount) { return Counter.FetchAdd(amount); }
	T Subtract(T amount) { return Counter.FetchSub(amount); }
	T Set(T value) { return Counter.Exchange(value); }
	T Reset() { return Set(0); }
	T GetValue() const { return Counter; }

private:
	TAtomic<T> Counter;
};

using FThreadSafeCounter = TThreadSafeCounter<int32>;
