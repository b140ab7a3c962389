#include "Async/AsyncWork.h"

#include "Async/BackgroundThreads.h"
#include "Async/Failure.h"
#include "HAL/Futex.h"
#include "Misc/AssertionMacros.h"

#include <exception>

struct FAsyncTaskBase::FRun
{
	enum EState : int32
	{
		Queued,
		Running,
		Done,
	};
	TAtomic<int32> State = Queued;
	/** Exception that ended the work. Stored until the owner of the task waits for the work. */
	std::exception_ptr Failure;

	~FRun()
	{
		if (Failure)
		{
			RethrowAtPump(Failure);
		}
	}

	/** Marks the work as running. Returns true only for the first caller, which then has to run or cancel the work. */
	bool TryBegin()
	{
		int32 expected = Queued;
		return State.CompareExchange(expected, Running);
	}

	void Execute(FAsyncTaskBase& task)
	{
		try
		{
			task.DoTaskWork();
		}
		catch (...)
		{
			Failure = std::current_exception();
		}
		Finish();
	}

	void Finish()
	{
		State = Done;
		UE::Futex::Wake(State);
	}
};

FAsyncTaskBase::~FAsyncTaskBase()
{
	check(IsDone());
}

void FAsyncTaskBase::StartBackgroundTask()
{
	check(IsDone());
	Run = MakeShared<FRun>();
	BackgroundThreads::Post(
		[this, run = Run]
		{
			if (run->TryBegin())
			{
				run->Execute(*this);
			}
		});
}

bool FAsyncTaskBase::IsDone() const
{
	return !Run.IsValid() || Run->State == FRun::Done;
}

bool FAsyncTaskBase::Cancel()
{
	if (!Run.IsValid() || !Run->TryBegin())
	{
		return false;
	}
	Run->Finish();
	return true;
}

void FAsyncTaskBase::EnsureCompletion(bool doWorkOnThisThreadIfNotStarted)
{
	if (!Run.IsValid())
	{
		return;
	}
	if (doWorkOnThisThreadIfNotStarted && Run->TryBegin())
	{
		Run->Execute(*this);
	}
	for (int32 state; (state = Run->State) != FRun::Done;)
	{
		UE::Futex::Wait(Run->State, state);
	}
	if (const std::exception_ptr failure = Exchange(Run->Failure, nullptr))
	{
		std::rethrow_exception(failure);
	}
}
