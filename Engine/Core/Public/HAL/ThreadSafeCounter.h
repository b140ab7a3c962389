#pragma once

#include "CoreTypes.h"

#include <atomic>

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
	T Decrement() { return --Counter; }
	/** The number before the change, as with the next three. */
	T Add(T amount) { return Counter.fetch_add(amount); }
	T Subtract(T amount) { return Counter.fetch_sub(amount); }
	T Set(T value) { return Counter.exchange(value); }
	T Reset() { return Set(0); }
	T GetValue() const { return Counter; }

private:
	std::atomic<T> Counter;
};

using FThreadSafeCounter = TThreadSafeCounter<int32>;
using FThreadSafeCounter64 = TThreadSafeCounter<int64>;
