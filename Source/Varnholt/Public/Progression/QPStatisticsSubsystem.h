#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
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

/** Statistics for one class of buildings. */
USTRUCT()
struct FActorBuiltData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, int64> BuiltPerPlayer;
	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, int64> DismantledPerPlayer;
	/** Below 0 if more were dismantled than built, for example buildings that came with the map. */
	UPROPERTY(SaveGame)
	int64 Current = 0;
	/** Highest value that Current ever had. */
	UPROPERTY(SaveGame)
	int64 CurrentMax = 0;
	UPROPERTY(SaveGame)
	int64 Total = 0;
	UPROPERTY(SaveGame)
	int64 TotalDismantled = 0;
};

/**
 * Counts what players built, crafted, picked up, consumed and killed. Exists only on the server: Get() returns null on a client.
 *
 * The Stat_ functions may only be called on the game thread. The count of a class does not include its subclasses.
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

	// Reporting events. If the `player` argument is null, nothing is counted.

	void Stat_ActorBuilt(TSubclassOf<AActor> actorClass, AQPPlayerState* player, int32 count);
	void Stat_ActorDismantled(TSubclassOf<AActor> actorClass, AQPPlayerState* player, int32 count);
	UFUNCTION(BlueprintCallable)
	void Stat_ConsumableConsumed(TSubclassOf<UQPConsumableDescriptor> consumable, int32 numConsumed);
	void Stat_CreatureKilled(TSubclassOf<AQPCreature> creatureClass, int32 count);
	void Stat_ItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player, int32 count);
	void Stat_ItemsPickedUp(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player, int32 count);
	void Stat_ItemsPickedUp(const TArray<FInventoryStack>& items, AQPPlayerState* player);

	// Counts; 0 for anything that was never counted

	int32 Stat_GetNumActorsBuilt_Current(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_CurrentMax(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_Total(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_TotalDismantled(TSubclassOf<AActor> actorClass) const;
	int32 Stat_GetNumActorsBuilt_BuiltPerPlayer(TSubclassOf<AActor> actorClass, AQPPlayerState* player) const;
	int32 Stat_GetNumActorsBuilt_DismantledPerPlayer(TSubclassOf<AActor> actorClass, AQPPlayerState* player) const;
	int32 Stat_GetNumConsumableConsumed(TSubclassOf<UQPConsumableDescriptor> consumable) const;
	int32 Stat_GetNumCreatureKilled(TSubclassOf<AQPCreature> creatureClass) const;
	/** Total of all players. */
	int32 Stat_GetNumItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass) const;
	int32 Stat_GetNumItemsManuallyCrafted(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player) const;
	int32 Stat_GetNumItemsPickedUp(TSubclassOf<UQPItemDescriptor> itemClass, AQPPlayerState* player) const;

	/** Appends a line of text for each value in the statistics. */
	void GetStatisticsDebugData(TArray<FString>& out_debugData) const;

	/** Passes the total amount of this item that the player has picked up so far. */
	TMulticastDelegate<void(AQPPlayerState*, const FItemAmount&)> mOnItemPickedUp;
	/** Passes the amount that the player has just crafted. */
	TMulticastDelegate<void(AQPPlayerState*, const FItemAmount&)> mOnItemManuallyCrafted;
	/** Passes the total number of buildings of this class that the player has built. */
	TMulticastDelegate<void(AQPPlayerState*, TSubclassOf<AActor>, int64)> mOnActorBuilt;
	/** Passes the total number of buildings of this class that the player has dismantled. */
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
	/** Used only by older saves. Produced items are no longer counted. */
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPItemDescriptor>, uint64> mItemsProduced;
	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPPlayerState>, FMappedItemAmount> mItemsPickedUp;
};
