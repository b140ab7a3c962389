#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** Counter that several threads may change at the same time. */
template <typename T>
class TThreadSafeCounter
{
public:
	TThreadSafeCounter(T value = 0) : Counter(value) {}
	TThreadSafeCounter(const TThreadSafeCounter& other) : Counter(other.GetValue()) {}
	TThreadSafeCounter& operator=(const TThreadSafeCounter&) = delete;

	/** Returns the new value. */
	T Increment() { return ++Counter; }
	/** Add, Subtract, Set and Reset return the previous value. */
	T Add(T amount) { return Counter.FetchAdd(amount); }
	T Subtract(T amount) { return Counter.FetchSub(amount); }
	T Set(T value) { return Counter.Exchange(value); }
	T Reset() { return Set(0); }
	T GetValue() const { return Counter; }

private:
	TAtomic<T> Counter;
};

using FThreadSafeCounter = TThreadSafeCounter<int32>;
