#pragma once

#include "Camera/CameraModifier.h"
#include "QPCameraModifierLimitFOV.generated.h"

/** Holds the field of view at one angle, and lets it go back gently. Meanwhile the player's own scaling of it does not count. */
UCLASS()
class VARNHOLT_API UQPCameraModifierLimitFOV : public UCameraModifier
{
	GENERATED_BODY()
public:
	void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV) override;

	UFUNCTION(BlueprintCallable)
	void SetTargetFOV(float NewFOV);
	/** Begins the way back. */
	UFUNCTION(BlueprintCallable)
	void ResetTargetFOV();
	bool IsCameraModifierActive() const { return mLimitActive; }
	/** What is left of the player's scaling, where 1 is none. */
	float ModifyFOVScaling(float scaling) const;

protected:
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mFadeOutDuration = 1.f;

private:
	/** 0 while it holds, 1 at the end of the way back. */
	float GetFadeAlpha() const;

	bool mLimitActive = false;
	float mTargetFOV = 0.f;
	bool mFadingOut = false;
	/** Seconds of the way back. */
	float mFadeTime = 0.f;
};
