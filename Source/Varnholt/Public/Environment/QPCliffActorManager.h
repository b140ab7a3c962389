#pragma once

#include "GameFramework/Actor.h"
#include "QPCliffActorManager.generated.h"

class AQPCliffActor;
class FQPAsyncCliffGrassBuilderTask;
template <typename T>
class FAsyncTask;

/** Looks once a second which plants of cliffs are ready, and shows them. Each world has one of its own, made on first use. */
UCLASS()
class VARNHOLT_API AQPCliffActorManager : public AActor
{
	GENERATED_BODY()
public:
	AQPCliffActorManager();
	~AQPCliffActorManager() override;

	/** Begins it. The cliff's plants never appear when it goes, or nobody is near any more, before it is done. */
	static void EnqueueTask(UWorld* world, TUniquePtr<FAsyncTask<FQPAsyncCliffGrassBuilderTask>> task, AQPCliffActor* cliff);

	void Tick(float dt) override;
	void EndPlay(const EEndPlayReason::Type reason) override;

private:
	struct FCliffActorTaskData
	{
		TUniquePtr<FAsyncTask<FQPAsyncCliffGrassBuilderTask>> mTask;
		TWeakObjectPtr<AQPCliffActor> mCliffActor;
	};

	TArray<FCliffActorTaskData> mTasks;
};
