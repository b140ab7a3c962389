#include "Environment/QPCliffActorManager.h"

#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPCliffActor.h"
#include "QPCliffGrassBuilder.h"

AQPCliffActorManager::AQPCliffActorManager()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 1.f;
}

AQPCliffActorManager::~AQPCliffActorManager() = default;

void AQPCliffActorManager::EnqueueTask(
	UWorld* world, TUniquePtr<FAsyncTask<FQPAsyncCliffGrassBuilderTask>> task, AQPCliffActor* cliff)
{
	// Cached, because a search goes through all actors, and this function is called very often.
	static TWeakObjectPtr<AQPCliffActorManager> last;
	if (!last.IsValid() || last->GetWorld() != world)
	{
		const TActorIterator<AQPCliffActorManager> known(world);
		last = known ? *known : world->SpawnActor<AQPCliffActorManager>();
	}
	AQPCliffActorManager* const manager = last.Get();
	if (!manager)
	{
		UE_LOG(LogTemp, Error, TEXT("Failed to spawn AQPCliffActorManager"));
		return;
	}
	task->StartBackgroundTask();
	manager->mTasks.Add({MoveTemp(task), cliff});
}

void AQPCliffActorManager::Tick(float dt)
{
	Super::Tick(dt);
	mTasks.RemoveAllSwap(
		[](FCliffActorTaskData& data)
		{
			if (!data.mTask->IsDone())
			{
				return false;
			}
			if (data.mCliffActor.IsValid() && data.mCliffActor->IsSignificant())
			{
				data.mTask->GetTask().Apply();
			}
			return true;
		});
}

void AQPCliffActorManager::EndPlay(const EEndPlayReason::Type reason)
{
	for (const FCliffActorTaskData& data : mTasks)
	{
		if (!data.mTask->Cancel())
		{
			data.mTask->EnsureCompletion();
		}
	}
	mTasks.Empty();
	Super::EndPlay(reason);
}
