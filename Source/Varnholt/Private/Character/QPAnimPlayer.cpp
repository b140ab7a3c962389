#include "Character/QPAnimPlayer.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"

void UQPAnimPlayer::NativeUpdateAnimation(float deltaSeconds)
{
	Super::NativeUpdateAnimation(deltaSeconds);
	mCharacter = Cast<AQPCharacterPlayer>(TryGetPawnOwner());
	if (mCharacter)
	{
		CacheArmSlotData();
		CacheBackSlotData();
	}
}

void UQPAnimPlayer::NativeUninitializeAnimation()
{
	Super::NativeUninitializeAnimation();
	const UWorld* const world = IsValid(mCharacter.Get()) ? mCharacter->GetWorld() : nullptr;
	if (world && world->IsGameWorld())
	{
		BlueprintUninitializeAnimation();
	}
}

void UQPAnimPlayer::CacheArmSlotData()
{
	const AQPEquipment* const equipment = mCharacter->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	mArmSlotType = equipment ? equipment->GetArmAnimation() : EArmEquipment::AE_None;
	if (!mIsFirstPerson)
	{
		mIsIdling = !mCharacter->IsPossessed() && !mCharacter->IsDrivingVehicle() && !mCharacter->IsCinematicControlled();
	}
}

void UQPAnimPlayer::CacheBackSlotData()
{
	const AQPEquipment* const equipment = mCharacter->GetEquipmentInSlot(EEquipmentSlot::ES_BACK);
	mBacklotType = equipment && equipment->GetPlayerCharacter() ? equipment->GetBackAnimation() : EBackEquipment::BE_None;
}

FVector UQPAnimPlayer::GetCharacterVelocity() const
{
	const bool isOwn = IsValid(mCharacter.Get()) && mCharacter->IsLocallyControlled();
	const UQPCharacterMovementComponent* const movement = isOwn ? mCharacter->GetQPMovementComponent() : nullptr;
	// GetBaseVelocity is relative to the floor, so that a player who stands on a moving belt does not seem to walk.
	return movement && movement->IsMovingOnGround() ? movement->GetBaseVelocity() : Super::GetCharacterVelocity();
}
