#pragma once

#include "Templates/SharedPointer.h"

/** Base class for the work of an FAsyncTask. Work that has begun cannot be canceled. */
class FNonAbandonableTask
{
};

/** Part of FAsyncTask that does not depend on the type of the work. */
class ENGINE_API FAsyncTaskBase
{
public:
	/** Must not be called while the work is queued or running. */
	void StartBackgroundTask();

	/** Returns true if no work is queued or running. Only then may the results be read. */
	bool IsDone() const;
	/** Cancels work that has not begun. Returns false if the work has already begun. */
	bool Cancel();
	/**
	 * Waits until the work is done. Work that has not begun runs on the calling thread, unless the parameter is false. Rethrows the
	 * exception of the work.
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
	/** Shared with the task queue, which may still contain canceled work after this object was deleted. */
	TSharedPtr<FRun> Run;
};

/**
 * Work for a background thread, together with its results. T needs a function DoWork().
 *
 * Read the results through GetTask after IsDone. The work must be done or canceled before this object is deleted.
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
