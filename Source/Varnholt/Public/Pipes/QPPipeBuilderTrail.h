#pragma once

#include "GameFramework/Actor.h"
#include "QPPipeBuilderTrail.generated.h"

class AQPBuildablePipeline;

/** Lets the pipes of a pipe builder appear one after the other, in the order in which they were laid. Until then nobody sees them. */
UCLASS()
class VARNHOLT_API AQPPipeBuilderTrail : public AActor
{
	GENERATED_BODY()
public:
	AQPPipeBuilderTrail();
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;

	/** Server. It has begun to play. */
	void AddPipeline(AQPBuildablePipeline* pipeline);
	/** The next one need not wait until the present one's effect has ended. */
	UFUNCTION(BlueprintCallable)
	void EffectDone() { mCurrentPipeline = nullptr; }

private:
	void PlayBuildEffect();

	/** The oldest first. */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildablePipeline>> mPipesToTraverse;
	UPROPERTY()
	TObjectPtr<AQPBuildablePipeline> mCurrentPipeline;
};
