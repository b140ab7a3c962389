#include "Equipment/QPEquipmentBoomBox.h"

#include "Animation/AnimInstance.h"
#include "Animation/AnimMontage.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Settings/QPFactorySettings.h"

void AQPEquipmentBoomBox::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPEquipmentBoomBox, mBoomBoxPlayer);
}

void AQPEquipmentBoomBox::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	if (!IsValid(mBoomBoxPlayer.Get()))
	{
		FActorSpawnParameters parameters;
		parameters.Owner = GetOwner();
		parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
		mBoomBoxPlayer =
			GetWorld()->SpawnActor<AQPBoomBoxPlayer>(UQPFactorySettings::Get()->mBoomBoxPlayerClass.Get(), parameters);
		mBoomBoxPlayer->LoadFromItemState(mCachedItemState);
	}
	PlacePlayer();
}

void AQPEquipmentBoomBox::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (HasAuthority() && IsValid(mBoomBoxPlayer.Get()))
	{
		mBoomBoxPlayer->Destroy();
	}
}

void AQPEquipmentBoomBox::PlacePlayer()
{
	AQPCharacterPlayer* const character = IsEquipped() ? GetInstigatorCharacter() : Cast<AQPCharacterPlayer>(GetOwner());
	if (!HasAuthority() || !IsValid(mBoomBoxPlayer.Get()))
	{
		return;
	}
	mBoomBoxPlayer->SetEquipmentActor(this);
	mBoomBoxPlayer->SetOwningCharacter(character);
	mBoomBoxPlayer->SetMode(IsEquipped() ? EBoomBoxMode::EquippedVisible : EBoomBoxMode::EquippedHidden);
	mBoomBoxPlayer->SetPlaybackAllowedByEquipStatus(!character || character->IsPlayerOnline());
	if (IsEquipped())
	{
		mBoomBoxPlayer->AttachToActor(this, FAttachmentTransformRules::SnapToTargetIncludingScale);
	}
	else if (character)
	{
		FVector eyes;
		FRotator view;
		character->GetActorEyesViewPoint(eyes, view);
		mBoomBoxPlayer->SetActorLocationAndRotation(eyes, view);
		mBoomBoxPlayer->AttachToActor(character, FAttachmentTransformRules::KeepWorldTransform);
	}
}

void AQPEquipmentBoomBox::SetBoomBoxPlayer(AQPBoomBoxPlayer* newPlayer)
{
	AQPBoomBoxPlayer* const oldPlayer = mBoomBoxPlayer;
	if (newPlayer == oldPlayer)
	{
		return;
	}
	TransferMontagesToNewBoomBoxPlayer(oldPlayer, newPlayer);
	if (IsValid(oldPlayer))
	{
		if (IsValid(newPlayer))
		{
			// The new box also plays if the old one did.
			newPlayer->SetPlaybackState(newPlayer->GetPlaybackState() | oldPlayer->GetPlaybackState());
		}
		oldPlayer->Destroy();
	}
	mBoomBoxPlayer = newPlayer;
	PlacePlayer();
}

void AQPEquipmentBoomBox::TransferMontagesToNewBoomBoxPlayer(const AQPBoomBoxPlayer* oldPlayer, const AQPBoomBoxPlayer* newPlayer)
{
	UAnimInstance* const from = IsValid(oldPlayer) ? oldPlayer->GetMesh()->GetAnimInstance() : nullptr;
	UAnimInstance* const to = IsValid(newPlayer) ? newPlayer->GetMesh()->GetAnimInstance() : nullptr;
	const FAnimMontageInstance* const played = from && to ? from->GetActiveInstanceForMontage(nullptr) : nullptr;
	if (played && from->Montage_GetPlayRate(played->Montage) != 0.f)
	{
		to->Montage_Play(played->Montage, 1.f, EMontagePlayReturnType::MontageLength, from->Montage_GetPosition(played->Montage));
	}
}

void AQPEquipmentBoomBox::OnRep_BoomBoxPlayer(AQPBoomBoxPlayer* oldPlayer)
{
	TransferMontagesToNewBoomBoxPlayer(oldPlayer, mBoomBoxPlayer);
	if (IsValid(mBoomBoxPlayer.Get()))
	{
		mBoomBoxPlayer->SetEquipmentActor(this);
	}
	if (!oldPlayer && IsEquipped())
	{
		// The box was taken out before its player arrived here.
		PlayTakeOutEffects();
	}
}

void AQPEquipmentBoomBox::WasEquipped_Implementation()
{
	Super::WasEquipped_Implementation();
	PlacePlayer();
	PlayTakeOutEffects();
}

void AQPEquipmentBoomBox::PlayTakeOutEffects()
{
	if (IsValid(mBoomBoxPlayer.Get()))
	{
		ShouldShowStinger() && !mBoomBoxPlayer->IsPlaybackEnabled() ? mBoomBoxPlayer->PlayStingerEffects(GetInstigatorCharacter())
																	: mBoomBoxPlayer->PlayEquipEffects(GetInstigatorCharacter());
	}
}

void AQPEquipmentBoomBox::WasUnEquipped_Implementation()
{
	Super::WasUnEquipped_Implementation();
	AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (UAnimInstance* const arms = character ? character->GetMesh1P()->GetAnimInstance() : nullptr)
	{
		arms->Montage_Stop(0.f);
	}
	if (HasAuthority() && IsValid(mBoomBoxPlayer.Get()) && character)
	{
		mBoomBoxPlayer->SetMode(EBoomBoxMode::EquippedHidden);
		mBoomBoxPlayer->SetActorLocation(character->GetPawnViewLocation());
		mBoomBoxPlayer->AttachToActor(character, FAttachmentTransformRules::KeepWorldTransform);
	}
}

void AQPEquipmentBoomBox::WasSlottedIn_Implementation(AQPCharacterPlayer* character)
{
	Super::WasSlottedIn_Implementation(character);
	if (HasActorBegunPlay())
	{
		PlacePlayer();
	}
}

void AQPEquipmentBoomBox::WasRemovedFromSlot_Implementation()
{
	Super::WasRemovedFromSlot_Implementation();
	if (HasAuthority() && IsValid(mBoomBoxPlayer.Get()))
	{
		mBoomBoxPlayer->SetPlaybackAllowedByEquipStatus(false);
		mBoomBoxPlayer->SetOwningCharacter(nullptr);
		mBoomBoxPlayer->DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
		mBoomBoxPlayer->SetMode(EBoomBoxMode::Undefined);
	}
}

FQPDynamicStruct AQPEquipmentBoomBox::SaveToItemState_Implementation() const
{
	return IsValid(mBoomBoxPlayer.Get()) ? mBoomBoxPlayer->SaveToItemState() : FQPDynamicStruct();
}

void AQPEquipmentBoomBox::LoadFromItemState_Implementation(const FQPDynamicStruct& itemState)
{
	mCachedItemState = itemState;
	if (IsValid(mBoomBoxPlayer.Get()))
	{
		mBoomBoxPlayer->LoadFromItemState(itemState);
	}
}

void AQPEquipmentBoomBox::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		const auto& tags = FQPGameplayTags::Input;
		input->BindActionByTag(
			tags.Equipment_BoomBox_PlayPause, ETriggerEvent::Triggered, this, &AQPEquipmentBoomBox::Input_PlayPause);
		input->BindActionByTag(
			tags.Equipment_BoomBox_Turbobass, ETriggerEvent::Triggered, this, &AQPEquipmentBoomBox::Input_Turbobass);
		input->BindActionByTag(
			tags.Equipment_BoomBox_ToggleMenu, ETriggerEvent::Triggered, this, &AQPEquipmentBoomBox::Input_ToggleMenu);
		input->BindActionByTag(
			tags.Equipment_BoomBox_PutDown, ETriggerEvent::Triggered, this, &AQPEquipmentBoomBox::Input_PutDown);
	}
}

void AQPEquipmentBoomBox::Input_PlayPause(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && mBoomBoxPlayer)
	{
		mBoomBoxPlayer->IsPlaybackEnabled() ? mBoomBoxPlayer->BeginStopSequence(GetInstigatorCharacter())
											: mBoomBoxPlayer->BeginPlaySequence(GetInstigatorCharacter());
	}
}

void AQPEquipmentBoomBox::Input_Turbobass(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && mBoomBoxPlayer)
	{
		mBoomBoxPlayer->BeginTurboBassSequence(GetInstigatorCharacter());
		OnBeginTurbobassSequence();
	}
}

void AQPEquipmentBoomBox::Input_ToggleMenu(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		OnMenuOpen();
	}
}

void AQPEquipmentBoomBox::Input_PutDown(const FInputActionValue& actionValue)
{
	FTransform place;
	if (actionValue.IsNonZero() && mBoomBoxPlayer && mBoomBoxPlayer->GetCharacterLookAtTransform(place))
	{
		mBoomBoxPlayer->PutDown(place);
	}
}
