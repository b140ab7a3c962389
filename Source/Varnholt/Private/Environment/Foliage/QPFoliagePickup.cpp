#include "Environment/Foliage/QPFoliagePickup.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageLibrary.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameplayTags.h"
#include "Interface/QPOutlineComponent.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPFoliagePickup::AQPFoliagePickup()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
	bReplicates = true;
	bOnlyRelevantToOwner = true;
	SetReplicateMovement(false);
	SetHidden(true);
}

AQPCharacterPlayer* AQPFoliagePickup::GetOwnerCharacter() const
{
	return Cast<AQPCharacterPlayer>(GetOwner());
}

void AQPFoliagePickup::Tick(float dt)
{
	Super::Tick(dt);
	UpdateInput();
	if (mIsUseHeld || mAutoPickupActive)
	{
		TryPickup();
	}
}

void AQPFoliagePickup::SetPickupData(
	UHierarchicalInstancedStaticMeshComponent* component, int32 instance, AQPCharacterPlayer* player)
{
	check(component);
	FTransform transform;
	const bool hasTransform = component->GetInstanceTransform(instance, transform, true);
	check(hasTransform);
	if (component == mPickupComponent && instance == mPickupInstance && transform.Equals(GetActorTransform(), 0.))
	{
		return;
	}
	mPickupComponent = component;
	mPickupInstance = instance;
	mPickupMesh = component->GetStaticMesh();
	SetActorTransform(transform);
	ShowOutline(player, EOutlineColor::OC_USABLE);
}

void AQPFoliagePickup::ShowOutline(AQPCharacterPlayer* player, EOutlineColor color)
{
	UQPOutlineComponent* const outline = player && player->IsLocallyControlled() ? player->GetOutline() : nullptr;
	if (!outline || !mPickupMesh)
	{
		return;
	}
	outline->ShowOutline(this, color);
	if (UStaticMeshComponent* const proxy = outline->FindOrAddOutlineProxy(this, TEXT("FoliagePickup")))
	{
		proxy->SetStaticMesh(mPickupMesh);
		proxy->SetWorldTransform(GetActorTransform());
	}
}

bool AQPFoliagePickup::CanPickUpFoliageCurrently() const
{
	const AQPCharacterPlayer* const player = GetOwnerCharacter();
	return player && player->GetBestUsableActor() == this &&
		   player->GetCachedUseState().State == UQPUseState_Valid::StaticClass();
}

void AQPFoliagePickup::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector&, UPrimitiveComponent*, FUseState& out_useState)
{
	const AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	const UHierarchicalInstancedStaticMeshComponent* const component = mPickupComponent.Get();
	bool hasRoom = true;
	if (subsystem && component && UQPFoliageResourceUserData::Find(component->GetStaticMesh()))
	{
		const FFoliageInstanceStableId id = subsystem->GetStableInstanceId(component, mPickupInstance);
		hasRoom = !id.IsValid() || UQPFoliageLibrary::HasPlayerInventorySpaceFor(byCharacter, component, id.InstanceHash);
	}
	out_useState.SetUseState(hasRoom ? UQPUseState_Valid::StaticClass() : UQPUseState_FullInventory::StaticClass());
	if (!byCharacter->IsInSelvoMode())
	{
		ShowOutline(byCharacter, hasRoom ? EOutlineColor::OC_USABLE : EOutlineColor::OC_RED);
	}
}

FText AQPFoliagePickup::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	const UHierarchicalInstancedStaticMeshComponent* const component = mPickupComponent.Get();
	if (!component)
	{
		return FText();
	}
	const UQPFoliageResourceUserData* const data = UQPFoliageResourceUserData::Find(component->GetStaticMesh());
	const FText items = (data ? data : GetDefault<UQPFoliageResourceUserData>())->GetLookAtText();
	if (state.State == UQPUseState_Valid::StaticClass())
	{
		return FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("World/Foliage/LookAtDescription/PickUp/Pattern")),
			byCharacter->GetUseKeyName(), items);
	}
	return state.State == UQPUseState_FullInventory::StaticClass()
			   ? FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("World/Foliage/NoSpaceForFoliage/Pattern")), items)
			   : FText();
}

void AQPFoliagePickup::UpdateInput()
{
	const AQPCharacterPlayer* const player = GetOwnerCharacter();
	APlayerController* const controller =
		player && player->IsLocallyControlled() ? player->GetController<APlayerController>() : nullptr;
	if (controller == mInputController.Get())
	{
		return;
	}
	if (mInputController.IsValid())
	{
		DisableInput(mInputController.Get());
		mIsUseHeld = false;
	}
	mInputController = controller;
	if (!controller)
	{
		return;
	}
	const bool hadInput = InputComponent != nullptr;
	EnableInput(controller);
	if (UQPEnhancedInputComponent* const input = hadInput ? nullptr : Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		const auto& keys = FQPGameplayTags::Input.PlayerActions;
		for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Completed})
		{
			input->BindActionByTag(keys.Use, event, this, &AQPFoliagePickup::Input_Use);
		}
		input->BindActionByTag(
			keys.ToggleAutoPickup, ETriggerEvent::Started, this, &AQPFoliagePickup::Input_ToggleAutoPickup_Started);
		input->BindActionByTag(
			keys.ToggleAutoPickup, ETriggerEvent::Triggered, this, &AQPFoliagePickup::Input_ToggleAutoPickup_Triggered);
		input->BindActionByTag(
			keys.ToggleAutoPickup, ETriggerEvent::Canceled, this, &AQPFoliagePickup::Input_ToggleAutoPickup_Canceled);
	}
}

void AQPFoliagePickup::Input_Use(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero())
	{
		mIsUseHeld = false;
		mNextPickupTime = GetWorld()->GetTimeSeconds();
		return;
	}
	const AQPCharacterPlayer* const player = GetOwnerCharacter();
	mIsUseHeld |= player && player->CanInteractWithEnvironment() && mAutoPickupToggleUIState == EAutoPickupToggleUIState::Idle &&
				  CanPickUpFoliageCurrently();
}

void AQPFoliagePickup::Input_ToggleAutoPickup_Started(const FInputActionValue&)
{
	const AQPCharacterPlayer* const player = GetOwnerCharacter();
	if (mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOnPossible)
	{
		SetAutoPickupToggleUIState(EAutoPickupToggleUIState::TogglingOn);
	}
	else if (mAutoPickupActive && player && !player->GetBestUsableActor())
	{
		SetAutoPickupToggleUIState(EAutoPickupToggleUIState::TogglingOff);
	}
}

void AQPFoliagePickup::Input_ToggleAutoPickup_Triggered(const FInputActionValue&)
{
	if (mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOn ||
		mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOff)
	{
		ToggleAutoPickUp();
		SetAutoPickupToggleUIState(EAutoPickupToggleUIState::Idle);
	}
}

void AQPFoliagePickup::Input_ToggleAutoPickup_Canceled(const FInputActionValue&)
{
	if (mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOn)
	{
		TryPickup();
		SetAutoPickupToggleUIState(EAutoPickupToggleUIState::TogglingOnPossible);
	}
	else if (mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOff)
	{
		SetAutoPickupToggleUIState(EAutoPickupToggleUIState::TogglingOffPossible);
	}
}

void AQPFoliagePickup::ToggleAutoPickUp()
{
	mAutoPickupActive = !mAutoPickupActive;
	mOnAutoPickupToggled.Broadcast(mAutoPickupActive);
}

void AQPFoliagePickup::SetAutoPickupToggleUIState(EAutoPickupToggleUIState state)
{
	mAutoPickupToggleUIState = state;
	mOnAutoPickupToggleUIStateChanged.Broadcast(state);
}

void AQPFoliagePickup::OnAutoPickUpToggleDelayCompleted()
{
	SetAutoPickupToggleUIState(EAutoPickupToggleUIState::TogglingOnPossible);
}

void AQPFoliagePickup::StartIsLookedAt_Implementation(AQPCharacterPlayer*, const FUseState&)
{
	const UQPGameInstance* const game = GetGameInstance<UQPGameInstance>();
	if (game && game->GetActiveInputDeviceType() == EInputDeviceType::Gamepad && !mAutoPickupActive)
	{
		GetWorldTimerManager().SetTimer(mAutoPickupToggleTimer, this, &AQPFoliagePickup::OnAutoPickUpToggleDelayCompleted,
			FMath::Max(mAutoPickUpToggleDelay, UE_KINDA_SMALL_NUMBER));
	}
}

void AQPFoliagePickup::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	GetWorldTimerManager().ClearTimer(mAutoPickupToggleTimer);
	if (mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOnPossible ||
		mAutoPickupToggleUIState == EAutoPickupToggleUIState::TogglingOn)
	{
		SetAutoPickupToggleUIState(EAutoPickupToggleUIState::Idle);
	}
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

void AQPFoliagePickup::TryPickup()
{
	const double time = GetWorld()->GetTimeSeconds();
	if (CanPickUpFoliageCurrently() && time >= mNextPickupTime)
	{
		DoPickup();
		// While the key is held, adds the interval to the planned time, so that long frames do not slow down picking.
		const bool isRepeated = mNextPickupTime > time - GetWorld()->GetDeltaSeconds();
		mNextPickupTime = (isRepeated ? mNextPickupTime : time) + mPickupRepeatInterval;
	}
}

void AQPFoliagePickup::DoPickup()
{
	AQPCharacterPlayer* const player = GetOwnerCharacter();
	check(player);
	player->OnPickUpItem();
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	UHierarchicalInstancedStaticMeshComponent* const component = mPickupComponent.Get();
	if (!player->IsLocallyControlled() || !component || !subsystem)
	{
		return;
	}
	// Resets mPickupInstance first, because another plant may get this index after the removal
	const int32 instance = Exchange(mPickupInstance, INDEX_NONE);
	FTransform transform;
	const FFoliageInstanceStableId id = subsystem->GetStableInstanceId(component, instance);
	if (!id.IsValid() || !component->GetInstanceTransform(instance, transform, true))
	{
		UE_LOG(LogGame, Warning, TEXT("Manage to get in a bad instance %i when trying to pickup foliage"), instance);
		return;
	}
	Server_PickUpFoliage(player, id, transform.GetLocation());
	if (!HasAuthority())
	{
		subsystem->RemoveFoliageInstance(component, instance);
	}
}

QP_SERVER_CALL(AQPFoliagePickup, Server_PickUpFoliage).PerSecond(10);
void AQPFoliagePickup::Server_PickUpFoliage_Implementation(
	AQPCharacterPlayer* character, const FFoliageInstanceStableId& stableId, const FVector&)
{
	if (!character || character != GetOwner() || !character->IsAliveAndWell())
	{
		return;
	}
	const auto refuse = [](const TCHAR* why) { UE_LOG(LogGame, Error, TEXT("Server_PickUpFoliage: %s"), why); };
	if (!stableId.IsValid())
	{
		return refuse(TEXT("invalid instance id"));
	}
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	if (!subsystem)
	{
		return;
	}
	UHierarchicalInstancedStaticMeshComponent* const component = subsystem->GetHISM(stableId);
	if (!component)
	{
		return refuse(TEXT("no component"));
	}
	const TArray<int32> instances = AQPFoliageRemovalSubsystem::FindInstanceIdsForHashes(component, {stableId.InstanceHash});
	FTransform transform;
	if (instances.IsEmpty() || !component->GetInstanceTransform(instances[0], transform, true))
	{
		// Another player may have been faster, so this is not an error
		UE_LOG(LogGame, Log, TEXT("Server_PickUpFoliage: RemoveFoliageInstanceByData failed"));
		return;
	}
	if (!AQPFoliageRemovalSubsystem::HasIdentifier(component, UQPFoliageIdentifier_Pickupable::StaticClass()) ||
		!character->CanReach(transform.GetLocation()))
	{
		return refuse(TEXT("not within the player's reach"));
	}
	if (!UQPFoliageLibrary::HasPlayerInventorySpaceFor(character, component, stableId.InstanceHash))
	{
		return refuse(TEXT("No room in inventory."));
	}
	if (!subsystem->RemoveFoliageInstance(character->GetQPPlayerController(), stableId))
	{
		return refuse(TEXT("RemoveFoliageInstanceByData failed"));
	}
	UQPFoliageLibrary::TryAddToPlayerInventory(character, component, stableId.InstanceHash);
	if (!character->IsLocallyControlled())
	{
		// Plays the animation on the server and the other clients. The picking player has already played it.
		character->OnPickUpItem();
	}
	BroadcastPickup(component->GetStaticMesh(), transform.GetLocation());
}

void AQPFoliagePickup::BroadcastPickup_Implementation(UStaticMesh* staticMesh, const FVector& location)
{
	PlayPickupEffect(UQPFoliageResourceUserData::Find(staticMesh), location);
}
