#pragma once

#include "Framework/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "Saving/QPSaveInterface.h"
#include "QPStatisticsSubsystem.generated.h"

class AQPCreature;
class AQPPlayerState;
class UQPConsumableDescriptor;

USTRUCT()
struct FMappedItemAmount
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPItemDescriptor>, int32> ItemAmounts;
};

/** What became of one class of buildings. */
USTRUCT()
struct FActorBuiltData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, int64> BuiltPerPlayer;
	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, int64> DismantledPerPlayer;
	/** Below 0 when more were taken down than built, as those that came with the map. */
	UPROPERTY(SaveGame)
	int64 Current = 0;
	/** The most that stood at one time. */
	UPROPERTY(SaveGame)
	int64 CurrentMax = 0;
	UPROPERTY(SaveGame)
	int64 Total = 0;
	UPROPERTY(SaveGame)
	int64 TotalDismantled = 0;
};

/**
 * Counts what the players built, made, found, ate and killed. Server only: a client finds no statistics.
 *
 * Whoever makes something happen reports it here, on the game thread. Classes count for themselves, not for those they derive from.
 */
UCLASS()
class VARNHOLT_API AQPStatisticsSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPStatisticsSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPStatisticsSubsystem* Get(const UObject* worldContext);

	bool ShouldSave_Implementation() const override { return true; }

	// What happened. Without a player, what players do is not counted.

	void Stat_ActorBuilt(TSubclassOf<AActor> actorClass, AQPPlayerState* player, int32 count);
	void Stat_ActorDismantled(TSubclassOf<AActor> actorClass, AQPPlayerState* player, int32 count);
	UFUNCTION(BlueprintCallable)
	void Stat_ConsumableConsumed(TSubclassOf<UQPConsumableDescriptor> consumable, int32 numConsumed);
	void Stat_CreatureKilled(TSubclassOf<AQPCreature> creatureClass, int32 count);
	void Stat_ItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player, int32 count);
	void Stat_ItemsPickedUp(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player, int32 count);
	void Stat_ItemsPickedUp(const TArray<FInventoryStack>& items, AQPPlayerState* player);

	// 0 for what was never counted.

	int32 Stat_GetNumActorsBuilt_Current(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_CurrentMax(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_Total(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_TotalDismantled(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_BuiltPerPlayer(TSubclassOf<AActor> actorClass, AQPPlayerState* player) const;
	int32 Stat_GetNumActorsBuilt_DismantledPerPlayer(TSubclassOf<AActor> actorClass, AQPPlayerState* player) const;
	int32 Stat_GetNumConsumableConsumed(TSubclassOf<UQPConsumableDescriptor> consumable) const;
	int32 Stat_GetNumCreatureKilled(TSubclassOf<AQPCreature> creatureClass) const;
	/** By all players together. */
	int32 Stat_GetNumItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass) const;
	int32 Stat_GetNumItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player) const;
	int32 Stat_GetNumItemsPickedUp(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player) const;

	/** Appends a line for each. */
	void GetStatisticsDebugData(TArray<FString>& out_debugData) const;

	/** With all that the player ever picked up of the item. */
	TMulticastDelegate<void(AQPPlayerState*, const FItemAmount&)> mOnItemPickedUp;
	/** With what the player has just made. */
	TMulticastDelegate<void(AQPPlayerState*, const FItemAmount&)> mOnItemManuallyCrafted;
	/** With all that the player ever built of the class. */
	TMulticastDelegate<void(AQPPlayerState*, TSubclassOf<AActor>, int64)> mOnActorBuilt;
	/** With all that the player ever took down of the class. */
	TMulticastDelegate<void(AQPPlayerState*, TSubclassOf<AActor>, int64)> mOnActorDismantled;

private:
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPConsumableDescriptor>, int32> mConsumablesConsumedCount;
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<AQPCreature>, int32> mCreaturesKilledCount;
	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, FMappedItemAmount> mItemsManuallyCraftedCount;
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<AActor>, FActorBuiltData> mActorsBuiltCount;
	/** Kept from older saves; nobody counts it. */
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPItemDescriptor>, uint64> mItemsProduced;
	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, FMappedItemAmount> mItemsPickedUp;
};
