#include "Player/QPPlayerCinematicDriver.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Character/QPCinematicPlayerSettings.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Player/QPPlayerState.h"

AQPCharacterPlayer* UQPPlayerCinematicDriver::GetOwner() const
{
	return Cast<AQPCharacterPlayer>(GetOuter());
}

UWorld* UQPPlayerCinematicDriver::GetWorld() const
{
	const AQPCharacterPlayer* const character = GetOwner();
	return character ? character->GetWorld() : nullptr;
}

void UQPPlayerCinematicDriver::AttachToOwner()
{
	AQPCharacterPlayer* const character = GetOwner();
	if (const AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode())
	{
		const TSubclassOf<APlayerState> playerStateClass = gameMode->PlayerStateClass;
		check(playerStateClass);
		FActorSpawnParameters parameters;
		parameters.Name = *FString::Printf(TEXT("%s_CinematicPlayerState"), *character->GetName());
		parameters.NameMode = FActorSpawnParameters::ESpawnActorNameMode::Requested;
		parameters.Instigator = character;
		parameters.CustomPreSpawnInitalization = [](AActor* player) { CastChecked<AQPPlayerState>(player)->SetIsABot(true); };
		mCinematicPlayerState =
			CastChecked<AQPPlayerState>(GetWorld()->SpawnActor(playerStateClass, nullptr, nullptr, parameters));
		mCinematicPlayerState->SetPlayerName(character->GetCinematicPlayerSettings().PlayerName);
		mCinematicPlayerState->SetCreatureHostility(EPlayerHostilityMode::PHM_Retaliate);
		character->SetPlayerState(mCinematicPlayerState);
	}
	SetMovesByItself(true);
	K2_OnAttachToCharacter();
}

void UQPPlayerCinematicDriver::OwnerBeginPlay()
{
	mViewRotation = GetOwner()->GetActorRotation();
	mLastActorLocation = GetOwner()->GetActorLocation();
	// Not done in AttachToOwner, because the game state may not exist yet.
	AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (gameState && mCinematicPlayerState)
	{
		gameState->ClaimPlayerColor(mCinematicPlayerState);
	}
	Internal_RefreshInventoryItems();
	K2_OnCharacterBegunPlay();
}

void UQPPlayerCinematicDriver::DestroyCinematicDriver()
{
	// Releases the buttons, which would otherwise stay pressed.
	HoldFire(EDefaultEquipmentAction::PrimaryFire, mPrimaryFireTimeLeft, mPrimaryFireTimeLeft);
	HoldFire(EDefaultEquipmentAction::SecondaryFire, mSecondaryFireTimeLeft, mSecondaryFireTimeLeft);
	if (mCinematicPlayerState)
	{
		if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
		{
			gameState->ReleasePlayerColor(mCinematicPlayerState);
		}
		GetOwner()->SetPlayerState(nullptr);
		mCinematicPlayerState->Destroy();
		mCinematicPlayerState = nullptr;
	}
	SetMovesByItself(false);
}

void UQPPlayerCinematicDriver::SetMovesByItself(bool movesByItself) const
{
	UCharacterMovementComponent* const movement = GetOwner()->GetCharacterMovement();
	movement->bRunPhysicsWithNoController = movesByItself;
	// No controller turns the character, so the movement component has to turn it. See GetDesiredRotation.
	movement->bOrientRotationToMovement = movesByItself;
}

void UQPPlayerCinematicDriver::UpdateCinematicDriver(float deltaTime)
{
	AQPCharacterPlayer* const character = GetOwner();
	WalkAlong(deltaTime);
	character->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(mWantsToSprint, true, false);
	if (mWantsToCrouch != bool(character->bIsCrouched))
	{
		mWantsToCrouch ? character->Crouch() : character->UnCrouch();
	}
	if (mWantsToJump && !character->bPressedJump)
	{
		character->Jump();
	}
	HoldFire(EDefaultEquipmentAction::PrimaryFire, mPrimaryFireTimeLeft, deltaTime);
	HoldFire(EDefaultEquipmentAction::SecondaryFire, mSecondaryFireTimeLeft, deltaTime);
	K2_UpdateCinematicDriver(deltaTime);
}

/** Adds input in the direction in which the scene moves the character, so that its animation shows it walking. */
void UQPPlayerCinematicDriver::WalkAlong(float deltaTime)
{
	constexpr double LongestStep = 500.;
	constexpr double ShortestStep = 1.;
	AQPCharacterPlayer* const character = GetOwner();
	const FVector location = character->GetActorLocation();
	const FVector step = location - Exchange(mLastActorLocation, location);
	// True if the cut scene has moved the character. Steps that result from the input added below do not count.
	const bool isMoved = location != character->GetCharacterMovement()->GetLastUpdateLocation();
	if (isMoved && character->GetCinematicPlayerSettings().bInterpolateTransform && deltaTime > 0.f &&
		step.Size2D() <= LongestStep && step.GetAbsMax() > ShortestStep)
	{
		character->AddMovementInput(step.GetSafeNormal2D(), 1.f / deltaTime);
	}
}

FRotator UQPPlayerCinematicDriver::GetDesiredRotation(const FRotator& defaultRotation) const
{
	const AQPCharacterPlayer* const character = GetOwner();
	if (!character || !character->GetCinematicPlayerSettings().bUseMovementYawRotation)
	{
		return mViewRotation;
	}
	const FVector acceleration = character->GetCharacterMovement()->GetCurrentAcceleration();
	return acceleration.IsNearlyZero(0.01) ? defaultRotation
										   : FRotator(mViewRotation.Pitch, acceleration.Rotation().Yaw, mViewRotation.Roll);
}

void UQPPlayerCinematicDriver::Internal_RefreshInventoryItems()
{
	if (GetOwner() && GetOwner()->HasAuthority())
	{
		UpdateDefaultInventoryItems();
		EquipItemsFromInventory();
	}
}

void UQPPlayerCinematicDriver::UpdateDefaultInventoryItems() const
{
	UQPInventoryComponent* const inventory = GetOwner()->GetInventory();
	for (const FItemAmount& item : GetOwner()->GetCinematicPlayerSettings().DefaultInventoryItems)
	{
		const int32 missing = item.Amount - inventory->GetNumItems(item.ItemClass);
		if (item.ItemClass && missing > 0)
		{
			inventory->AddStack(FInventoryStack(missing, item.ItemClass), true);
		}
	}
}

void UQPPlayerCinematicDriver::EquipItemsFromInventory()
{
	TArray<FInventoryStack> stacks;
	if (GetOwner()->GetCinematicPlayerSettings().bAutoEquipEquipments)
	{
		GetOwner()->GetInventory()->GetInventoryStacks(stacks);
	}
	for (const FInventoryStack& stack : stacks)
	{
		const TSubclassOf<UQPEquipmentDescriptor> descriptor = stack.Item.GetItemClass().Get();
		if (descriptor)
		{
			EquipItemFromInventory(descriptor, true);
		}
	}
}

void UQPPlayerCinematicDriver::EquipItemFromInventory(
	TSubclassOf<UQPEquipmentDescriptor> equipmentDescriptor, bool makeIndexActive)
{
	AQPCharacterPlayer* const character = GetOwner();
	const TSubclassOf<AQPEquipment> equipmentClass = UQPEquipmentDescriptor::GetEquipmentClass(equipmentDescriptor);
	UQPInventoryComponentEquipment* const slot =
		character && equipmentClass ? character->GetEquipmentSlot(AQPEquipment::GetEquipmentSlot(equipmentClass)) : nullptr;
	const int32 source = slot ? character->GetInventory()->FindFirstIndexWithItemType(equipmentDescriptor) : INDEX_NONE;
	if (source == INDEX_NONE || slot->GetSizeLinear() == 0)
	{
		return;
	}
	const int32 empty = slot->FindEmptyIndex();
	const int32 target = empty != INDEX_NONE ? empty : slot->GetSizeLinear() - 1;
	UQPInventoryLibrary::MoveInventoryItem(character->GetInventory(), source, slot, target);
	if (makeIndexActive && slot->GetSizeLinear() > 1)
	{
		slot->SetActiveIndex(target);
	}
}

void UQPPlayerCinematicDriver::EquipmentPrimaryFire(float holdDuration)
{
	Fire(EDefaultEquipmentAction::PrimaryFire, mPrimaryFireTimeLeft, holdDuration);
}

void UQPPlayerCinematicDriver::EquipmentSecondaryFire(float holdDuration)
{
	Fire(EDefaultEquipmentAction::SecondaryFire, mSecondaryFireTimeLeft, holdDuration);
}

void UQPPlayerCinematicDriver::Fire(EDefaultEquipmentAction action, float& timeLeft, float holdDuration)
{
	const AQPCharacterPlayer* const character = GetOwner();
	AQPEquipment* const equipment = character ? character->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) : nullptr;
	if (!equipment)
	{
		return;
	}
	equipment->TriggerDefaultEquipmentActionEvent(action, EDefaultEquipmentActionEvent::Pressed);
	timeLeft = FMath::Max(holdDuration, 0.f);
	if (timeLeft == 0.f)
	{
		equipment->TriggerDefaultEquipmentActionEvent(action, EDefaultEquipmentActionEvent::Released);
	}
}

void UQPPlayerCinematicDriver::HoldFire(EDefaultEquipmentAction action, float& timeLeft, float deltaTime)
{
	AQPEquipment* const equipment = GetOwner()->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	if (!equipment || timeLeft <= 0.f)
	{
		return;
	}
	timeLeft = FMath::Max(timeLeft - deltaTime, 0.f);
	if (timeLeft == 0.f)
	{
		equipment->TriggerDefaultEquipmentActionEvent(action, EDefaultEquipmentActionEvent::Released);
	}
}

static AQPWeapon* FindWeapon(const AQPCharacterPlayer* character)
{
	return character ? Cast<AQPWeapon>(character->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)) : nullptr;
}

void UQPPlayerCinematicDriver::EquipmentReload()
{
	if (AQPWeapon* const weapon = FindWeapon(GetOwner()))
	{
		weapon->Reload();
	}
}

void UQPPlayerCinematicDriver::EquipmentChangeAmmoType(TSubclassOf<UQPAmmoType> newDesiredAmmoClass)
{
	if (AQPWeapon* const weapon = FindWeapon(GetOwner()))
	{
		weapon->SetDesiredAmmoClass(newDesiredAmmoClass);
	}
}

void UQPPlayerCinematicDriver::SetSelectedEquipmentIndex(int32 newSelectedArmsIndex)
{
	if (const AQPCharacterPlayer* const character = GetOwner())
	{
		character->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->SetActiveIndex(newSelectedArmsIndex);
		mPrimaryFireTimeLeft = mSecondaryFireTimeLeft = 0.f;
	}
}

void UQPPlayerCinematicDriver::ToggleEquipmentHolster()
{
	if (AQPCharacterPlayer* const character = GetOwner())
	{
		character->ToggleEquipment();
		mPrimaryFireTimeLeft = mSecondaryFireTimeLeft = 0.f;
	}
}

void UQPPlayerCinematicDriver::PlayEmote(TSubclassOf<UQPEmote> emote)
{
	if (AQPCharacterPlayer* const character = GetOwner())
	{
		character->PlayEmote(emote);
	}
}
