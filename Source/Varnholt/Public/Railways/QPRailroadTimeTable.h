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
	bool ShouldSave_Implementation() const override { return true; }

	UFUNCTION(BlueprintPure)
	int32 GetNumStops() const { return mStops.Num(); }
	UFUNCTION(BlueprintPure)
	int32 GetMaxNumStops() const { return mMaxNumStops; }
	/** The one that the train is heading for. */
	UFUNCTION(BlueprintPure)
	int32 GetCurrentStop() const { return mCurrentStop; }
	UFUNCTION(BlueprintPure)
	TArray<FTimeTableStop> GetStops() const { return mStops; }
	/** Those whose station is gone. */
	void PurgeInvalidStops();

private:
	int32 mMaxNumStops = 100;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TArray<FTimeTableStop> mStops;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	int32 mCurrentStop = 0;
};
