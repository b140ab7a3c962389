#pragma once

#include "GameFramework/Actor.h"
#include "QPProfileSpline.generated.h"

/** Measures how smoothly a map runs. A Blueprint class moves the view along a spline, and each frame that takes too long is logged. */
UCLASS()
class VARNHOLT_API AQPProfileSpline : public AActor
{
	GENERATED_BODY()
public:
	AQPProfileSpline();
	void Tick(float deltaSeconds) override;

	UFUNCTION(BlueprintImplementableEvent)
	void StartProfile();
	/** Seconds since StartProfile. */
	UFUNCTION(BlueprintImplementableEvent)
	float GetCurrentDuration() const;
	UFUNCTION(BlueprintImplementableEvent)
	FTransform GetCurrentView() const;

protected:
	/** Duration of the whole path, in seconds. Only read by Blueprint classes. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Duration = 0.f;
};
