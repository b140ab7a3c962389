#pragma once

#include "GameFramework/Actor.h"
#include "QPWeatherReaction.generated.h"

class AQPSkySphere;

/**
 * Shows one kind of weather. The weather appears and disappears over some seconds, and Blueprints are notified of the progress.
 *
 * The sky sphere spawns the actor when the weather first occurs, separately on the server and each client. The actor is destroyed after the
 * weather has ended, but is used again if the weather returns before that.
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

	/** Called in each frame while the weather appears. The percentage is from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void TransitionBeginWeatherState(float Dt, float Percentage);
	/** Called in each frame while the weather disappears. The percentage rises from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void TransitionEndWeatherState(float Dt, float Percentage);
	/** Called when the weather has fully appeared (`bEventFinished` is false) or has ended (`bEventFinished` is true). */
	UFUNCTION(BlueprintImplementableEvent)
	void OnTransitionFinished(bool bEventFinished);

	void Tick(float dt) override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** In seconds. */
	UPROPERTY(EditAnywhere)
	float TransitionTime = 30.f;

protected:
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPSkySphere> mSkySphere;

private:
	/** In seconds of world time. */
	double mTransitionStartTime = 0.;
	bool mIsEnding = false;
};
