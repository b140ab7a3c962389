#pragma once

#include "GameFramework/Info.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPRailroadTimeTable.generated.h"

class AQPTrainStationIdentifier;
class UQPItemDescriptor;

UENUM(BlueprintType)
enum class ETrainDockingDefinition : uint8
{
	TDD_LoadUnloadOnce,
	/** Until wagons are full, or empty. */
	TDD_FullyLoadUnload
};

/** What has to happen at a station before the train goes on. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FTrainDockingRuleSet
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	ETrainDockingDefinition DockingDefinition = ETrainDockingDefinition::TDD_LoadUnloadOnce;
	/** Seconds. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	float DockForDuration = 15;
	/** The time has to pass as well; otherwise it is enough. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool IsDurationAndRule = false;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool IgnoreFullLoadUnloadIfTransferBlockedByFilters = false;
	/** Only these; none means all. */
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
};

/** Where a train that drives itself goes, in turn, and for which stop it is heading. */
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
	/** The one that the train is heading for. */
	UFUNCTION(BlueprintPure)
	int32 GetCurrentStop() const { return mCurrentStop; }
	UFUNCTION(BlueprintPure)
	TArray<FTimeTableStop> GetStops() const { return mStops; }
	/** An empty one where there is none. */
	UFUNCTION(BlueprintPure)
	FTimeTableStop GetStop(int32 index) const { return mStops.IsValidIndex(index) ? mStops[index] : FTimeTableStop(); }
	/** Where the train is heading for; null without. */
	AQPTrainStationIdentifier* GetNextStation() const
	{
		return IsValidStop(mCurrentStop) ? mStops[mCurrentStop].Station : nullptr;
	}
	/** Its station still stands. */
	UFUNCTION(BlueprintPure)
	bool IsValidStop(int32 index) const;
	UFUNCTION(BlueprintPure)
	FTrainDockingRuleSet GetDockingRuleSetForStop(int32 index) const { return GetStop(index).DockingRuleSet; }

	// Changes. What cannot be done changes nothing.

	UFUNCTION(BlueprintCallable)
	bool AddStop(int32 index, const FTimeTableStop& stop);
	UFUNCTION(BlueprintCallable)
	void RemoveStop(int32 index);
	UFUNCTION(BlueprintCallable)
	bool SetStops(const TArray<FTimeTableStop>& stops);
	/** The nearest that there is. */
	UFUNCTION(BlueprintCallable)
	void SetCurrentStop(int32 stop);
	/** After the last comes the first. */
	UFUNCTION(BlueprintCallable)
	void IncrementCurrentStop();
	/** Drops those whose station is gone. */
	void PurgeInvalidStops();

private:
	int32 mMaxNumStops = 100;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TArray<FTimeTableStop> mStops;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	int32 mCurrentStop = 0;
};
