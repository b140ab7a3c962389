#include "Environment/Foliage/QPFoliageLibrary.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "VarnholtLog.h"

TArray<FInventoryStack> UQPFoliageLibrary::GetValidInventoryStacks(const UQPFoliageResourceUserData* data, uint32 seed)
{
	TArray<FInventoryStack> stacks;
	for (const FItemDropWithChance& item : data->mPickupItems)
	{
		if (item.Drop.ItemClass && item.ShouldDrop(seed))
		{
			stacks.Emplace(item.Drop.GetRandomItemAmount(seed), item.Drop.ItemClass);
		}
	}
	return stacks;
}

bool UQPFoliageLibrary::CheckInventorySpaceAndGetStacks(AQPCharacterPlayer* character,
	const UHierarchicalInstancedStaticMeshComponent* meshComponent, TArrayView<const uint32> seeds,
	TArray<FInventoryStack>& outStacks)
{
	check(meshComponent);
	const UStaticMesh* const staticMesh = meshComponent->GetStaticMesh();
	check(staticMesh);
	const UQPFoliageResourceUserData* const data = UQPFoliageResourceUserData::Find(staticMesh);
	if (!data)
	{
		return true;
	}
	outStacks.Reset();
	for (const uint32 seed : seeds)
	{
		for (const FInventoryStack& stack : GetValidInventoryStacks(data, seed))
		{
			UQPInventoryLibrary::MergeInventoryItem(outStacks, stack);
		}
	}
	UQPInventoryComponent* const inventory = character->GetInventory();
	return outStacks.IsEmpty() || !inventory || inventory->HasEnoughSpaceForStacks(outStacks);
}

bool UQPFoliageLibrary::HasPlayerInventorySpaceFor(
	AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed)
{
	TArray<FInventoryStack> stacks;
	return CheckInventorySpaceAndGetStacks(character, meshComponent, MakeArrayView(&seed, 1), stacks);
}

bool UQPFoliageLibrary::TryAddToPlayerInventory(
	AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed)
{
	check(character);
	UQPInventoryComponent* const inventory = character->GetInventory();
	TArray<FInventoryStack> stacks;
	if (!inventory)
	{
		return false;
	}
	if (!CheckInventorySpaceAndGetStacks(character, meshComponent, MakeArrayView(&seed, 1), stacks))
	{
		UE_LOG(LogGame, Warning, TEXT(" Inventory is full "));
		return false;
	}
	inventory->AddStacks(stacks);
	if (AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(character->GetWorld()))
	{
		statistics->Stat_ItemsPickedUp(stacks, character->GetControllingPlayerState());
	}
	return true;
}
