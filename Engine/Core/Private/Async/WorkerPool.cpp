#include "Async/WorkerPool.h"

#include "HAL/PlatformMisc.h"
#include "Misc/CoreGlobals.h"
#include "Templates/Utility.h"

#include <pthread.h>

namespace
{
	/** True while the current thread runs a batch. */
	thread_local constinit bool IsInBatch = false;

	/** Checks the condition for a short time before the thread sleeps, because waking a thread takes longer than most ParallelFor calls. */
	template <typename Condition>
	bool SpinUntil(const Condition& condition)
	{
		static const int32 looks = FPlatformMisc::NumberOfCores() > 1 ? 2000 : 0;
		for (int32 look = 0; look < looks; ++look)
		{
			if (condition())
			{
				return true;
			}
			__builtin_ia32_pause();
		}
		return false;
	}
}

FWorkerPool& FWorkerPool::Get()
{
	// Never destroyed, because the threads use this object until the process ends.
	static FWorkerPool& pool = *new FWorkerPool;
	return pool;
}

FWorkerPool::FWorkerPool()
{
	SetNumWorkers(0);
}

void FWorkerPool::SetNumWorkers(int32 count)
{
	const int32 wanted = count > 0 ? count : FPlatformMisc::NumberOfCores();
	if (wanted == GetNumWorkers())
	{
		return;
	}
	IsStopping = true;
	Idle.Wake();
	for (std::thread& thread : Threads)
	{
		thread.join();
	}
	Threads.clear();
	IsStopping = false;
	while (GetNumWorkers() < wanted)
	{
		Threads.emplace_back(&FWorkerPool::RunWorker, this);
	}
}

void FWorkerPool::RunWorker()
{
	pthread_setname_np(pthread_self(), "Worker");
	// Reads the turn counter before IsStopping. Otherwise, Sleep could miss the Wake call that stops the pool.
	for (int32 turn = Idle.GetTurn(); !IsStopping; turn = Idle.GetTurn())
	{
		if (!Help() && !SpinUntil([&] { return Idle.GetTurn() != turn; }))
		{
			Idle.Sleep(turn);
		}
	}
}

void FWorkerPool::Run(int32 count, int32 batchSize, UE::ParallelFor::FBatch batch, void* body)
{
	const bool isGameThread = IsInGameThread();
	// A nested call runs on its own thread, because the other workers are busy with the outer call.
	FPass* const pass = IsInBatch ? nullptr : TakePlace(isGameThread);
	if (!pass)
	{
		batch(body, 0, count);
		return;
	}

	pass->Count = count;
	pass->BatchSize = batchSize;
	pass->NumBatches = (count - 1) / batchSize + 1;
	pass->Batch = batch;
	pass->Body = body;
	pass->NextBatch.Store(0, EMemoryOrder::Relaxed);
	pass->State.FetchOr(1);
	if (const int32 batchesForOthers = pass->NumBatches - (isGameThread ? 0 : 1); batchesForOthers > 0)
	{
		Idle.Wake(batchesForOthers);
	}
	if (!isGameThread)
	{
		DoBatches(*pass, false);
	}
	Wait(*pass);

	std::exception_ptr failure;
	if (pass->HasFailed.Load(EMemoryOrder::Relaxed))
	{
		Swap(failure, pass->Failure);
		pass->HasFailed.Store(false, EMemoryOrder::Relaxed);
	}
	pass->IsTaken.Store(false, EMemoryOrder::Release);
	if (failure)
	{
		std::rethrow_exception(failure);
	}
}

FWorkerPool::FPass* FWorkerPool::TakePlace(bool isGameThread)
{
	if (isGameThread)
	{
		return &GameThreadPass();
	}
	for (int32 place = 1; place < MaxPasses; ++place)
	{
		FPass& pass = Passes[place];
		if (!pass.IsTaken.Load(EMemoryOrder::Relaxed) && !pass.IsTaken.Exchange(true, EMemoryOrder::Acquire))
		{
			int32 end = EndOfPlaces;
			while (end <= place && !EndOfPlaces.CompareExchange(end, place + 1))
			{
			}
			return &pass;
		}
	}
	return nullptr;
}

bool FWorkerPool::TryEnter(FPass& pass)
{
	if (!IsOpen(pass))
	{
		return false;
	}
	if ((pass.State.FetchAdd(2) & 1) != 0)
	{
		return true;
	}
	Leave(pass);
	return false;
}

void FWorkerPool::Leave(FPass& pass)
{
	// Another ParallelFor call may already use `pass` after this subtraction. At worst, a thread is woken without need.
	if (pass.State.FetchSub(2) == 2 && pass.IsOwnerAsleep)
	{
		UE::Futex::Wake(pass.State);
	}
}

void FWorkerPool::DoBatches(FPass& pass, bool givesWay)
{
	const TGuardValue<bool> guard(IsInBatch, true);
	while (!givesWay || !IsOpen(GameThreadPass()))
	{
		const int32 batch = pass.NextBatch.FetchAdd(1, EMemoryOrder::Relaxed);
		if (batch >= pass.NumBatches)
		{
			pass.State.FetchAnd(~1);
			return;
		}
		const int32 begin = batch * pass.BatchSize;
		const int32 size = pass.Count - begin < pass.BatchSize ? pass.Count - begin : pass.BatchSize;
		try
		{
			pass.Batch(pass.Body, begin, begin + size);
		}
		catch (...)
		{
			// The thread that called ParallelFor gets the first exception. Batches that have not begun are not run any more.
			if (!pass.HasFailed.Exchange(true))
			{
				pass.Failure = std::current_exception();
			}
			pass.NextBatch = pass.NumBatches;
		}
	}
}

bool FWorkerPool::Help()
{
	const int32 end = EndOfPlaces.Load(EMemoryOrder::Relaxed);
	for (int32 place = 0; place < end; ++place)
	{
		FPass& pass = Passes[place];
		if (TryEnter(pass))
		{
			DoBatches(pass, &pass != &GameThreadPass());
			Leave(pass);
			return true;
		}
	}
	return false;
}

void FWorkerPool::Wait(FPass& pass)
{
	if (SpinUntil([&] { return pass.State.Load() == 0; }))
	{
		return;
	}
	pass.IsOwnerAsleep = true;
	for (int32 state; (state = pass.State.Load()) != 0;)
	{
		UE::Futex::Wait(pass.State, state);
	}
	pass.IsOwnerAsleep = false;
}
