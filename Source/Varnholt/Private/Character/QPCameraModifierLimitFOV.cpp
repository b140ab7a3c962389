#include "Character/QPCameraModifierLimitFOV.h"

#include "Settings/QPGameUserSettings.h"

void UQPCameraModifierLimitFOV::SetTargetFOV(float NewFOV)
{
	mTargetFOV = NewFOV;
	mLimitActive = true;
	mFadingOut = false;
	mFadeTime = 0.f;
}

void UQPCameraModifierLimitFOV::ResetTargetFOV()
{
	mFadingOut = true;
	mFadeTime = 0.f;
}

float UQPCameraModifierLimitFOV::GetFadeAlpha() const
{
	return mFadeOutDuration > 0.f ? FMath::Clamp(mFadeTime / mFadeOutDuration, 0.f, 1.f) : 1.f;
}

float UQPCameraModifierLimitFOV::ModifyFOVScaling(float scaling) const
{
	return mLimitActive ? GetFadeAlpha() * (scaling - 1.f) + 1.f : scaling;
}

void UQPCameraModifierLimitFOV::ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov,
	FVector& newViewLocation, FRotator& newViewRotation, float& newFOV)
{
	Super::ModifyCamera(deltaTime, viewLocation, viewRotation, fov, newViewLocation, newViewRotation, newFOV);
	if (!mLimitActive)
	{
		return;
	}
	mFadeTime += mFadingOut ? deltaTime : 0.f;
	newFOV = FMath::Lerp(mTargetFOV, fov, GetFadeAlpha());
	mLimitActive = GetFadeAlpha() < 1.f;
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->UpdateFOVScalingForWorld(GetWorld());
	}
}
