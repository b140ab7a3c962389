#include "Character/QPCameraModifierSlide.h"

#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "GameFramework/CharacterMovementComponent.h"

bool UQPCameraModifierSlide::ProcessViewRotation(
	AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation)
{
	const ACharacter* const character = Cast<ACharacter>(CameraOwner->GetViewTargetPawn());
	if (const UCharacterMovementComponent* const movement = character ? character->GetCharacterMovement() : nullptr)
	{
		const FVector right = character->GetActorRightVector().GetSafeNormal();
		mDefaultLookRotator = movement->CurrentFloor.HitResult.ImpactNormal.RotateAngleAxis(90, right).ToOrientationRotator();
	}
	const AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(character);
	const bool isFirstPerson = player && player->IsFirstPerson();

	// In third person, mMinPitch is an upper limit. The view is turned back when it is more than Slack degrees beyond the limit.
	constexpr double Slack = 5.;
	const double pitch = (viewRotation - mDefaultLookRotator).GetNormalized().Pitch + deltaRotation.Pitch;
	const bool isBeyond = isFirstPerson ? pitch < mMinPitch : pitch > mMinPitch;
	if (isBeyond)
	{
		const bool isFar = FMath::Abs(pitch) - FMath::Abs(mMinPitch) > Slack;
		deltaRotation.Pitch = !isFar ? 0. : isFirstPerson ? Slack : -Slack;
	}
	return Super::ProcessViewRotation(viewTarget, deltaTime, viewRotation, deltaRotation);
}
