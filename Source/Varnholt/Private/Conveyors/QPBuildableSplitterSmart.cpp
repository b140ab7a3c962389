#include "Conveyors/QPBuildableSplitterSmart.h"

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

void AQPBuildableSplitterSmart::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableSplitterSmart, mSortRules);
}

void AQPBuildableSplitterSmart::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	WarnOfUselessConnections();
	for (UQPFactoryConnectionComponent* const output : mOutputs)
	{
		output->SetForwardPeekAndGrabToBuildable(true);
	}
	mCurrentOutputIndex = FMath::Max(mCurrentOutputIndex, 0) % mOutputs.Num();
	mLastOutputIndex = FMath::Max(mLastOutputIndex, 0) % mOutputs.Num();
	UpdateTurns();
}

void AQPBuildableSplitterSmart::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	UpdateTurns();
}

void AQPBuildableSplitterSmart::TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe)
{
	Super::TakePlaceOf(old, recipe);
	if (const AQPBuildableSplitterSmart* const other = Cast<AQPBuildableSplitterSmart>(&old))
	{
		mSortRules = other->mSortRules;
		mSortRules.SetNum(FMath::Min(mSortRules.Num(), mMaxNumSortRules));
	}
}

int32 AQPBuildableSplitterSmart::CountRulesFor(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	int32 count = 0;
	for (const FSplitterSortRule& rule : mSortRules)
	{
		count += rule.ItemClass == itemClass;
	}
	return count;
}

void AQPBuildableSplitterSmart::UpdateTurns()
{
	for (auto it = mItemToLastOutputMap.CreateIterator(); it; ++it)
	{
		if (CountRulesFor(it.Key()) < 2)
		{
			it.RemoveCurrent();
		}
	}
	for (const FSplitterSortRule& rule : mSortRules)
	{
		if (CountRulesFor(rule.ItemClass) > 1)
		{
			mItemToLastOutputMap.FindOrAdd(rule.ItemClass);
		}
	}
}

void AQPBuildableSplitterSmart::AddRule(const FSplitterSortRule& rule)
{
	if (mSortRules.Num() >= mMaxNumSortRules)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::AddSortRule, too many sort rules added."), *GetName());
		return;
	}
	mSortRules.Add(rule);
}

void AQPBuildableSplitterSmart::AddSortRule(FSplitterSortRule rule)
{
	const int32 count = mSortRules.Num();
	AddRule(rule);
	if (mSortRules.Num() > count)
	{
		UpdateTurns();
		MarkChanged(mSortRules);
		OnRep_SortRules();
	}
}

void AQPBuildableSplitterSmart::RemoveSortRuleAt(int32 index)
{
	if (!mSortRules.IsValidIndex(index))
	{
		UE_LOG(LogGame, Warning, TEXT("%s::RemoveSortRuleAt, invalid index passed."), *GetName());
		return;
	}
	mSortRules.RemoveAt(index);
	UpdateTurns();
	MarkChanged(mSortRules);
	OnRep_SortRules();
}

void AQPBuildableSplitterSmart::SetSortRuleAt(int32 index, FSplitterSortRule rule)
{
	if (!mSortRules.IsValidIndex(index))
	{
		UE_LOG(LogGame, Warning, TEXT("%s::SetSortRuleAt, invalid index passed."), *GetName());
		return;
	}
	mSortRules[index] = rule;
	UpdateTurns();
	MarkChanged(mSortRules);
	OnRep_SortRules();
}

void AQPBuildableSplitterSmart::SetSortRules(const TArray<FSplitterSortRule>& rules)
{
	mSortRules.Reset();
	for (const FSplitterSortRule& rule : rules)
	{
		AddRule(rule);
	}
	UpdateTurns();
	MarkChanged(mSortRules);
	OnRep_SortRules();
}

FSplitterSortRule AQPBuildableSplitterSmart::GetSortRuleAt(int32 index) const
{
	if (!mSortRules.IsValidIndex(index))
	{
		UE_LOG(LogGame, Warning, TEXT("%s::GetSortRuleAt, invalid index passed."), *GetName());
		return {};
	}
	return mSortRules[index];
}

void AQPBuildableSplitterSmart::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (HasAuthority())
	{
		TakeItemsIn();
		FillDistributionTable(dt);
	}
}

void AQPBuildableSplitterSmart::TakeItemsIn()
{
	for (UQPFactoryConnectionComponent* const input : mInputs)
	{
		int32 slot = input->IsConnected() ? mBufferInventory->FindEmptyIndex() : INDEX_NONE;
		while (slot != INDEX_NONE && TakeIntoSlot(input, slot))
		{
			slot = mBufferInventory->FindEmptyIndex();
		}
	}
}

uint32 AQPBuildableSplitterSmart::GetOutputsForItem(
	TSubclassOf<UQPItemDescriptor> itemClass, uint32 hasRoom, bool isHalfFull) const
{
	const auto findOutputs = [this](const auto& matches)
	{
		uint32 outputs = 0;
		for (const FSplitterSortRule& rule : mSortRules)
		{
			if (mOutputs.IsValidIndex(rule.OutputIndex) && mOutputs[rule.OutputIndex]->IsConnected() && matches(rule.ItemClass))
			{
				outputs |= 1u << rule.OutputIndex;
			}
		}
		return outputs;
	};
	const auto findOutputsOfKind = [&findOutputs](const UClass* kind)
	{ return findOutputs([kind](TSubclassOf<UQPItemDescriptor> rule) { return rule && rule->IsChildOf(kind); }); };

	uint32 outputs = findOutputs([itemClass](TSubclassOf<UQPItemDescriptor> rule) { return rule == itemClass; });
	if (outputs == 0)
	{
		outputs = findOutputsOfKind(UQPAnyUndefinedDescriptor::StaticClass());
	}
	outputs |= findOutputsOfKind(UQPWildCardDescriptor::StaticClass());
	if (isHalfFull && (outputs & hasRoom) == 0)
	{
		outputs |= findOutputsOfKind(UQPOverflowDescriptor::StaticClass());
	}
	return outputs;
}

uint32 AQPBuildableSplitterSmart::FindOutputsWithRoom(float dt) const
{
	uint32 isRefused = 0;
	for (const FOffer& offer : mDistributionTable)
	{
		isRefused |= 1u << offer.Output;
	}
	uint32 hasRoom = 0;
	for (int32 output = 0; output < mOutputs.Num(); ++output)
	{
		const UQPFactoryConnectionComponent* const partner = mOutputs[output]->GetConnection();
		const AQPBuildable* const next = partner ? partner->GetOuterBuildable() : nullptr;
		// Conveyors tell in advance whether they have room. Other buildings count as full if they did not take the last offered item.
		const bool takes = next && (next->IsA<AQPBuildableConveyorBase>() ? next->EstimatedMaxNumGrab_Threadsafe(2 * dt) > 0
																		  : (isRefused & 1u << output) == 0);
		hasRoom |= takes ? 1u << output : 0u;
	}
	return hasRoom;
}

int32 AQPBuildableSplitterSmart::ChooseOutput(uint32 possible, const uint8* lastOfKind, int32 preferred) const
{
	const int32 numOutputs = mOutputs.Num();
	if (!lastOfKind)
	{
		return possible & 1u << preferred ? preferred : (mLastOutputIndex + 1) % numOutputs;
	}
	int32 next = 1;
	while (next < numOutputs && (possible & 1u << (*lastOfKind + next) % numOutputs) == 0)
	{
		++next;
	}
	return (*lastOfKind + next) % numOutputs;
}

void AQPBuildableSplitterSmart::FillDistributionTable(float dt)
{
	const int32 size = mBufferInventory->GetSizeLinear();
	const int32 numOutputs = mOutputs.Num();
	TArray<int32, TInlineAllocator<16>> waiting;
	for (int32 slot = 0; slot < size; ++slot)
	{
		if (!mBufferInventory->IsIndexEmpty(slot))
		{
			waiting.Add(slot);
		}
	}
	if (waiting.IsEmpty())
	{
		mDistributionTable.Reset();
		return;
	}
	const bool isHalfFull = waiting.Num() >= size / 2;
	const uint32 hasRoom = FindOutputsWithRoom(dt);
	mDistributionTable.Reset();

	// Each output gets one item per step at most, because no belt takes more.
	uint32 isFree = hasRoom;
	bool isSmooth = true;
	bool hasAssigned = true;
	while (hasAssigned)
	{
		hasAssigned = false;
		for (int32 attempt = 0; attempt < numOutputs; ++attempt)
		{
			const int32 slot = waiting[0];
			const TSubclassOf<UQPItemDescriptor> itemClass = mBufferInventory->GetStackFromIndex(slot).Item.GetItemClass();
			const uint32 possible = isFree & GetOutputsForItem(itemClass, hasRoom, isHalfFull);
			uint8* const lastOfKind = mItemToLastOutputMap.Find(itemClass);
			const int32 output = ChooseOutput(possible, lastOfKind, (mCurrentOutputIndex + attempt) % numOutputs);
			if (possible & 1u << output)
			{
				mDistributionTable.Add({output, slot});
				waiting.RemoveAt(0);
				isFree &= ~(1u << output);
				mLastOutputIndex = output;
				hasAssigned = true;
				if (lastOfKind)
				{
					*lastOfKind = uint8(output);
				}
				if (waiting.IsEmpty())
				{
					mCurrentOutputIndex = (mCurrentOutputIndex + (isSmooth ? 1 : 0)) % numOutputs;
					return;
				}
			}
			isSmooth &= hasAssigned;
		}
	}
}

int32 AQPBuildableSplitterSmart::FindOfferFor(const UQPFactoryConnectionComponent* output) const
{
	return mDistributionTable.IndexOfByPredicate(
		[this, output](const FOffer& offer) { return mOutputs[offer.Output] == output; });
}

bool AQPBuildableSplitterSmart::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	const int32 index = FindOfferFor(connection);
	const FInventoryStack stack =
		index == INDEX_NONE ? FInventoryStack() : mBufferInventory->GetStackFromIndex(mDistributionTable[index].Slot);
	if (!stack.HasItems() || (type && stack.Item.GetItemClass() != type))
	{
		return false;
	}
	out_items.Add(stack.Item);
	return true;
}

bool AQPBuildableSplitterSmart::Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection,
	FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	const int32 index = FindOfferFor(connection);
	if (index == INDEX_NONE)
	{
		return false;
	}
	const int32 slot = mDistributionTable[index].Slot;
	mDistributionTable.RemoveAtSwap(index);
	if (!mBufferInventory->GetStackFromIndex(slot).HasItems())
	{
		return false;
	}
	out_item = mBufferInventory->GetStackFromIndex(slot).Item;
	mBufferInventory->RemoveFromIndex(slot, 1);
	return true;
}
