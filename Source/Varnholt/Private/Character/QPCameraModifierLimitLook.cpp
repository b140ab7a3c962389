#include "Character/QPCameraModifierLimitLook.h"

bool UQPCameraModifierLimitLook::ProcessViewRotation(
	AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation)
{
	const FRotator next = (viewRotation - mDefaultLookRotator).GetNormalized() + deltaRotation;
	if (FMath::Abs(next.Pitch) > mMaxPitch)
	{
		deltaRotation.Pitch = 0;
	}
	if (FMath::Abs(next.Yaw) > mMaxYaw)
	{
		deltaRotation.Yaw = 0;
	}
	return Super::ProcessViewRotation(viewTarget, deltaTime, viewRotation, deltaRotation);
}
