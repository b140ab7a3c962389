#include "Progression/QPBuildableResourceSinkShop.h"

#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlocks.h"

AQPBuildableResourceSinkShop::AQPBuildableResourceSinkShop()
{
	mShopInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("ShopInventory"));
	mShopInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableResourceSinkShop::BeginPlay()
{
	Super::BeginPlay();
	mShopInventory->SetDefaultSize(mShopInventoryDefaultSize);
	mShopInventory->SetReplicationRelevancyOwner(this);
	if (HasAuthority())
	{
		mResourceSinkSubsystem = AQPResourceSinkSubsystem::Get(GetWorld());
		check(mResourceSinkSubsystem);
	}
}

TArray<FInventoryStack> AQPBuildableResourceSinkShop::GetItemsOf(const TArray<TSubclassOf<UQPSchematic>>& schematics)
{
	TArray<FInventoryStack> stacks;
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			if (const UQPUnlockGiveItem* const gift = Cast<UQPUnlockGiveItem>(unlock))
			{
				for (const FItemAmount& item : gift->GetItemsToGive())
				{
					// Merges stacks of the same item. Otherwise, the same free space in the inventory would be counted for each of them.
					if (item.ItemClass)
					{
						UQPInventoryLibrary::MergeInventoryItem(stacks, FInventoryStack(item.Amount, item.ItemClass));
					}
				}
			}
		}
	}
	return stacks;
}

bool AQPBuildableResourceSinkShop::CanInventoryFitPlannedPurchase(const TArray<TSubclassOf<UQPSchematic>>& schematics) const
{
	return mShopInventory->HasEnoughSpaceForStacks(GetItemsOf(schematics));
}

bool AQPBuildableResourceSinkShop::PurchaseResourceSinkSchematics(
	UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics)
{
	if (!HasAuthority() || !CanInventoryFitPlannedPurchase(schematics) ||
		!mResourceSinkSubsystem->PurchaseResourceSinkSchematics(playerInventory, schematics))
	{
		return false;
	}
	mShopInventory->AddStacks(GetItemsOf(schematics));
	return true;
}
