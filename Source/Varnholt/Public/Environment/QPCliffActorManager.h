#pragma once

#include "GameFramework/Actor.h"
#include "QPCliffActorManager.generated.h"

class AQPCliffActor;
class FQPAsyncCliffGrassBuilderTask;
template <typename T>
class FAsyncTask;

/** Checks once per second which cliff plants are ready, and shows them. Each world has its own manager, created on first use. */
UCLASS()
class VARNHOLT_API AQPCliffActorManager : public AActor
{
	GENERATED_BODY()
public:
	AQPCliffActorManager();
	~AQPCliffActorManager() override;

	/** Starts the task, which creates plants. They are not shown if the cliff is destroyed or insignificant when the task ends. */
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
