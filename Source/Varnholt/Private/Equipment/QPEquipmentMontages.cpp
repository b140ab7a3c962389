#include "AkGameplayStatics.h"
#include "Animation/AnimInstance.h"
#include "Animation/AnimMontage.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/SkeletalMesh.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/PlayerController.h"

// Montage tags for what the wearer has in the hands.
static const FName EmptyHands = TEXT("EquipmentInHand_None");
static const FName OneHand = TEXT("EquipmentInHand_OneHanded");
static const FName BothHands = TEXT("EquipmentInHand_TwoHanded");

static bool NeedsBothHands(EArmEquipment arms)
{
	return arms == EArmEquipment::AE_ChainSaw || arms == EArmEquipment::AE_Detonator || arms == EArmEquipment::AE_Rifle ||
		   arms == EArmEquipment::AE_PortableMiner || arms == EArmEquipment::AE_Generic2Hand;
}

/** Some montages use the same sound for first and third person. */
template <typename T>
static UAkAudioEvent* GetSound(const T& montage, bool isFirstPerson)
{
	return montage.bSeparate3PAudioEvent && !isFirstPerson ? montage.AudioEvent3P : montage.AudioEvent;
}

UAnimMontage* AQPEquipment::GetActiveCharacterAnimMontage(const FQPEquipmentMontage& montage) const
{
	return GetInstigatorCameraMode() == ECameraMode::ECM_FirstPerson ? montage.Montage_1P : montage.Montage_3P;
}

EArmEquipment AQPEquipment::GetCurrentArmEquipmentAnimation() const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const AQPEquipment* const inHands = character ? character->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) : nullptr;
	return inHands ? inHands->mArmAnimation : EArmEquipment::AE_None;
}

bool AQPEquipment::ShouldShowStinger() const
{
	return mFirstTimeEquipped && GetInstigatorCameraMode() == ECameraMode::ECM_FirstPerson;
}

TArray<FString> AQPEquipment::GetAvailableMontageTags_Implementation() const
{
	return mEquipmentSlot == EEquipmentSlot::ES_ARMS
			   ? TArray<FString>()
			   : TArray<FString>({EmptyHands.ToString(), OneHand.ToString(), BothHands.ToString()});
}

bool AQPEquipment::IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const
{
	if (mEquipmentSlot == EEquipmentSlot::ES_ARMS)
	{
		return true;
	}
	const EArmEquipment arms = GetCurrentArmEquipmentAnimation();
	const FName now = arms == EArmEquipment::AE_None ? EmptyHands : NeedsBothHands(arms) ? BothHands : OneHand;
	const bool isAboutHands = montageTag == EmptyHands || montageTag == OneHand || montageTag == BothHands;
	return !isAboutHands || montageTag == now;
}

bool AQPEquipment::IsEquipmentMontageAllowed(const FQPWeightedEquipmentMontage& montage) const
{
	return !montage.Filter || IsEquipmentMontageTagAllowed(montage.FilterMontageTag) != montage.InvertFilter;
}

void AQPEquipment::PlayWeightedEquipmentMontage(
	const FQPWeightedEquipmentMontageArray& montages, FQPWeightedEquipmentMontage& out_pickedMontage)
{
	TArray<const FQPWeightedEquipmentMontage*> candidates;
	for (const FQPWeightedEquipmentMontage& montage : montages.Montages)
	{
		if (IsEquipmentMontageAllowed(montage))
		{
			candidates.Add(&montage);
		}
	}
	if (candidates.ContainsByPredicate([](const FQPWeightedEquipmentMontage* montage) { return montage->Exclusive; }))
	{
		candidates.RemoveAll([](const FQPWeightedEquipmentMontage* montage) { return !montage->Exclusive; });
	}
	float total = 0;
	for (const FQPWeightedEquipmentMontage* const montage : candidates)
	{
		total += montage->Weight;
	}
	const float drawn = FMath::FRand() * total;
	float sum = 0;
	for (const FQPWeightedEquipmentMontage* const montage : candidates)
	{
		sum += montage->Weight;
		if (sum >= drawn || montage == candidates.Last())
		{
			out_pickedMontage = *montage;
			PlayEquipmentMontage(out_pickedMontage);
			return;
		}
	}
}

void AQPEquipment::PlayEquipmentMontage(const FQPEquipmentMontage& montage)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (UAnimInstance* const animation = character ? character->GetMainMesh()->GetAnimInstance() : nullptr)
	{
		if (UAnimMontage* const ofCharacter = GetActiveCharacterAnimMontage(montage))
		{
			animation->Montage_Play(ofCharacter);
		}
	}
	if (montage.Montage_Equipment)
	{
		ForEachComponent<USkeletalMeshComponent>(false,
			[&montage](const USkeletalMeshComponent* mesh)
			{
				const USkeletalMesh* const asset = mesh->GetSkeletalMeshAsset();
				UAnimInstance* const animation = mesh->GetAnimInstance();
				if (asset && animation && asset->GetSkeleton() == montage.Montage_Equipment->GetSkeleton())
				{
					animation->Montage_Play(montage.Montage_Equipment);
				}
			});
	}
	const bool isFirstPerson = GetInstigatorCameraMode() == ECameraMode::ECM_FirstPerson;
	if (UAkAudioEvent* const sound = GetSound(montage, isFirstPerson))
	{
		UAkGameplayStatics::PostAkEvent(sound, this);
	}
	if (montage.CameraAnim)
	{
		PlayCameraAnimation(montage.CameraAnim);
	}
}

void AQPEquipment::PlayUnEquipMontage()
{
	AQPCharacterPlayer* const character = GetInstigatorCharacter();
	UAkAudioEvent* const sound = character ? GetSound(mUnEquipMontage, character->IsFirstPerson()) : nullptr;
	if (sound)
	{
		// Played by the character, because the sounds of the equipment stop now.
		UAkGameplayStatics::PostAkEvent(sound, character);
	}
}

/** Returns null for remote players. */
static UCameraAnimationCameraModifier* GetCameraAnimations(const AQPCharacterPlayer* character)
{
	return UCameraAnimationCameraModifier::GetCameraAnimationCameraModifierFromPlayerController(
		character ? character->GetController<APlayerController>() : nullptr);
}

void AQPEquipment::PlayCameraAnimation(UCameraAnimationSequence* animation)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const bool isSeen = character && character->IsLocallyControlled() && character->IsFirstPerson();
	if (UCameraAnimationCameraModifier* const animations = isSeen ? GetCameraAnimations(character) : nullptr)
	{
		animations->StopCameraAnimation(mActiveCameraAnimationHandle, true);
		mActiveCameraAnimationHandle = animations->PlayCameraAnimation(animation, FCameraAnimationParams());
	}
}

void AQPEquipment::StopCurrentEquipmentMontage(bool stopSounds)
{
	constexpr float characterBlendOutTime = 0.2f;
	ForEachComponent<USkeletalMeshComponent>(false,
		[this](const USkeletalMeshComponent* mesh)
		{
			if (UAnimInstance* const animation = mesh->GetAnimInstance())
			{
				animation->StopAllMontages(mMontageBlendOutTime);
			}
		});
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (UAnimInstance* const animation = character ? character->GetMainMesh()->GetAnimInstance() : nullptr)
	{
		animation->StopAllMontages(characterBlendOutTime);
	}
	if (UCameraAnimationCameraModifier* const animations = GetCameraAnimations(character))
	{
		animations->StopCameraAnimation(mActiveCameraAnimationHandle, true);
	}
	if (stopSounds)
	{
		UAkGameplayStatics::StopActor(this);
	}
}
