#include "Character/QPCharacterPlayer.h"
#include "Framework/QPGameState.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"

void UQPInventoryComponent::CheckHasSlots() const
{
	checkf(mInventoryStacks.Num() > 0, TEXT("Inventory need to be initialized before use %d"), mInventoryStacks.Num());
}

bool UQPInventoryComponent::IsEmpty() const
{
	return GetFirstIndexWithItem(0) == INDEX_NONE;
}

bool UQPInventoryComponent::IsIndexEmpty(int32 idx) const
{
	if (!IsValidIndex(idx))
	{
		UE_LOG(LogGame, Warning, TEXT("There is no slot %i in component '%s'"), idx, *GetName());
		return false;
	}
	return IsIndexEmpty_Unsafe(idx);
}

bool UQPInventoryComponent::IsSomethingOnIndex(int32 idx) const
{
	return !IsIndexEmpty(idx);
}

int32 UQPInventoryComponent::GetNumItems(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	CheckHasSlots();
	const UClass* const wanted = itemClass;
	int32 count = 0;
	for (const FInventoryStack& stack : mInventoryStacks)
	{
		count += !wanted || stack.Item.ItemClass == wanted ? stack.NumItems : 0;
	}
	return count;
}

int32 UQPInventoryComponent::FindEmptyIndex() const
{
	return mInventoryStacks.IndexOfByPredicate([](const FInventoryStack& stack) { return !stack.HasItems(); });
}

int32 UQPInventoryComponent::FindFirstIndexWithItemType(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 startIndex) const
{
	check(startIndex >= 0);
	for (int32 index = startIndex; index < mInventoryStacks.Num(); ++index)
	{
		if (mInventoryStacks[index].Item.ItemClass == itemDescriptor)
		{
			return index;
		}
	}
	return INDEX_NONE;
}

int32 UQPInventoryComponent::GetFirstIndexWithItem(int32 StartIndex) const
{
	for (int32 index = StartIndex; IsValidIndex(index); ++index)
	{
		if (mInventoryStacks[index].HasItems())
		{
			return index;
		}
	}
	return INDEX_NONE;
}

int32 UQPInventoryComponent::GetFullestStackIndex()
{
	int32 fullest = INDEX_NONE;
	float highestRatio = -1.f;
	for (int32 index = 0; index < mInventoryStacks.Num() && highestRatio < 1.f; ++index)
	{
		FInventoryStack& stack = mInventoryStacks[index];
		if (!stack.HasItems())
		{
			continue;
		}
		const int32 size = GetSlotSizeForItem(index, nullptr, stack.Item);
		const float ratio = size > 0 ? float(stack.NumItems) / float(size) : 0.f;
		if (ratio > highestRatio)
		{
			fullest = index;
			highestRatio = ratio;
		}
	}
	return fullest;
}

void UQPInventoryComponent::GetInventoryStacks(TArray<FInventoryStack>& out_stacks, bool getEmptyStacks) const
{
	for (const FInventoryStack& stack : mInventoryStacks)
	{
		if (getEmptyStacks || stack.HasItems())
		{
			out_stacks.Add(stack);
		}
	}
}

bool UQPInventoryComponent::GetStackFromIndex(int32 idx, FInventoryStack& out_stack) const
{
	CheckHasSlots();
	out_stack = IsValidIndex(idx) ? mInventoryStacks[idx] : FInventoryStack();
	return IsValidIndex(idx);
}

const FInventoryStack& UQPInventoryComponent::GetStackFromIndex(int32 idx) const
{
	check(IsValidIndex(idx));
	return mInventoryStacks[idx];
}

TArray<int32> UQPInventoryComponent::GetRelevantStackIndexes(
	TArray<TSubclassOf<UQPItemDescriptor>> relevantClasses, int32 stackLimit, bool sortResult) const
{
	check(stackLimit >= -1);
	TArray<TArray<int32>> slotsOfClasses;
	int32 total = 0;
	for (const TSubclassOf<UQPItemDescriptor>& relevant : relevantClasses)
	{
		TArray<int32>& slots = slotsOfClasses.AddDefaulted_GetRef();
		for (int32 index = 0; relevant && index < mInventoryStacks.Num(); ++index)
		{
			const FInventoryStack& stack = mInventoryStacks[index];
			if (stack.HasItems() && stack.Item.ItemClass->IsChildOf(relevant))
			{
				slots.Add(index);
			}
		}
		if (sortResult)
		{
			slots.Sort([this](int32 a, int32 b) { return mInventoryStacks[a].NumItems < mInventoryStacks[b].NumItems; });
		}
		total += slots.Num();
	}
	for (; stackLimit != -1 && total > stackLimit; --total)
	{
		slotsOfClasses.Sort([](const TArray<int32>& a, const TArray<int32>& b) { return a.Num() > b.Num(); });
		slotsOfClasses[0].Pop();
	}
	TArray<int32> result;
	for (const TArray<int32>& slots : slotsOfClasses)
	{
		for (const int32 index : slots)
		{
			result.AddUnique(index);
		}
	}
	return result;
}

bool UQPInventoryComponent::HasAuthority() const
{
	const AActor* const owner = GetOwner();
	if (!owner)
	{
		UE_LOG(LogInventory, Warning, TEXT("%s::HasAuthority failed cause no owner found."), *GetName());
		return false;
	}
	return owner->HasAuthority();
}

AQPPlayerState* UQPInventoryComponent::GetOwningPlayerState() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return character ? character->GetControllingPlayerState() : nullptr;
}

bool UQPInventoryComponent::GetNoBuildCost() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	const AQPPlayerState* const player = GetOwningPlayerState();
	return (gameState && gameState->GetCheatNoCost()) || (player && player->GetPlayerRules().NoBuildCost);
}
