#pragma once

#include "HAL/CriticalSection.h"
#include "Misc/AssertionMacros.h"
#include "Misc/Optional.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"

/** What a promise and its future share, apart from the value. */
class ENGINE_API FFutureStateBase
{
public:
	FFutureStateBase();
	~FFutureStateBase();
	FFutureStateBase(const FFutureStateBase&) = delete;
	FFutureStateBase& operator=(const FFutureStateBase&) = delete;

	bool IsComplete() const;
	void Wait() const;
	/** False when the time is up first. */
	bool WaitFor(double seconds) const;
	/** Runs the function once complete: on the thread that completes, or here when that has happened. */
	void OnComplete(TUniqueFunction<void()> function);

protected:
	void Complete();

private:
	struct FNative;
	FNative* Native;
};

template <typename T>
class TFutureState : public FFutureStateBase
{
public:
	void Fulfil(T&& value)
	{
		Value.Emplace(MoveTemp(value));
		Complete();
	}
	/** The promise is gone without a value. */
	void Abandon() { Complete(); }

	TOptional<T> Value;
};

template <typename T>
class TPromise;

/** A value that somebody promised to supply. Held by the one who waits for it. */
template <typename T>
class TFuture
{
public:
	TFuture() = default;
	TFuture(TFuture&&) = default;
	TFuture& operator=(TFuture&&) = default;

	bool IsValid() const { return State.IsValid(); }
	/** True once the value is there, and also when the promise was dropped without one. */
	bool IsReady() const { return State.IsValid() && State->IsComplete(); }
	void Wait() const { State->Wait(); }
	bool WaitFor(double seconds) const { return State->WaitFor(seconds); }

	/** Waits for the value. There must be one: a dropped promise has none. */
	const T& Get() const
	{
		Wait();
		checkf(State->Value.IsSet(), TEXT("The promise was dropped without a value"));
		return State->Value.GetValue();
	}

	/**
	 * Calls function(value) as soon as the value is there, on the thread that supplies it, and uses this future up.
	 * A promise dropped without a value calls nothing.
	 */
	template <typename Function>
	void Next(Function&& function)
	{
		TSharedPtr<TFutureState<T>> state = MoveTemp(State);
		TFutureState<T>* unowned = state.Get();
		unowned->OnComplete(
			[state = MoveTemp(state), function = Forward<Function>(function)]() mutable
			{
				if (state->Value.IsSet())
				{
					function(MoveTemp(state->Value.GetValue()));
				}
			});
	}

private:
	friend class TPromise<T>;
	TSharedPtr<TFutureState<T>> State;
};

/** The other end of a future: supplies the value, once, from any thread. It may be dropped without one. */
template <typename T>
class TPromise
{
public:
	TPromise() : State(MakeShared<TFutureState<T>>()) {}
	TPromise(TPromise&&) = default;
	TPromise& operator=(TPromise&& other)
	{
		Swap(State, other.State);
		return *this;
	}
	~TPromise()
	{
		if (State.IsValid() && !State->IsComplete())
		{
			State->Abandon();
		}
	}

	/** Only one future can be had. */
	TFuture<T> GetFuture()
	{
		check(!FutureRetrieved);
		FutureRetrieved = true;
		TFuture<T> future;
		future.State = State;
		return future;
	}

	void SetValue(T value)
	{
		check(!State->IsComplete());
		State->Fulfil(MoveTemp(value));
	}

private:
	TSharedPtr<TFutureState<T>> State;
	bool FutureRetrieved = false;
};
