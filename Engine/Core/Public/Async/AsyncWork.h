#pragma once

#include "Templates/Utility.h"

#include <atomic>

/** Base of the classes that FAsyncTask runs: work that is always finished once it began. */
class FNonAbandonableTask
{
};

/** The part of FAsyncTask that doesn't depend on the work. */
class ENGINE_API FAsyncTaskBase
{
public:
	FAsyncTaskBase() = default;
	virtual ~FAsyncTaskBase();
	FAsyncTaskBase(const FAsyncTaskBase&) = delete;
	FAsyncTaskBase& operator=(const FAsyncTaskBase&) = delete;

	/** Runs the work on a background thread. */
	void StartBackgroundTask();
	/** Runs the work here and now. */
	void StartSynchronousTask();

	/** True when the work is through, or was never started: its results may then be read. */
	bool IsDone() const { return State.load(std::memory_order_acquire) <= EState::Done; }
	/** Takes the work back if it has not begun. False when it has. */
	bool Cancel();
	/** Returns when the work is through. What has not begun is done here and now, unless told to wait for the other thread. */
	void EnsureCompletion(bool doWorkOnThisThreadIfNotStarted = true);

protected:
	virtual void DoTaskWork() = 0;

private:
	enum class EState : uint8
	{
		Idle,
		Done,
		Queued,
		Running,
	};
	std::atomic<EState> State = EState::Idle;
};

/**
 * Work for a background thread together with its results: T has a DoWork().
 *
 * The owner starts it, asks IsDone or waits, then reads the results through GetTask. It may be started again after that.
 */
template <typename T>
class FAsyncTask : public FAsyncTaskBase
{
public:
	template <typename... Args>
	explicit FAsyncTask(Args&&... args) : Task(Forward<Args>(args)...)
	{
	}

	T& GetTask() { return Task; }
	const T& GetTask() const { return Task; }

private:
	void DoTaskWork() override { Task.DoWork(); }

	T Task;
};
