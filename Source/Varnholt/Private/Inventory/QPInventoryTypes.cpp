#include "Inventory/QPInventoryTypes.h"

#include "GameFramework/Actor.h"
#include "Items/QPLegacyItemStateActorInterface.h"
#include "Saving/SaveCustomVersion.h"
#include "Saving/VarnholtCustomVersion.h"
#include "Serialization/Archive.h"

const FInventoryItem FInventoryItem::NullInventoryItem;

bool FInventoryItem::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
	archive.UsingCustomVersion(FSaveCustomVersion::GUID);
	if (archive.IsLoading())
	{
		*this = NullInventoryItem;
	}
	if (archive.CustomVer(FVarnholtCustomVersion::GUID) < FVarnholtCustomVersion::ItemSerializer)
	{
		return true;
	}

	UObject* itemClass = ItemClass.GetStored();
	archive << itemClass;
	ItemClass = Cast<UClass>(itemClass);
	if (archive.CustomVer(FSaveCustomVersion::GUID) >= FSaveCustomVersion::ItemStateInItems)
	{
		ItemState.Serialize(archive);
	}
	else
	{
		UObject* actor = LegacyItemStateActor;
		archive << actor;
		LegacyItemStateActor = Cast<AActor>(actor);
	}

	if (archive.IsLoading() && archive.IsError())
	{
		*this = NullInventoryItem;
	}
	return true;
}

void FInventoryItem::Internal_ConvertLegacyItemState()
{
	if (!LegacyItemStateActor)
	{
		return;
	}
	if (const IQPLegacyItemStateActorInterface* const holder = Cast<IQPLegacyItemStateActorInterface>(LegacyItemStateActor.Get()))
	{
		ItemState = holder->ConvertToItemState(ItemClass);
	}
	LegacyItemStateActor->Destroy();
}

bool FInventoryStack::IsLike(const FInventoryStack& other) const
{
	return HasItems() && other.HasItems() ? Item.ItemClass == other.Item.ItemClass && NumItems == other.NumItems &&
												Item.ItemState.Identical(&other.Item.ItemState, 0)
										  : HasItems() == other.HasItems();
}

int32 FItemAmount::GetAmountFromItemAmounts(const TArray<FItemAmount>& amounts, TSubclassOf<UQPItemDescriptor> itemClass)
{
	const FItemAmount* const found =
		amounts.FindByPredicate([&](const FItemAmount& amount) { return amount.ItemClass == itemClass; });
	return found ? found->Amount : 0;
}

bool FInventoryToRespawnWith::IsAnyInventoryStackRadioactive(TArray<int32>& out_indices) const
{
	for (const TArray<FInventoryStack>* stacks : {&mInventoryStacks, &mCentralStoragePendingInventoryStacks})
	{
		for (int32 i = 0; i < stacks->Num(); ++i)
		{
			if (UQPItemDescriptor::GetRadioactiveDecay((*stacks)[i].Item.GetItemClass()) > 0)
			{
				out_indices.Add(i);
			}
		}
	}
	return out_indices.Num() > 0;
}
