#pragma once

#include "Camera/CameraModifier.h"
#include "QPCameraModifierLimitFOV.generated.h"

/**
 * Keeps the field of view at a fixed angle, then fades back to the player's own field of view. The player's FOV scaling has no effect while
 * the angle is fixed.
 */
UCLASS()
class VARNHOLT_API UQPCameraModifierLimitFOV : public UCameraModifier
{
	GENERATED_BODY()
public:
	void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV) override;

	UFUNCTION(BlueprintCallable)
	void SetTargetFOV(float NewFOV);
	/** Starts to fade back to the player's field of view. */
	UFUNCTION(BlueprintCallable)
	void ResetTargetFOV();
	bool IsCameraModifierActive() const { return mLimitActive; }
	/** Fades `scaling` to 1 while the camera uses mTargetFOV. Materials use this factor to adapt to the field of view. */
	float ModifyFOVScaling(float scaling) const;

protected:
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mFadeOutDuration = 1.f;

private:
	/** Returns 0 while the camera uses mTargetFOV, and 1 when it has faded back to the player's field of view. */
	float GetFadeAlpha() const;

	bool mLimitActive = false;
	float mTargetFOV = 0.f;
	bool mFadingOut = false;
	/** Seconds since the fade started. */
	float mFadeTime = 0.f;
};
