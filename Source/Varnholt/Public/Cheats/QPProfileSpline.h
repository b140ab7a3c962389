#pragma once

#include "GameFramework/Actor.h"
#include "QPProfileSpline.generated.h"

/** Measures how smoothly a map runs: content moves a view along a line, and each frame that takes too long is told in the log. */
UCLASS()
class VARNHOLT_API AQPProfileSpline : public AActor
{
	GENERATED_BODY()
public:
	AQPProfileSpline();
	void Tick(float deltaSeconds) override;

	UFUNCTION(BlueprintImplementableEvent)
	void StartProfile();
	/** Seconds since then. */
	UFUNCTION(BlueprintImplementableEvent)
	float GetCurrentDuration() const;
	UFUNCTION(BlueprintImplementableEvent)
	FTransform GetCurrentView() const;

protected:
	/** For content: seconds from one end to the other. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float Duration = 0.f;
};
