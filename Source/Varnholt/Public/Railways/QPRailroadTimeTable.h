#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Misc/Guid.h"
#include "Templates/SubclassOf.h"
#include "QPRailroadTimeTable.generated.h"

class AQPTrainStationIdentifier;
class UQPItemDescriptor;

UENUM(BlueprintType)
enum class ETrainDockingDefinition : uint8
{
	TDD_LoadUnloadOnce,
	/** The train waits until its wagons are completely loaded or unloaded. */
	TDD_FullyLoadUnload
};

/** Conditions that have to be met at a station before the train leaves. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FTrainDockingRuleSet
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	ETrainDockingDefinition DockingDefinition = ETrainDockingDefinition::TDD_LoadUnloadOnce;
	/** Seconds. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	float DockForDuration = 15;
	/** True if both the duration and the docking definition have to be met. If false, one of the two is enough. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool IsDurationAndRule = false;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool IgnoreFullLoadUnloadIfTransferBlockedByFilters = false;
	/** Items that can be transferred. Empty means all. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	TArray<TSubclassOf<UQPItemDescriptor>> LoadFilterDescriptors;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	TArray<TSubclassOf<UQPItemDescriptor>> UnloadFilterDescriptors;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FTimeTableStop
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	TObjectPtr<AQPTrainStationIdentifier> Station;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FTrainDockingRuleSet DockingRuleSet;
	/** Random ID of the stop, so that players can change the timetable at the same time. The timetable replaces invalid and repeated IDs. */
	UPROPERTY()
	FGuid Id;
};

/** The stops of a self-driving train in order, and the stop that it is heading to. */
UCLASS()
class VARNHOLT_API AQPRailroadTimeTable : public AInfo, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	AQPRailroadTimeTable();
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return false; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	int32 GetNumStops() const { return mStops.Num(); }
	UFUNCTION(BlueprintPure)
	int32 GetMaxNumStops() const { return mMaxNumStops; }
	/** Index of the stop that the train is heading to. */
	UFUNCTION(BlueprintPure)
	int32 GetCurrentStop() const { return mCurrentStop; }
	UFUNCTION(BlueprintPure)
	TArray<FTimeTableStop> GetStops() const { return mStops; }
	/** Returns an empty stop if the index is invalid. */
	UFUNCTION(BlueprintPure)
	FTimeTableStop GetStop(int32 index) const { return mStops.IsValidIndex(index) ? mStops[index] : FTimeTableStop(); }
	/** Station that the train is heading to, or null. */
	AQPTrainStationIdentifier* GetNextStation() const
	{
		return IsValidStop(mCurrentStop) ? mStops[mCurrentStop].Station : nullptr;
	}
	/** Returns true if the station of the stop still exists. */
	UFUNCTION(BlueprintPure)
	bool IsValidStop(int32 index) const;
	UFUNCTION(BlueprintPure)
	FTrainDockingRuleSet GetDockingRuleSetForStop(int32 index) const { return GetStop(index).DockingRuleSet; }

	// Changes. Invalid requests change nothing.

	UFUNCTION(BlueprintCallable)
	bool AddStop(int32 index, const FTimeTableStop& stop);
	UFUNCTION(BlueprintCallable)
	void RemoveStop(int32 index);
	UFUNCTION(BlueprintCallable)
	bool SetStops(const TArray<FTimeTableStop>& stops);
	/** Clamps the index to the existing stops. */
	UFUNCTION(BlueprintCallable)
	void SetCurrentStop(int32 stop);
	/** Selects the next stop. After the last stop, selects the first one. */
	UFUNCTION(BlueprintCallable)
	void IncrementCurrentStop();
	/** Removes the stops whose station no longer exists. */
	void PurgeInvalidStops();

private:
	void EnsureUniqueIds();

	int32 mMaxNumStops = 100;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TArray<FTimeTableStop> mStops;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	int32 mCurrentStop = 0;
};
