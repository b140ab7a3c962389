#pragma once

#include "GameFramework/Actor.h"
#include "QPPipeBuilderTrail.generated.h"

class AQPBuildablePipeline;

/**
 * Shows the pipes of a pipe builder one after the other, in the order in which they were built. Each pipe is hidden until the effect of the
 * previous pipe has ended.
 */
UCLASS()
class VARNHOLT_API AQPPipeBuilderTrail : public AActor
{
	GENERATED_BODY()
public:
	AQPPipeBuilderTrail();
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;

	/** Adds a pipe, and hides it until its build effect is played. The pipe must already have begun play. Server only. */
	void AddPipeline(AQPBuildablePipeline* pipeline);
	/** For Blueprints: treats the current build effect as finished, so that the next pipe appears immediately. */
	UFUNCTION(BlueprintCallable)
	void EffectDone() { mCurrentPipeline = nullptr; }

private:
	void PlayBuildEffect();

	/** Pipes that stay hidden until their build effect is played. The oldest pipe comes first. */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildablePipeline>> mPipesToTraverse;
	UPROPERTY()
	TObjectPtr<AQPBuildablePipeline> mCurrentPipeline;
};
