#pragma once

#include "Camera/CameraModifier.h"
#include "QPCameraModifierSlide.generated.h"

/** Limits the pitch of the view relative to the slope while the player slides: downwards in first person, upwards in third person. */
UCLASS()
class VARNHOLT_API UQPCameraModifierSlide : public UCameraModifier
{
	GENERATED_BODY()
public:
	bool ProcessViewRotation(AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation) override;

	/** Forward direction of the player, tilted along the slope of the ground. */
	UFUNCTION(BlueprintPure)
	FRotator GetDefaultLookRotator() const { return mDefaultLookRotator; }
	UFUNCTION(BlueprintCallable)
	void SetDefaultLookRotator(FRotator inRotator) { mDefaultLookRotator = inRotator; }

protected:
	/** Limit of the view's pitch relative to the ground, in degrees: the minimum in first person, the maximum in third person. */
	UPROPERTY(EditDefaultsOnly)
	float mMinPitch = 0.f;

private:
	UPROPERTY()
	FRotator mDefaultLookRotator = FRotator::ZeroRotator;
};
