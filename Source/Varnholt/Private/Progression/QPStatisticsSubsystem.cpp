#include "Progression/QPStatisticsSubsystem.h"

#include "Creatures/QPCreature.h"
#include "Framework/QPGameState.h"
#include "Items/QPConsumableDescriptor.h"
#include "Player/QPPlayerState.h"

AQPStatisticsSubsystem* AQPStatisticsSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetStatisticsSubsystem() : nullptr;
}

AQPStatisticsSubsystem* AQPStatisticsSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetStatisticsSubsystem() : nullptr;
}

// Reporting events

void AQPStatisticsSubsystem::Stat_ActorBuilt(TSubclassOf<AActor> actorClass, AQPPlayerState* player, int32 count)
{
	if (player)
	{
		FActorBuiltData& built = mActorsBuiltCount.FindOrAdd(actorClass);
		built.Current += count;
		built.Total += count;
		built.CurrentMax = FMath::Max(built.CurrentMax, built.Current);
		const int64 byPlayer = built.BuiltPerPlayer.FindOrAdd(player) += count;
		mOnActorBuilt.Broadcast(player, actorClass, byPlayer);
	}
}

void AQPStatisticsSubsystem::Stat_ActorDismantled(TSubclassOf<AActor> actorClass, AQPPlayerState* player, int32 count)
{
	if (player)
	{
		FActorBuiltData& built = mActorsBuiltCount.FindOrAdd(actorClass);
		built.TotalDismantled += count;
		built.Current -= FMath::Max(0, count);
		const int64 byPlayer = built.DismantledPerPlayer.FindOrAdd(player) += count;
		mOnActorDismantled.Broadcast(player, actorClass, byPlayer);
	}
}

void AQPStatisticsSubsystem::Stat_ConsumableConsumed(TSubclassOf<UQPConsumableDescriptor> consumable, int32 numConsumed)
{
	mConsumablesConsumedCount.FindOrAdd(consumable) += numConsumed;
}

void AQPStatisticsSubsystem::Stat_CreatureKilled(TSubclassOf<AQPCreature> creatureClass, int32 count)
{
	mCreaturesKilledCount.FindOrAdd(creatureClass) += count;
}

void AQPStatisticsSubsystem::Stat_ItemsManuallyCrafted(
	TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player, int32 count)
{
	if (player)
	{
		mItemsManuallyCraftedCount.FindOrAdd(player).ItemAmounts.FindOrAdd(itemClass) += count;
		mOnItemManuallyCrafted.Broadcast(player, FItemAmount(itemClass, count));
	}
}

void AQPStatisticsSubsystem::Stat_ItemsPickedUp(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player, int32 count)
{
	if (player)
	{
		const int32 sum = mItemsPickedUp.FindOrAdd(player).ItemAmounts.FindOrAdd(itemClass) += count;
		mOnItemPickedUp.Broadcast(player, FItemAmount(itemClass, sum));
	}
}

void AQPStatisticsSubsystem::Stat_ItemsPickedUp(const TArray<FInventoryStack>& items, AQPPlayerState* player)
{
	for (const FInventoryStack& stack : items)
	{
		Stat_ItemsPickedUp(stack.Item.GetItemClass(), player, stack.NumItems);
	}
}

// Reading the counts

template <typename MapType, typename KeyType>
static auto FindCount(const MapType& counts, const KeyType& key)
{
	const auto* const count = counts.Find(key);
	return count ? *count : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumActorsBuilt_Current(TSubclassOf<AActor> actorClass) const
{
	const FActorBuiltData* const built = mActorsBuiltCount.Find(actorClass);
	return built ? int32(built->Current) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumActorsBuilt_CurrentMax(TSubclassOf<AActor> actorClass) const
{
	const FActorBuiltData* const built = mActorsBuiltCount.Find(actorClass);
	return built ? int32(built->CurrentMax) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumActorsBuilt_Total(TSubclassOf<AActor> actorClass) const
{
	const FActorBuiltData* const built = mActorsBuiltCount.Find(actorClass);
	return built ? int32(built->Total) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumActorsBuilt_TotalDismantled(TSubclassOf<AActor> actorClass) const
{
	const FActorBuiltData* const built = mActorsBuiltCount.Find(actorClass);
	return built ? int32(built->TotalDismantled) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumActorsBuilt_BuiltPerPlayer(TSubclassOf<AActor> actorClass, AQPPlayerState* player) const
{
	const FActorBuiltData* const built = mActorsBuiltCount.Find(actorClass);
	return built ? int32(FindCount(built->BuiltPerPlayer, player)) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumActorsBuilt_DismantledPerPlayer(
	TSubclassOf<AActor> actorClass, AQPPlayerState* player) const
{
	const FActorBuiltData* const built = mActorsBuiltCount.Find(actorClass);
	return built ? int32(FindCount(built->DismantledPerPlayer, player)) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumConsumableConsumed(TSubclassOf<UQPConsumableDescriptor> consumable) const
{
	return FindCount(mConsumablesConsumedCount, consumable);
}

int32 AQPStatisticsSubsystem::Stat_GetNumCreatureKilled(TSubclassOf<AQPCreature> creatureClass) const
{
	return FindCount(mCreaturesKilledCount, creatureClass);
}

int32 AQPStatisticsSubsystem::Stat_GetNumItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	int32 sum = 0;
	for (const auto& [player, items] : mItemsManuallyCraftedCount)
	{
		sum += FindCount(items.ItemAmounts, itemClass);
	}
	return sum;
}

int32 AQPStatisticsSubsystem::Stat_GetNumItemsManuallyCrafted(
	TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player) const
{
	const FMappedItemAmount* const items = mItemsManuallyCraftedCount.Find(player);
	return items ? FindCount(items->ItemAmounts, itemClass) : 0;
}

int32 AQPStatisticsSubsystem::Stat_GetNumItemsPickedUp(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player) const
{
	const FMappedItemAmount* const items = mItemsPickedUp.Find(player);
	return items ? FindCount(items->ItemAmounts, itemClass) : 0;
}

void AQPStatisticsSubsystem::GetStatisticsDebugData(TArray<FString>& out_debugData) const
{
	const auto nameOf = [](const UClass* type) { return type ? type->GetName() : FString(TEXT("Invalid class")); };
	const auto playerNameOf = [](const AQPPlayerState* player)
	{ return player ? player->GetPlayerName() : FString(TEXT("Invalid player state")); };

	for (const auto& [consumable, count] : mConsumablesConsumedCount)
	{
		out_debugData.Add(FString::Printf(TEXT("Consumable consumed(%s): %d"), *nameOf(consumable), count));
	}
	for (const auto& [creature, count] : mCreaturesKilledCount)
	{
		out_debugData.Add(FString::Printf(TEXT("Creauture killed(%s): %d"), *nameOf(creature), count));
	}
	for (const auto& [building, built] : mActorsBuiltCount)
	{
		out_debugData.Add(FString::Printf(TEXT("Buildings built(%s): %lld %lld %lld %lld"), *nameOf(building), built.Current,
			built.CurrentMax, built.Total, built.TotalDismantled));
		for (const auto& [player, count] : built.BuiltPerPlayer)
		{
			out_debugData.Add(FString::Printf(TEXT("\tPlayer Built%s: %lld"), *playerNameOf(player), count));
		}
		for (const auto& [player, count] : built.DismantledPerPlayer)
		{
			out_debugData.Add(FString::Printf(TEXT("\tPlayer Dismantled%s: %lld"), *playerNameOf(player), count));
		}
	}
}
