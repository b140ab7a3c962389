#include "FactoryTick/QPBackgroundThread.h"

#include "Async/Async.h"
#include "Buildables/QPBuildable.h"
#include "Engine/World.h"
#include "FactoryTick/PoolRoot.h"
#include "HAL/IConsoleManager.h"
#include "HAL/RunnableThread.h"
#include "Items/QPItemDescriptor.h"
#include "Misc/CoreGlobals.h"
#include "Player/QPPlayerControllerBase.h"
#include "VarnholtLog.h"

namespace
{
	TAutoConsoleVariable<int32> PoolerEnabled(
		TEXT("Pooler.Enabled"), 1, TEXT("0 = Off, 1 = True"), ECVF_Cheat | ECVF_RenderThreadSafe);

	// Maximum sleep times of the background thread, in milliseconds
	constexpr uint32 RestBetweenFrames = 10;
	constexpr uint32 RestForTask = 50;
	constexpr uint32 RestWhileDisabled = 1000;
}

FQPBackgroundThread* FQPBackgroundThread::Runnable = nullptr;

// Lifecycle

FQPBackgroundThread* FQPBackgroundThread::InitVarnholtBackgroundThread(UWorld* world)
{
	if (!IsValid(world) || world->bIsTearingDown)
	{
		UE_LOG(LogPoolSystem, Error, TEXT("Failed to make thread, this is bIsTearingDown."));
		return nullptr;
	}
	if (Runnable && !Runnable->GetWorldContext())
	{
		Shutdown(world);
	}
	if (!Runnable)
	{
		Runnable = new FQPBackgroundThread(world);
	}
	UE_LOG(LogPoolSystem, Warning, TEXT("Initializing QPBackgroundThread for world context %p"), world);
	return Runnable;
}

void FQPBackgroundThread::Shutdown(const UWorld* world)
{
	const UWorld* const served = Runnable ? Runnable->GetWorldContext() : nullptr;
	if (!Runnable || (served && served != world))
	{
		return;
	}
	Runnable->EnsureCompletion();
	delete Exchange(Runnable, nullptr);
}

FQPBackgroundThread::FQPBackgroundThread(UWorld* world) : mWorldContext(world), mLastFrameCounter(GFrameCounter)
{
	mThread.Reset(FRunnableThread::Create(this, TEXT("VarnholtBackgroundTasks"), 0, TPri_Lowest));
}

FQPBackgroundThread::~FQPBackgroundThread()
{
	mThread.Reset();
	Cleanup();
}

void FQPBackgroundThread::Cleanup()
{
	for (const TUniquePtr<FPoolHandle>& handle : mHandles)
	{
		if (AQPBuildable* const building = Cast<AQPBuildable>(handle->GetOwner()))
		{
			building->mPoolHandles.Empty();
		}
	}
}

void FQPBackgroundThread::EnsureCompletion()
{
	check(IsInGameThread());
	Stop();
	if (mThread)
	{
		mThread->WaitForCompletion();
	}
	for (int32 index = 0; index < mTasks.Num(); ++index)
	{
		UE_LOG(LogPoolSystem, Warning, TEXT("Killed a lingering taskgraph task"));
	}
	mTasks.Empty();
}

void FQPBackgroundThread::Stop()
{
	mStopTaskCounter->Increment();
	mNews->Trigger();
}

bool FQPBackgroundThread::Init()
{
	UE_LOG(LogPoolSystem, Verbose, TEXT(" Initialized background thread "));
	InitializeDefaultPoolComponents();
	return true;
}

uint32 FQPBackgroundThread::Run()
{
	if (!RunOnGameThread([this] { SpawnPoolRoot(); }) || !mPoolOwner.IsValid())
	{
		return 0;
	}
	while (IsThreadHealthy())
	{
		if (!PoolerEnabled.GetValueOnAnyThread())
		{
			mNews->Wait(RestWhileDisabled);
			continue;
		}
		RunPass();
		while (IsThreadHealthy() && mLastFrameCounter == GFrameCounter)
		{
			mNews->Wait(RestBetweenFrames);
		}
		mLastFrameCounter = GFrameCounter;
	}
	return 0;
}

void FQPBackgroundThread::RunPass()
{
	ApplyScalability();
	ResolveHandles_internal();
	ResolveHandleStates_internal();
	ResolveUpdates_internal();
	ResolveRegisterActor_internal();
	ResolveEnvironmentAwareness_internal();
	ResolveProductionQueue();
	const bool hasView = mView.IsSet();
	if (hasView)
	{
		UpdateItems(mView.GetValue());
	}
	const auto finish = [this, hasView]
	{
		if (hasView)
		{
			UpdateComponents();
		}
		FindView();
	};
	if (RunOnGameThread(finish) && hasView)
	{
		RefreshScalabilityVariables();
	}
}

bool FQPBackgroundThread::RunOnGameThread(TUniqueFunction<void()> task)
{
	const FGraphEventRef event = MakeShared<FGraphEvent>();
	mTasks.Add(event);
	AsyncTask(ENamedThreads::GameThread,
		[this, stops = mStopTaskCounter, event, task = MoveTemp(task)]
		{
			// If the counter is 0, the background thread runs. Only the game thread, which runs this task, could stop it.
			if (stops->GetValue() == 0)
			{
				task();
				event->SetComplete();
				mNews->Trigger();
			}
		});
	while (!event->IsComplete())
	{
		if (!IsThreadHealthy())
		{
			return false;
		}
		mNews->Wait(RestForTask);
	}
	mTasks.Remove(event);
	return true;
}

void FQPBackgroundThread::FindView()
{
	mView.Reset();
	const UWorld* const world = GetWorldContext();
	check(world);
	if (const AQPPlayerControllerBase* const player = Cast<AQPPlayerControllerBase>(world->GetFirstPlayerController()))
	{
		FVector location;
		FRotator rotation;
		player->GetPlayerViewPoint(location, rotation);
		mView = location;
	}
}

void FQPBackgroundThread::EnqueueProductionEntry(TSubclassOf<UQPItemDescriptor> itemClass, uint64 amount)
{
	if (Runnable)
	{
		Runnable->mProductionQueue.Enqueue({itemClass, amount});
	}
}

void FQPBackgroundThread::ResolveProductionQueue()
{
	for (FProductionEntry entry; mProductionQueue.Dequeue(entry);)
	{
		mProductionTotals.FindOrAdd(entry.ItemClass) += entry.Amount;
	}
}

uint64 FQPBackgroundThread::GetProductionTotal(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	return mProductionTotals.FindRef(itemClass);
}
