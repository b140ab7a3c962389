// Potential and production boost of a machine, the power they cost, and the shards that allow them

#include "Character/QPCharacterPlayer.h"
#include "DJSONObject.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Machines/QPBuildableFactory.h"
#include "Metrovane.h"
#include "Misc/CoreGlobals.h"
#include "Power/QPPowerInfoComponent.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Storage/QPCrate.h"

float AQPBuildableFactory::CalcOverclockPowerConsumption(float base, float value, float exponent)
{
	return base * FMath::Pow(value, exponent);
}

float AQPBuildableFactory::CalcPowerScale(float potential, float boost) const
{
	return CalcOverclockPowerConsumption(CalcProductionBoostPowerConsumption(1, boost, mProductionBoostPowerConsumptionExponent),
		potential, mPowerConsumptionExponent);
}

float AQPBuildableFactory::GetProducingPowerConsumption() const
{
	return FMath::Max(GetIdlePowerConsumption(),
		GetProducingPowerConsumptionBase() * CalcPowerScale(mCurrentPotential, mCurrentProductionBoost));
}

float AQPBuildableFactory::GetHighestPowerConsumption() const
{
	return FMath::Max(GetIdlePowerConsumption(),
		GetProducingPowerConsumptionBase() * CalcPowerScale(mPendingPotential, mPendingProductionBoost));
}

float AQPBuildableFactory::CalcProducingPowerConsumptionForPotential(float potential) const
{
	return CalcOverclockPowerConsumption(
		GetProducingPowerConsumptionBase(), FMath::RoundToInt(potential * 100) / 100.f, mPowerConsumptionExponent);
}

void AQPBuildableFactory::RecalculateProducingPowerConsumption()
{
	if (mPowerInfo)
	{
		mPowerInfo->SetTargetConsumption(GetProducingPowerConsumption());
	}
	TellHighestPower();
}

void AQPBuildableFactory::TellHighestPower()
{
	if (mPowerInfo)
	{
		mPowerInfo->SetMaximumTargetConsumption(GetHighestPowerConsumption());
	}
}

// Pending values, which Factory_StartProducing applies

void AQPBuildableFactory::SetPendingPotential(float newPendingPotential)
{
	check(IsInGameThread());
	if (GetIsDismantled())
	{
		return;
	}
	const float former = Exchange(
		mPendingPotential, FMath::Max(FMath::Min(newPendingPotential, GetCurrentMaxPotential()), GetCurrentMinPotential()));
	if (mPendingPotential != former)
	{
		MarkShownValueDirty(TEXT("mPendingPotential"));
	}
	OnRep_PendingPotential();
	TellHighestPower();
	if (mCurrentPotential <= 0 && IsProducing())
	{
		// Does not wait for the end of the cycle, because at speed 0 it never ends.
		SetCurrentPotential(mPendingPotential);
		RecalculateProducingPowerConsumption();
	}

	UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld());
	if (UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(telemetry) : nullptr)
	{
		const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
		event->AddFloatField(TEXT("clock_pct"), mPendingPotential);
		event->AddStringField(TEXT("structure_id"), GetClass()->GetName());
		event->AddIntegerField(TEXT("in_game_time"), gameState ? gameState->GetTotalPlayDuration() : -1);
		telemetry->SubmitJSONObject(TEXT("clock_speed"), event);
	}
}

void AQPBuildableFactory::CopyPendingPotential(const AQPBuildableFactory& from)
{
	if (mPendingPotential != from.mPendingPotential)
	{
		mPendingPotential = from.mPendingPotential;
		MarkShownValueDirty(TEXT("mPendingPotential"));
		Notify(&AQPBuildableFactory::OnRep_PendingPotential);
	}
}

void AQPBuildableFactory::SetPendingProductionBoost(float newPendingProductionBoost)
{
	check(IsInGameThread());
	if (GetIsDismantled())
	{
		return;
	}
	const float former = Exchange(mPendingProductionBoost,
		FMath::Max(mBaseProductionBoost, FMath::Min(GetCurrentMaxProductionBoost(), newPendingProductionBoost)));
	if (mPendingProductionBoost != former)
	{
		MarkShownValueDirty(TEXT("mPendingProductionBoost"));
	}
	OnRep_PendingProductionBoost();
	TellHighestPower();
}

// Current potential (speed) and production boost

void AQPBuildableFactory::SetCurrentPotential(float newCurrentPotential)
{
	const float former = Exchange(mCurrentPotential, newCurrentPotential);
	SetIsOverclocked(newCurrentPotential > 1);
	if (newCurrentPotential != former)
	{
		MarkChanged(mCurrentPotential);
	}
	Notify(&AQPBuildableFactory::OnRep_CurrentPotential);
}

void AQPBuildableFactory::OnRep_CurrentPotential()
{
	OnCurrentPotentialChanged(mCurrentPotential);
	mOnCurrentPotentialChangedNative.Broadcast(mCurrentPotential);
}

void AQPBuildableFactory::SetCurrentProductionBoost(float newCurrentProductionBoost)
{
	const float former = Exchange(mCurrentProductionBoost, newCurrentProductionBoost);
	SetIsAlienOverclocked(newCurrentProductionBoost > mBaseProductionBoost);
	if (newCurrentProductionBoost != former)
	{
		MarkShownValueDirty(TEXT("mCurrentProductionBoost"));
	}
	Notify(&AQPBuildableFactory::OnRep_CurrentProductionBoost);
}

void AQPBuildableFactory::SetIsOverclocked(bool isOverclocked)
{
	if (isOverclocked != mIsOverclocked)
	{
		mIsOverclocked = isOverclocked;
		MarkChanged(mIsOverclocked);
	}
}

void AQPBuildableFactory::SetIsAlienOverclocked(bool isAlienOverclocked)
{
	if (isAlienOverclocked != mIsAlienOverclocked)
	{
		mIsAlienOverclocked = isAlienOverclocked;
		MarkChanged(mIsAlienOverclocked);
		Notify(&AQPBuildableFactory::OnRep_IsAlienOverclocked);
	}
}

void AQPBuildableFactory::GetSlotsForPowerShardType(EPowerShardType type, TArray<int32>& out_slots) const
{
	if (type == EPowerShardType::PST_Overclock)
	{
		for (int32 slot = 0; slot < mPotentialShardSlots; ++slot)
		{
			out_slots.Add(slot);
		}
	}
	else if (type == EPowerShardType::PST_ProductionBoost && mCanChangeProductionBoost)
	{
		out_slots.Add(mPotentialShardSlots);
	}
}

EPowerShardType AQPBuildableFactory::GetPowerShardTypeForSlot(int32 slot) const
{
	return slot >= 0 && slot < mPotentialShardSlots ? EPowerShardType::PST_Overclock
		   : slot == mPotentialShardSlots           ? EPowerShardType::PST_ProductionBoost
													: EPowerShardType::PST_None;
}

bool AQPBuildableFactory::IsPowerShardTypeAllowed(EPowerShardType type) const
{
	return type == EPowerShardType::PST_Overclock ? mCanChangePotential
												  : type == EPowerShardType::PST_ProductionBoost && mCanChangeProductionBoost;
}

static EPowerShardType GetShardType(TSubclassOf<UQPItemDescriptor> itemClass)
{
	const TSubclassOf<UQPPowerShardDescriptor> shard = itemClass.Get();
	return shard ? UQPPowerShardDescriptor::GetPowerShardType(shard) : EPowerShardType::PST_None;
}

bool AQPBuildableFactory::FilterPotentialInventoryClasses(TSubclassOf<UObject> object, int32 idx) const
{
	const EPowerShardType type = GetShardType(object.Get());
	const EPowerShardType typeOfSlot = GetPowerShardTypeForSlot(idx);
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	return IsPowerShardTypeAllowed(type) && (typeOfSlot == EPowerShardType::PST_None || typeOfSlot == type) && unlocks &&
		   (type == EPowerShardType::PST_Overclock ? unlocks->GetIsBuildingOverclockUnlocked()
												   : unlocks->GetIsBuildingProductionBoostUnlocked());
}

float AQPBuildableFactory::GetCurrentMaxPotentialForType(
	EPowerShardType type, float minValue, float baseValue, float multiplier) const
{
	float value = baseValue;
	if (mInventoryPotential)
	{
		TArray<int32> slots;
		GetSlotsForPowerShardType(type, slots);
		FInventoryStack stack;
		for (const int32 slot : slots)
		{
			if (mInventoryPotential->GetStackFromIndex(slot, stack) && stack.HasItems() &&
				GetShardType(stack.Item.ItemClass) == type)
			{
				value += float(stack.NumItems) * UQPPowerShardDescriptor::GetBoostValue(stack.Item.ItemClass.Get()) * multiplier;
			}
		}
	}
	return FMath::Max(value, minValue);
}

float AQPBuildableFactory::GetCurrentMaxPotential() const
{
	return GetCurrentMaxPotentialForType(EPowerShardType::PST_Overclock, mMinPotential, mMaxPotential, 1);
}

float AQPBuildableFactory::GetCurrentMaxProductionBoost() const
{
	return GetCurrentMaxPotentialForType(
		EPowerShardType::PST_ProductionBoost, mBaseProductionBoost, mBaseProductionBoost, mProductionShardBoostMultiplier);
}

void AQPBuildableFactory::SetUpPotentialInventory()
{
	UQPInventoryComponent* const shards = mInventoryPotential;
	shards->mItemFilter.BindUObject(this, &AQPBuildableFactory::FilterPotentialInventoryClasses);
	shards->SetReplicationRelevancyOwner(this);
	if (!HasAuthority())
	{
		return;
	}
	// Server only, because these handlers would overwrite the values that clients receive.
	shards->mNativeItemAddedDelegate.BindUObject(this, &AQPBuildableFactory::OnPotentialInventoryItemChanged);
	shards->mNativeItemRemovedDelegate.BindUObject(this, &AQPBuildableFactory::OnPotentialInventoryItemChanged);
	const int32 formerSize = shards->GetSizeLinear();
	const int32 size = mPotentialShardSlots + mCanChangeProductionBoost;
	shards->SetDefaultSize(size);
	shards->SetCanBeRearranged(false);
	// Older saves have fewer slots. Moves their production boost shard to the new last slot.
	FInventoryStack last;
	if (mCanChangeProductionBoost && size > formerSize && shards->GetStackFromIndex(formerSize - 1, last) &&
		GetShardType(last.Item.ItemClass) == EPowerShardType::PST_ProductionBoost)
	{
		shards->RemoveAllFromIndex(formerSize - 1);
		shards->AddArbitrarySlotSize(size - 1, mProductionShardSlotSize);
		shards->AddStackToIndex(size - 1, last, true);
	}
	for (int32 slot = 0; slot < mPotentialShardSlots; ++slot)
	{
		shards->AddArbitrarySlotSize(slot, 1);
	}
	if (mCanChangeProductionBoost)
	{
		shards->AddArbitrarySlotSize(mPotentialShardSlots, mProductionShardSlotSize);
	}
}

void AQPBuildableFactory::OnPotentialInventoryItemChanged(
	TSubclassOf<UQPItemDescriptor> itemClass, int32 numChanged, UQPInventoryComponent* sourceOrTargetInventory)
{
	SetPendingPotential(mPendingPotential);
	SetPendingProductionBoost(GetShardType(itemClass) == EPowerShardType::PST_ProductionBoost ? GetCurrentMaxProductionBoost()
																							  : mPendingProductionBoost);
}

static void GiveOrDrop(TArray<FInventoryStack>& stacks, AQPCharacterPlayer* player)
{
	UQPInventoryLibrary::ConsolidateInventoryItems(stacks);
	if (stacks.IsEmpty())
	{
		return;
	}
	if (player->GetInventory()->HasEnoughSpaceForStacks(stacks))
	{
		player->GetInventory()->AddStacks(stacks);
		return;
	}
	AQPCrate* crate = nullptr;
	AQPItemPickup_Spawnable::SpawnInventoryCrate(
		player->GetWorld(), stacks, player->GetInventoryDropLocation(), {player}, crate, EQPCrateType::CT_None);
}

void AQPBuildableFactory::MoveOrDropInventory(UQPInventoryComponent* inventory, AQPCharacterPlayer* player)
{
	TArray<FInventoryStack> stacks;
	inventory->GetInventoryStacks(stacks);
	UQPInventoryLibrary::RemoveAllItemsNotOfResourceForm(stacks, EResourceForm::RF_SOLID);
	inventory->Empty();
	GiveOrDrop(stacks, player);
}

bool AQPBuildableFactory::TryFillPotentialInventory(AQPCharacterPlayer* player,
	const TMap<EPowerShardType, FPowerShardRequest>& requested, TMap<EPowerShardType, float>& out_reached, bool simulate)
{
	UQPInventoryComponent* const pockets = player ? player->GetInventory() : nullptr;
	if (!mInventoryPotential || !pockets)
	{
		return false;
	}
	struct FKind
	{
		EPowerShardType Type;
		float Minimum, Base, Multiplier;
		int32 Capacity;
	};
	const FKind kinds[] = {
		{EPowerShardType::PST_Overclock, GetCurrentMinPotential(), mMaxPotential, 1, mPotentialShardSlots},
		{EPowerShardType::PST_ProductionBoost, mBaseProductionBoost, mBaseProductionBoost, mProductionShardBoostMultiplier,
			mProductionShardSlotSize},
	};
	TArray<FInventoryStack> removed;
	for (const FKind& kind : kinds)
	{
		const FPowerShardRequest* const request = requested.Find(kind.Type);
		if (!request)
		{
			continue;
		}
		const float wanted = FMath::Max(request->Value, kind.Minimum);
		float reached = wanted;
		int32 count = 0;
		if (wanted > kind.Base)
		{
			const bool isOfType = GetShardType(request->ShardClass.Get()) == kind.Type;
			const float each = isOfType ? UQPPowerShardDescriptor::GetBoostValue(request->ShardClass) * kind.Multiplier : 0;
			const int32 available = isOfType ? pockets->GetNumItems(request->ShardClass.Get()) +
												   mInventoryPotential->GetNumItems(request->ShardClass.Get())
											 : 0;
			reached = FMath::Min(float(FMath::Min(available, kind.Capacity)) * each + kind.Base, wanted);
			count = each > 0 ? FMath::CeilToInt((reached - kind.Base) / each) : 0;
		}
		if (!simulate)
		{
			FillPotentialSlots(pockets, kind.Type, request->ShardClass, count, removed);
		}
		out_reached.Add(kind.Type, reached);
	}
	GiveOrDrop(removed, player);
	return true;
}

void AQPBuildableFactory::FillPotentialSlots(UQPInventoryComponent* source, EPowerShardType type,
	TSubclassOf<UQPPowerShardDescriptor> shardClass, int32 numShards, TArray<FInventoryStack>& out_removed) const
{
	UQPInventoryComponent* const shards = mInventoryPotential;
	TArray<int32> slots;
	GetSlotsForPowerShardType(type, slots);
	// First keeps the matching shards that are already in the slots and removes all others, then adds what is missing.
	for (const int32 slot : slots)
	{
		FInventoryStack stack;
		if (!shards->GetStackFromIndex(slot, stack) || !stack.HasItems())
		{
			continue;
		}
		const int32 numKept = stack.Item.ItemClass == shardClass.Get() ? FMath::Min(stack.NumItems, numShards) : 0;
		numShards -= numKept;
		stack.NumItems -= numKept;
		if (stack.NumItems > 0)
		{
			shards->RemoveFromIndex(slot, stack.NumItems);
			out_removed.Add(stack);
		}
	}
	for (const int32 slot : slots)
	{
		const int32 numOffered = FMath::Min(numShards, source->GetNumItems(shardClass.Get()));
		if (numOffered > 0)
		{
			const int32 numAdded = shards->AddStackToIndex(slot, FInventoryStack(numOffered, shardClass.Get()), true);
			source->Remove(shardClass.Get(), numAdded);
			numShards -= numAdded;
		}
	}
}

void AQPBuildableFactory::Upgrade_Implementation(AActor* newActor)
{
	Super::Upgrade_Implementation(newActor);
	AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(newActor);
	if (!machine)
	{
		return;
	}
	const float potential = mPendingPotential;
	const float boost = mPendingProductionBoost;
	for (int32 slot = 0; mInventoryPotential && machine->mInventoryPotential && slot < mInventoryPotential->GetSizeLinear();
		 ++slot)
	{
		FInventoryStack stack;
		if (mInventoryPotential->GetStackFromIndex(slot, stack) && stack.HasItems())
		{
			mInventoryPotential->RemoveFromIndex(slot, machine->mInventoryPotential->AddStackToIndex(slot, stack, true));
		}
	}
	machine->SetPendingPotential(potential);
	machine->SetPendingProductionBoost(boost);
	machine->SetIsProductionPaused(mIsProductionPaused);
}
