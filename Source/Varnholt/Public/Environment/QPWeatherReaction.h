#pragma once

#include "GameFramework/Actor.h"
#include "QPWeatherReaction.generated.h"

class AQPSkySphere;

/**
 * Acts out one kind of weather, on each machine for itself: it comes and goes within some seconds, of which content hears.
 *
 * The sky makes it when its weather first comes. Once that has passed, it ends; if the weather returns before, it stays.
 */
UCLASS()
class VARNHOLT_API AQPWeatherReaction : public AActor
{
	GENERATED_BODY()
public:
	AQPWeatherReaction();

	UFUNCTION(BlueprintNativeEvent)
	void StartWeatherState(AQPSkySphere* skySphere);
	virtual void StartWeatherState_Implementation(AQPSkySphere* skySphere);
	UFUNCTION(BlueprintNativeEvent)
	void EndWeatherState(AQPSkySphere* skySphere);
	virtual void EndWeatherState_Implementation(AQPSkySphere* skySphere);
	UFUNCTION(BlueprintPure)
	AQPSkySphere* GetSkySphere() const { return mSkySphere; }
	bool IsEnding() const { return mIsEnding; }

	/** In each frame while it comes; from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void TransitionBeginWeatherState(float Dt, float Percentage);
	/** In each frame while it goes; from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void TransitionEndWeatherState(float Dt, float Percentage);
	/** It is all there, or gone. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnTransitionFinished(bool bEventFinished);

	void Tick(float dt) override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** Seconds. */
	UPROPERTY(EditAnywhere)
	float TransitionTime = 30.f;

protected:
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPSkySphere> mSkySphere;

private:
	/** World time. */
	float mTransitionStartTime = 0.f;
	bool mIsEnding = false;
};
