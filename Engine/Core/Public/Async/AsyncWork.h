#pragma once

#include "Templates/SharedPointer.h"

/** Base of the classes that FAsyncTask runs: work that is always finished once it began. */
class FNonAbandonableTask
{
};

/** The part of FAsyncTask that doesn't depend on the work. */
class ENGINE_API FAsyncTaskBase
{
public:
	/** Runs the work on a background thread. It must not be under way already. */
	void StartBackgroundTask();

	/** True when no work is queued or running: what it left behind may then be read. */
	bool IsDone() const;
	/** Takes the work back if it has not begun. False when it has. */
	bool Cancel();
	/**
	 * Returns when the work is through. What has not begun is done here and now, unless told to leave it to the other thread.
	 * A check that failed in the work is reported again here, in tests.
	 */
	void EnsureCompletion(bool doWorkOnThisThreadIfNotStarted = true);

protected:
	FAsyncTaskBase() = default;
	virtual ~FAsyncTaskBase();
	FAsyncTaskBase(const FAsyncTaskBase&) = delete;
	FAsyncTaskBase& operator=(const FAsyncTaskBase&) = delete;

	virtual void DoTaskWork() = 0;

private:
	struct FRun;
	/** Shared with the queue, which may come upon it after it was cancelled and this object is gone. */
	TSharedPtr<FRun> Run;
};

/**
 * Work for a background thread together with its results: T has a DoWork().
 *
 * The owner starts it, asks IsDone or waits, then reads the results through GetTask and may start it again. It must be done or
 * cancelled before it is deleted.
 */
template <typename T>
class FAsyncTask final : public FAsyncTaskBase
{
public:
	template <typename... Args>
	explicit FAsyncTask(Args&&... args) : Task(static_cast<Args&&>(args)...)
	{
	}

	T& GetTask() { return Task; }
	const T& GetTask() const { return Task; }

private:
	void DoTaskWork() override { Task.DoWork(); }

	T Task;
};
