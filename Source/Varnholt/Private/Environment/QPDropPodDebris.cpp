#include "Engine/World.h"
#include "Environment/QPCrashSiteDebris.h"
#include "Environment/QPDropPod.h"
#include "Items/QPItemDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"

// Cargo around a drop pod, drawn randomly when the first player comes near

template <typename T>
static void Shuffle(TArray<T>& list)
{
	for (int32 index = list.Num() - 1; index > 0; --index)
	{
		list.Swap(index, FMath::RandRange(0, index));
	}
}

/** Chooses up to `count` different items of the group at random. */
static void DrawItems(const FQPDropPodDebrisGroup& group, int32 count, TArray<FInventoryStack>& out_items)
{
	TArray<FQPDropPodDebrisItemEntry> pool = group.ItemPool;
	Shuffle(pool);
	for (int32 index = 0; index < FMath::Min(count, pool.Num()); ++index)
	{
		const FQPDropPodDebrisItemEntry& entry = pool[index];
		const TSubclassOf<UQPItemDescriptor> item = entry.ItemClass.LoadSynchronous();
		const float share = FMath::FRandRange(entry.MinStackSize, entry.MaxStackSize);
		out_items.Add(FInventoryStack(FMath::FloorToInt(UQPItemDescriptor::GetStackSize(item) * share + 0.5f), item));
	}
}

void AQPDropPod::SpawnDebrisAroundDropPod()
{
	check(GetWorld()->IsGameWorld());
	const AQPCrashSiteDebris* const site = GetCrashSiteDebrisActor();
	if (!site)
	{
		return;
	}
	TArray<FInventoryStack> items;
	const TArray<FQPDropPodDebrisPackage>& tiers = UQPDropPodSettings::Get()->mDebrisPackageTiers;
	if (tiers.IsValidIndex(mDebrisTier))
	{
		for (const FQPDropPodDebrisGroup& group : tiers[mDebrisTier].ItemGroups)
		{
			const int32* const fixed = mDebrisRarityOverrides.Find(group.Rarity);
			DrawItems(group, fixed ? *fixed : FMath::RandRange(group.MinItems, group.MaxItems), items);
		}
	}
	Shuffle(items);
	const TArray<FSimulatedItemDropTransform>& places = site->GetItemDropLocations();
	for (int32 index = 0; index < FMath::Min(items.Num(), places.Num()); ++index)
	{
		const FTransform place = places[index].ItemDropTransform * site->GetActorTransform();
		const FString name = FString::Printf(TEXT("%s_ItemPickup_%d"), *site->GetName(), index);
		AQPItemPickup_Spawnable* const pickup = AQPItemPickup_Spawnable::CreateItemDrop(
			GetWorld(), items[index], place.GetLocation(), place.Rotator(), nullptr, GetLevel(), FName(*name));
		if (pickup)
		{
			pickup->SetOwner(this);
			mSpawnedPickups.Add(pickup);
		}
	}
	mSpawnedDebris = true;
}
