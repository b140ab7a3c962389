#pragma once

#include "HAL/CriticalSection.h"
#include "Misc/AssertionMacros.h"
#include "Misc/Optional.h"
#include "Templates/Atomic.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"

/** State shared by a promise and its future, without the value. */
class ENGINE_API FFutureState
{
public:
	bool IsComplete() const { return Completed.Load(EMemoryOrder::Acquire) != 0; }
	void Wait() const;
	/** Waits for at most `seconds`. Returns false if the state is not complete by then. */
	bool WaitFor(double seconds) const;
	/** Calls the function on completion, on the completing thread. If the state is already complete, calls it immediately. */
	void OnComplete(TUniqueFunction<void()> function);
	void Complete();

private:
	TAtomic<int32> Completed = 0;
	FCriticalSection Section;
	TUniqueFunction<void()> Continuation;
};

template <typename T>
class TFutureState : public FFutureState
{
public:
	/** Value of the promise. Empty if the promise was destroyed without setting a value. May be read only after completion. */
	TOptional<T> Value;
};

/** A value that a promise supplies later. */
template <typename T>
class TFuture
{
public:
	TFuture() = default;
	explicit TFuture(TSharedPtr<TFutureState<T>> state) : State(MoveTemp(state)) {}
	TFuture(TFuture&&) = default;
	TFuture& operator=(TFuture&&) = default;

	/** Returns false for a future that was not created by a promise, and after a call of Next. */
	bool IsValid() const { return State.IsValid(); }
	/** Returns true if the value was set, or if the promise was destroyed without setting one. */
	bool IsReady() const { return State.IsValid() && State->IsComplete(); }
	void Wait() const { State->Wait(); }
	bool WaitFor(double seconds) const { return State->WaitFor(seconds); }

	/** Waits for the value and returns it. Fatal if the promise was destroyed without setting a value. */
	const T& Get() const
	{
		Wait();
		checkf(State->Value.IsSet(), TEXT("The promise was dropped without a value"));
		return State->Value.GetValue();
	}

	/** Calls function(value) on the thread that sets the value, or immediately if it is set. This future is invalid afterwards. */
	template <typename Function>
	void Next(Function&& function)
	{
		TSharedPtr<TFutureState<T>> state = MoveTemp(State);
		state->OnComplete(
			[state, function = Forward<Function>(function)]() mutable
			{
				if (state->Value.IsSet())
				{
					function(MoveTemp(state->Value.GetValue()));
				}
			});
	}

private:
	TSharedPtr<TFutureState<T>> State;
};

/** Sets the value of one future, at most once. May be used on any thread. */
template <typename T>
class TPromise
{
public:
	TPromise() : State(MakeShared<TFutureState<T>>()) {}
	TPromise(TPromise&& other) = default;
	TPromise& operator=(TPromise&& other)
	{
		Swap(State, other.State);
		return *this;
	}
	~TPromise()
	{
		if (State.IsValid() && !State->IsComplete())
		{
			State->Complete();
		}
	}

	TFuture<T> GetFuture() { return TFuture<T>(State); }

	void SetValue(T value)
	{
		check(!State->IsComplete());
		State->Value.Emplace(MoveTemp(value));
		State->Complete();
	}

private:
	TSharedPtr<TFutureState<T>> State;
};
