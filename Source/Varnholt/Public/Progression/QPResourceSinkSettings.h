#pragma once

#include "Engine/DataTable.h"
#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPResourceSinkSettings.generated.h"

class UQPItemDescriptor;
class UQPSchematic;

/** Points that players get for one item class. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResourceSinkPointsData : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 Points = 0;
	/** Number of points that is used instead of Points. If it is 0 or -1, Points is used. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 OverriddenResourceSinkPoints = 0;
};

/** One row of the table of coupon prices: the next NumRepeats coupons all cost the same number of points. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResourceSinkRewardLevelsData : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int64 RequiredPoints = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 NumRepeats = 0;
};

/** Settings of the resource sink: how many points an item earns, and how many points a coupon costs. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPResourceSinkSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static const UQPResourceSinkSettings* Get() { return GetDefault<UQPResourceSinkSettings>(); }

	// These functions load the tables when they are needed. They return null for tables that are not configured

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
	/** Number of entries in the point history. One entry is added per minute. */
	UPROPERTY(EditAnywhere, Config)
	int32 mNumGlobalHistoryPoints = 0;
	/** Schematic that the players get when a sink destroys a coupon for the first time. */
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<UQPSchematic> mCyberCouponSchematic;
	/** Schematics that players get when a sink destroys the first item of a class. */
	UPROPERTY(EditAnywhere, Config)
	TMap<TSubclassOf<UQPItemDescriptor>, TSubclassOf<UQPSchematic>> mCustomRewards;
};
