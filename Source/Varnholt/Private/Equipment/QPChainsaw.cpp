#include "Equipment/QPChainsaw.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Creatures/QPNoise.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageLibrary.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Equipment/QPChainsawableInterface.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayTags.h"
#include "Framework/QPGameState.h"
#include "InputActionValue.h"
#include "InstancedFoliageActor.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"

AQPChainsaw::AQPChainsaw()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions |= EDefaultEquipmentAction::PrimaryFire;
	mArmAnimation = EArmEquipment::AE_ChainSaw;
	PrimaryActorTick.bCanEverTick = true;
}

void AQPChainsaw::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPChainsaw, mIsAOEOn);
	DOREPLIFETIME(AQPChainsaw, mEnergyStored);
	DOREPLIFETIME_CONDITION(AQPChainsaw, mChainsawState, COND_SkipOwner);
}

bool AQPChainsaw::DoesPlayerHaveChainsawEquipped(const AQPCharacterPlayer* player)
{
	return player && IsValid(Cast<AQPChainsaw>(player->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)));
}

bool AQPChainsaw::IsChainsawable(const AActor* actor)
{
	return IsValid(actor) && actor->Implements<UQPChainsawableInterface>() &&
		   IQPChainsawableInterface::Execute_IsChainsawable(actor);
}

void AQPChainsaw::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	TransitionToNewState(EQPChainsawState::SpinningUp);
}

void AQPChainsaw::UnEquip()
{
	ShowTarget(FTarget());
	ForgetTarget();
	Super::UnEquip();
	TransitionToNewState(EQPChainsawState::None);
}

void AQPChainsaw::DisableEquipment()
{
	StopSawing();
}

void AQPChainsaw::TransitionToNewState(EQPChainsawState newState)
{
	const bool wasEngaged = IsSawEngaged();
	const EQPChainsawState oldState = Exchange(mChainsawState, newState);
	if (oldState == newState)
	{
		return;
	}
	if (IsSawEngaged() && !wasEngaged)
	{
		mNextCutTime = FMath::Max(mNextCutTime, GetWorld()->GetTimeSeconds() + mSawDownTreeTime);
	}
	if (!HasAuthority() && IsLocalInstigator())
	{
		Server_TransitionToNewState(newState);
	}
	OnChainsawStateTransition(oldState);
}

void AQPChainsaw::Server_TransitionToNewState_Implementation(EQPChainsawState newState)
{
	if (IsEquipped())
	{
		TransitionToNewState(newState);
	}
}

void AQPChainsaw::OnRep_ChainsawState(EQPChainsawState oldState)
{
	OnChainsawStateTransition(oldState);
}

void AQPChainsaw::OnChainsawStateTransition_Implementation(EQPChainsawState oldState)
{
	if (!IsLocalInstigator() && oldState == EQPChainsawState::Engaged)
	{
		mSawingProgress = 0.f;
	}
}

void AQPChainsaw::HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	if (action != EDefaultEquipmentAction::PrimaryFire)
	{
		return;
	}
	if (actionEvent == EDefaultEquipmentActionEvent::Released)
	{
		StopSawing();
	}
	else if (actionEvent == EDefaultEquipmentActionEvent::Pressed && HasAnyFuel() && !IsSpinningUp())
	{
		StartSawing();
	}
}

void AQPChainsaw::StartSawing()
{
	if (HasAuthority())
	{
		mIsFuelled = true;
		UQPNoise::MakeNoiseOfType(mChainsawNoise, this, GetActorLocation());
	}
	TransitionToNewState(EQPChainsawState::Engaged);
}

void AQPChainsaw::StopSawing()
{
	if (mChainsawState != EQPChainsawState::None)
	{
		TransitionToNewState(EQPChainsawState::Idle);
	}
	ForgetTarget();
}

void AQPChainsaw::ForgetTarget()
{
	mSawingInstanceIndex = INDEX_NONE;
	mSawingComponent = nullptr;
	mSawingProgress = 0.f;
}

void AQPChainsaw::Tick(float dt)
{
	Super::Tick(dt);
	if (!IsEquipped())
	{
		return;
	}
	if (HasAuthority() && IsSawEngaged())
	{
		mIsFuelled = ConsumeFuel(dt);
	}
	if (!IsLocalInstigator())
	{
		if (IsSawing())
		{
			mSawingProgress = FMath::Min(mSawingProgress + dt, mSawDownTreeTime);
		}
		return;
	}
	if (IsSpinningUp() && IsSpinningUpTransitionFinished())
	{
		TransitionToNewState(EQPChainsawState::Idle);
	}
	const FTarget target = FindTarget();
	ShowTarget(target);
	if (!IsSawEngaged())
	{
		return;
	}
	if (HasAnyFuel())
	{
		Saw(target, dt);
	}
	else
	{
		StopSawing();
	}
}

static bool IsFree(const UWorld* world)
{
	const AQPGameState* const gameState = AQPGameState::Find(world);
	return gameState && gameState->GetCheatNoCost();
}

bool AQPChainsaw::HasAnyFuel() const
{
	const AQPCharacterPlayer* const player = GetInstigatorCharacter();
	return IsFree(GetWorld()) || mEnergyStored > 0.f ||
		   (player && player->GetInventory() && player->GetInventory()->HasItems(mFuelClass, 1));
}

bool AQPChainsaw::ConsumeFuel(float dt)
{
	if (IsFree(GetWorld()))
	{
		return true;
	}
	const AQPCharacterPlayer* const player = GetInstigatorCharacter();
	UQPInventoryComponent* const inventory = player ? player->GetInventory() : nullptr;
	if (mEnergyStored <= 0.f && inventory && inventory->HasItems(mFuelClass, 1))
	{
		inventory->Remove(mFuelClass, 1);
		mEnergyStored += UQPItemDescriptor::GetEnergyValue(mFuelClass);
	}
	if (mEnergyStored <= 0.f)
	{
		return false;
	}
	mEnergyStored -= dt * mEnergyConsumption;
	FlushItemState();
	return true;
}

FQPDynamicStruct AQPChainsaw::SaveToItemState_Implementation() const
{
	return mEnergyStored > 0.f ? UQPBlueprintFunctionLibrary::MakeDynamicStruct(FQPChainsawItemState{mEnergyStored})
							   : FQPDynamicStruct();
}

void AQPChainsaw::LoadFromItemState_Implementation(const FQPDynamicStruct& itemState)
{
	FQPChainsawItemState state;
	if (UQPBlueprintFunctionLibrary::BreakDynamicStruct(itemState, state))
	{
		mEnergyStored = FMath::Max(state.EnergyStored, 0.f);
	}
}

// Finding and cutting the target, on the player's computer

AQPChainsaw::FTarget AQPChainsaw::FindTarget() const
{
	const AQPCharacterPlayer* const player = GetInstigatorCharacter();
	UPrimitiveComponent* const seen = player ? player->GetCachedUseState().UseComponent.Get() : nullptr;
	if (!IsValid(seen))
	{
		return FTarget();
	}
	if (IsChainsawable(seen->GetOwner()))
	{
		const UStaticMeshComponent* const mesh = IQPChainsawableInterface::Execute_GetMeshComponent(seen->GetOwner());
		return {seen, INDEX_NONE, (mesh ? mesh : static_cast<USceneComponent*>(seen))->GetComponentTransform()};
	}
	// AQPFoliagePickup has already found the plant that the player looks at.
	const AQPFoliagePickup* const pickup = player->GetFoliagePickup();
	auto* const plants = pickup ? pickup->GetPickupComponent() : nullptr;
	FTransform transform;
	if (plants && plants == seen &&
		AQPFoliageRemovalSubsystem::HasIdentifier(plants, UQPFoliageIdentifier_Chainsawable::StaticClass()) &&
		plants->GetInstanceTransform(pickup->GetPickupInstance(), transform, true))
	{
		return {plants, pickup->GetPickupInstance(), transform};
	}
	return FTarget();
}

void AQPChainsaw::ShowTarget(const FTarget& target)
{
	AQPCharacterPlayer* const player = GetInstigatorCharacter();
	AQPFoliagePickup* const pickup = player ? player->GetFoliagePickup() : nullptr;
	UQPOutlineComponent* const outline = pickup && IsLocalInstigator() ? player->GetOutline() : nullptr;
	if (!outline || player->GetBestUsableActor() == pickup)
	{
		// AQPFoliagePickup already shows the outline of plants that can be picked up by hand.
		return;
	}
	UStaticMesh* mesh = nullptr;
	if (target.Component)
	{
		const UStaticMeshComponent* const shown =
			target.Instance == INDEX_NONE ? IQPChainsawableInterface::Execute_GetMeshComponent(target.Component->GetOwner())
										  : Cast<UStaticMeshComponent>(target.Component);
		mesh = shown ? shown->GetStaticMesh() : nullptr;
	}
	if (!mesh)
	{
		outline->HideOutline(pickup);
		return;
	}
	outline->ShowOutline(pickup, EOutlineColor::OC_USABLE);
	if (UStaticMeshComponent* const proxy = outline->FindOrAddOutlineProxy(pickup, TEXT("ChainsawObject")))
	{
		proxy->SetStaticMesh(mesh);
		proxy->SetWorldTransform(target.Transform);
	}
}

void AQPChainsaw::Saw(const FTarget& target, float dt)
{
	if (target.Component != mSawingComponent || target.Instance != mSawingInstanceIndex)
	{
		mSawingComponent = target.Component;
		mSawingInstanceIndex = target.Instance;
		mSawingProgress = 0.f;
		TransitionToNewState(target.Component ? EQPChainsawState::Sawing : EQPChainsawState::Engaged);
	}
	if (!target.Component)
	{
		return;
	}
	mSawingProgress += dt;
	if (mSawingProgress >= mSawDownTreeTime)
	{
		ForgetTarget();
		TransitionToNewState(EQPChainsawState::Engaged);
		CutDown(target);
	}
}

void AQPChainsaw::CutDown(const FTarget& target)
{
	if (target.Instance == INDEX_NONE)
	{
		Server_RemoveChainsawableObject(target.Component->GetOwner());
		return;
	}
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	auto* const plants = CastChecked<UHierarchicalInstancedStaticMeshComponent>(target.Component);
	const FFoliageInstanceStableId id =
		subsystem ? subsystem->GetStableInstanceId(plants, target.Transform) : FFoliageInstanceStableId();
	if (id.IsValid())
	{
		Server_RemoveFoliageInstance(id);
		if (!HasAuthority())
		{
			subsystem->RemoveFoliageInstance(plants, target.Instance);
		}
	}
}

// Server side: removing the target and giving its items

bool AQPChainsaw::CanHaveCut(const FVector& location)
{
	// The tolerance is necessary because a delayed message or a stalled server can make mNextCutTime too late.
	const double now = GetWorld()->GetTimeSeconds();
	const double tolerance = mSawDownTreeTime * 0.75;
	const AQPCharacterPlayer* const player = GetPlayerCharacter();
	if (!player || !IsSawEngaged() || !mIsFuelled || !player->CanReach(location) || now < mNextCutTime - tolerance)
	{
		return false;
	}
	mNextCutTime = FMath::Max(now, mNextCutTime) + mSawDownTreeTime;
	return true;
}

QP_SERVER_CALL(AQPChainsaw, Server_RemoveChainsawableObject).PerSecond(5);
void AQPChainsaw::Server_RemoveChainsawableObject_Implementation(AActor* object)
{
	if (!IsChainsawable(object) || !CanHaveCut(object->GetActorLocation()))
	{
		return;
	}
	const FInventoryStack stack = IQPChainsawableInterface::Execute_GetActorChainsawReturn(object);
	if (stack.HasItems())
	{
		Give({stack}, object->GetActorLocation());
	}
	object->Destroy();
}

QP_SERVER_CALL(AQPChainsaw, Server_RemoveFoliageInstance).PerSecond(5);
void AQPChainsaw::Server_RemoveFoliageInstance_Implementation(const FFoliageInstanceStableId& stableId)
{
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	UHierarchicalInstancedStaticMeshComponent* const component =
		subsystem && stableId.IsValid() ? subsystem->GetHISM(stableId) : nullptr;
	if (!AQPFoliageRemovalSubsystem::HasIdentifier(component, UQPFoliageIdentifier_Chainsawable::StaticClass()))
	{
		return;
	}
	const TArray<int32> instances = AQPFoliageRemovalSubsystem::FindInstanceIdsForHashes(component, {stableId.InstanceHash});
	FTransform transform;
	if (instances.IsEmpty() || !component->GetInstanceTransform(instances[0], transform, true) ||
		!CanHaveCut(transform.GetLocation()))
	{
		return;
	}
	AQPCharacterPlayer* const player = GetPlayerCharacter();
	if (!subsystem->RemoveFoliageInstance(player->GetQPPlayerController(), stableId))
	{
		return;
	}
	if (!UQPFoliageLibrary::TryAddToPlayerInventory(player, component, stableId.InstanceHash))
	{
		TArray<FInventoryStack> stacks;
		UQPFoliageLibrary::CheckInventorySpaceAndGetStacks(player, component, MakeArrayView(&stableId.InstanceHash, 1), stacks);
		Give(stacks, transform.GetLocation());
	}
	TArray<FPickedUpInstance> pickups = {{component->GetStaticMesh(), transform.GetLocation()}};
	if (mIsAOEOn)
	{
		RemoveCollateralFoliage(transform.GetLocation(), pickups);
	}
	BroadcastPickup(pickups, player->GetFoliagePickup());
}

void AQPChainsaw::RemoveCollateralFoliage(const FVector& location, TArray<FPickedUpInstance>& out_pickups)
{
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	AQPCharacterPlayer* const player = GetPlayerCharacter();
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> found;
	subsystem->GetFoliageWithinRadius(location, mCollateralPickupRadius, found);
	for (const auto& [component, instances] : found)
	{
		if (!AQPFoliageRemovalSubsystem::HasIdentifier(component, UQPFoliageIdentifier_Chainsawable::StaticClass()))
		{
			continue;
		}
		TArray<uint32> seeds;
		for (const int32 instance : instances)
		{
			seeds.Add(subsystem->GetStableInstanceId(component, instance).InstanceHash);
		}
		// Cuts all these plants, or none if the inventory has no room for their items.
		TArray<FInventoryStack> stacks;
		TArray<FTransform> transforms;
		if (UQPFoliageLibrary::CheckInventorySpaceAndGetStacks(player, component, seeds, stacks) &&
			subsystem->RemoveFoliageInstances(player->GetQPPlayerController(), component, instances, &transforms))
		{
			Give(stacks, location);
			for (const FTransform& transform : transforms)
			{
				out_pickups.Add({component->GetStaticMesh(), transform.GetLocation()});
			}
		}
	}
}

void AQPChainsaw::Give(TArray<FInventoryStack> stacks, const FVector& location)
{
	constexpr float Around = 100.f;
	const AQPCharacterPlayer* const player = GetPlayerCharacter();
	UQPInventoryLibrary::AddWhatFits(player ? player->GetInventory() : nullptr, stacks);
	TArray<AQPItemPickup_Spawnable*> drops;
	AQPItemPickup_Spawnable::CreateItemDropsInCylinder(this, stacks, location, Around, {}, drops);
}

void AQPChainsaw::BroadcastPickup_Implementation(const TArray<FPickedUpInstance>& pickups, AQPFoliagePickup* instigatorPlayer)
{
	for (const FPickedUpInstance& pickup : instigatorPlayer ? pickups : TArray<FPickedUpInstance>())
	{
		instigatorPlayer->PlayPickupEffect(UQPFoliageResourceUserData::Find(pickup.InstanceMesh), pickup.Location);
	}
}

// Option to also cut the plants around the target

void AQPChainsaw::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		input->BindActionByTag(
			FQPGameplayTags::Input.Equipment_Reload, ETriggerEvent::Triggered, this, &AQPChainsaw::Input_Toggle);
	}
}

void AQPChainsaw::Input_Toggle(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		Server_ToggleAOE(!mIsAOEOn);
	}
}

void AQPChainsaw::Server_ToggleAOE_Implementation(bool isOn)
{
	mIsAOEOn = isOn;
}
