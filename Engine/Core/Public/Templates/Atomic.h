#pragma once

#include "CoreTypes.h"

/** Order of an atomic access relative to other memory accesses of its thread. */
enum class EMemoryOrder : int32
{
	/** Other accesses of the thread may happen before or after this one. */
	Relaxed = __ATOMIC_RELAXED,
	/** For reads: no later access happens before this one. */
	Acquire = __ATOMIC_ACQUIRE,
	/** For writes: no earlier access happens after this one. */
	Release = __ATOMIC_RELEASE,
	AcquireRelease = __ATOMIC_ACQ_REL,
	/** Like AcquireRelease. In addition, all threads see these accesses in the same order. */
	SequentiallyConsistent = __ATOMIC_SEQ_CST,
};

/** Value that several threads may access at the same time. Replaces std::atomic, because <atomic> slows down compilation. */
template <typename T>
class TAtomic
{
	static_assert(std::is_trivially_copyable_v<T> && (sizeof(T) & (sizeof(T) - 1)) == 0 && sizeof(T) <= 8);
	using Order = EMemoryOrder;

public:
	constexpr TAtomic() = default;
	constexpr TAtomic(T value) : Value(value) {}
	TAtomic(const TAtomic&) = delete;
	TAtomic& operator=(const TAtomic&) = delete;

	FORCEINLINE T Load(Order order = Order::SequentiallyConsistent) const
	{
		T value;
		__atomic_load(&Value, &value, int(order));
		return value;
	}
	FORCEINLINE void Store(T value, Order order = Order::SequentiallyConsistent) { __atomic_store(&Value, &value, int(order)); }
	FORCEINLINE T Exchange(T value, Order order = Order::SequentiallyConsistent)
	{
		T old;
		__atomic_exchange(&Value, &value, &old, int(order));
		return old;
	}
	/** Stores `value` if the current value equals `expected`. Otherwise returns false and sets `expected` to the current value. */
	FORCEINLINE bool CompareExchange(T& expected, T value, Order order = Order::SequentiallyConsistent)
	{
		const Order failed = order == Order::AcquireRelease ? Order::Acquire : order == Order::Release ? Order::Relaxed : order;
		return __atomic_compare_exchange(&Value, &expected, &value, false, int(order), int(failed));
	}
	FORCEINLINE operator T() const { return Load(); }
	FORCEINLINE T operator=(T value)
	{
		Store(value);
		return value;
	}

	// Arithmetic functions for numbers. The Fetch functions return the previous value.

	FORCEINLINE T FetchAdd(T amount, Order order = Order::SequentiallyConsistent)
	{
		return __atomic_fetch_add(&Value, amount, int(order));
	}
	FORCEINLINE T FetchSub(T amount, Order order = Order::SequentiallyConsistent)
	{
		return __atomic_fetch_sub(&Value, amount, int(order));
	}
	FORCEINLINE T FetchOr(T bits, Order order = Order::SequentiallyConsistent)
	{
		return __atomic_fetch_or(&Value, bits, int(order));
	}
	FORCEINLINE T FetchAnd(T bits, Order order = Order::SequentiallyConsistent)
	{
		return __atomic_fetch_and(&Value, bits, int(order));
	}
	FORCEINLINE T operator++() { return FetchAdd(1) + 1; }
	FORCEINLINE T operator++(int) { return FetchAdd(1); }
	FORCEINLINE T operator--() { return FetchSub(1) - 1; }
	FORCEINLINE T operator--(int) { return FetchSub(1); }
	FORCEINLINE T operator+=(T amount) { return FetchAdd(amount) + amount; }
	FORCEINLINE T operator-=(T amount) { return FetchSub(amount) - amount; }
	FORCEINLINE T operator|=(T bits) { return FetchOr(bits) | bits; }
	FORCEINLINE T operator&=(T bits) { return FetchAnd(bits) & bits; }

private:
	alignas(sizeof(T)) T Value{};
};
