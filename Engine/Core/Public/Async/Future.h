#pragma once

#include "HAL/CriticalSection.h"
#include "Misc/AssertionMacros.h"
#include "Misc/Optional.h"
#include "Templates/Atomic.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"

/** What a promise and its future share, apart from the value. */
class ENGINE_API FFutureState
{
public:
	bool IsComplete() const { return Completed.Load(EMemoryOrder::Acquire) != 0; }
	void Wait() const;
	/** False when the time is up first. */
	bool WaitFor(double seconds) const;
	/** Calls the function once complete: on the thread that completes, or here and now when that has happened. */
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
	/** Stays empty when the promise was dropped. Read once complete. */
	TOptional<T> Value;
};

/** A value that somebody promised to supply, held by the one who waits for it. */
template <typename T>
class TFuture
{
public:
	TFuture() = default;
	explicit TFuture(TSharedPtr<TFutureState<T>> state) : State(MoveTemp(state)) {}
	TFuture(TFuture&&) = default;
	TFuture& operator=(TFuture&&) = default;

	/** False for a future that never had a promise or was used up. */
	bool IsValid() const { return State.IsValid(); }
	/** True once the value is there, and also when the promise was dropped without one. */
	bool IsReady() const { return State.IsValid() && State->IsComplete(); }
	void Wait() const { State->Wait(); }
	bool WaitFor(double seconds) const { return State->WaitFor(seconds); }

	/** Waits for the value. A promise dropped without one is fatal here. */
	const T& Get() const
	{
		Wait();
		checkf(State->Value.IsSet(), TEXT("The promise was dropped without a value"));
		return State->Value.GetValue();
	}

	/**
	 * Uses this future up: calls function(value) once the value is there, on the thread that supplies it, or at once.
	 * Nothing is called when the promise is dropped without a value.
	 */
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

/** Supplies the value of one future, at most once and from any thread. */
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
