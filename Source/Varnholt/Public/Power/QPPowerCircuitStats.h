#pragma once

#include "CoreMinimal.h"
#include "UObject/StructTraits.h"
#include "QPPowerCircuitStats.generated.h"

class UPackageMap;

/** How a circuit stood at one moment. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPowerGraphPoint
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	float Consumed = 0;
	UPROPERTY(BlueprintReadOnly)
	float Produced = 0;
	UPROPERTY(BlueprintReadOnly)
	float ProductionCapacity = 0;
	UPROPERTY(BlueprintReadOnly)
	float MaximumConsumption = 0;
	UPROPERTY(BlueprintReadOnly)
	float BatteryPowerInput = 0;
	UPROPERTY(BlueprintReadOnly)
	float BoostProduced = 0;
};

/** The present values of a power circuit, and a point for each second of the last minute. Clients get the points alone. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPowerCircuitStats
{
	GENERATED_BODY()
public:
	/** The index of the newest point is sent as one byte. */
	static constexpr int32 NUM_GRAPH_POINTS_LIMIT = 127;

	FPowerCircuitStats();

	/** Makes room for a new point, in place of the oldest. */
	FPowerGraphPoint& AdvanceToNextGraphPoint();
	void MakeGraphPoint(FPowerGraphPoint& out_point) const;
	FPowerGraphPoint& MakeAndAddGraphPoint();
	/** 0 is the oldest. Otherwise false, and a point of zeros. */
	bool GetGraphPointAtIndex(int32 index, FPowerGraphPoint& out_point) const;
	void GetLastGraphPoint(FPowerGraphPoint& out_point) const;
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& out_success);

	/** Seconds from one point to the next, and of all of them. */
	UPROPERTY(BlueprintReadOnly)
	float StatIntervalTime = 1;
	UPROPERTY(BlueprintReadOnly)
	float StatHistoryTime = 60;

	float LastGraphPointTime = 0;
	float FuseTriggeredTime = 0;
	float PowerProductionCapacity = 0;
	float PowerProduced = 0;
	float PowerConsumed = 0;
	float MaximumPowerConsumption = 0;
	float BatteryPowerInput = 0;
	float BoostProduced = 0;
	/** The next point of the graph, instead of the values of its moment. */
	bool HasPinnedGraphPoint = false;
	FPowerGraphPoint PinnedGraphPoint;

	/** A ring. */
	TArray<FPowerGraphPoint> Items;
	/** The newest. */
	int8 FirstIndex = 0;
	int32 NumGraphPointsMax;
};

template <>
struct TStructOpsTypeTraits<FPowerCircuitStats> : TStructOpsTypeTraitsBase2<FPowerCircuitStats>
{
	enum
	{
		WithNetSerializer = true
	};
};
