#pragma once

#include "Engine/DataTable.h"
#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPResourceSinkSettings.generated.h"

class UQPItemDescriptor;
class UQPSchematic;

/** What an item is worth. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResourceSinkPointsData : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 Points = 0;
	/** Counts instead of the points, unless it is 0 or -1. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 OverriddenResourceSinkPoints = 0;
};

/** So many coupons in a row that cost the same. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResourceSinkRewardLevelsData : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int64 RequiredPoints = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 NumRepeats = 0;
};

/** What the resource sink pays, and what for. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPResourceSinkSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static const UQPResourceSinkSettings* Get() { return GetDefault<UQPResourceSinkSettings>(); }

	// Loaded when they are needed; null for none.

	UFUNCTION(BlueprintPure)
	static UDataTable* GetPointsDataTable() { return GetPointsDataTablePtr().LoadSynchronous(); }
	UFUNCTION(BlueprintPure)
	static UDataTable* GetRewardLevelsDataTable() { return GetRewardLevelsDataTablePtr().LoadSynchronous(); }
	UFUNCTION(BlueprintPure)
	static UDataTable* GetExplorationPointsDataTable() { return GetExplorationPointsDataTablePtr().LoadSynchronous(); }
	UFUNCTION(BlueprintPure)
	static UDataTable* GetExplorationRewardLevelsDataTable()
	{
		return GetExplorationRewardLevelsDataTablePtr().LoadSynchronous();
	}
	static TSoftObjectPtr<UDataTable> GetPointsDataTablePtr() { return Get()->mPointsDataTable; }
	static TSoftObjectPtr<UDataTable> GetRewardLevelsDataTablePtr() { return Get()->mRewardLevelsDataTable; }
	static TSoftObjectPtr<UDataTable> GetExplorationPointsDataTablePtr() { return Get()->mExplorationPointsDataTable; }
	static TSoftObjectPtr<UDataTable> GetExplorationRewardLevelsDataTablePtr()
	{
		return Get()->mExplorationRewardLevelsDataTable;
	}
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPItemDescriptor> GetCouponClass();

	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mPointsDataTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mRewardLevelsDataTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mExplorationPointsDataTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mExplorationRewardLevelsDataTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPItemDescriptor> mCouponClass;
	/** Minutes that the graph shows. */
	UPROPERTY(EditAnywhere, Config)
	int32 mNumGlobalHistoryPoints = 0;
	/** For whoever throws a coupon into the sink. */
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<UQPSchematic> mCyberCouponSchematic;
	/** For the first of each of these items. */
	UPROPERTY(EditAnywhere, Config)
	TMap<TSubclassOf<UQPItemDescriptor>, TSubclassOf<UQPSchematic>> mCustomRewards;
};
