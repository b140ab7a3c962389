#pragma once

#include "CoreMinimal.h"
#include "UObject/StructTraits.h"
#include "QPPowerCircuitStats.generated.h"

class UPackageMap;

/** Values of a power circuit at one moment. */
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

/** Current values of a power circuit, and a graph of the last minute with one point per second. Clients only receive the graph. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPowerCircuitStats
{
	GENERATED_BODY()
public:
	/** Maximum number of points, so that FirstIndex fits into an int8. */
	static constexpr int32 NUM_GRAPH_POINTS_LIMIT = 127;

	FPowerCircuitStats();

	/** Adds a point and returns it, so that the caller can set its values. The oldest point is dropped. */
	FPowerGraphPoint& AdvanceToNextGraphPoint();
	void MakeGraphPoint(FPowerGraphPoint& out_point) const;
	FPowerGraphPoint& MakeAndAddGraphPoint();
	/** Index 0 is the oldest point. If the index is invalid, returns false and a point of zeros. */
	bool GetGraphPointAtIndex(int32 index, FPowerGraphPoint& out_point) const;
	void GetLastGraphPoint(FPowerGraphPoint& out_point) const;
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& out_success);

	/** Time between two points, in seconds. */
	UPROPERTY(BlueprintReadOnly)
	float StatIntervalTime = 1;
	/** Time covered by the whole graph, in seconds. */
	UPROPERTY(BlueprintReadOnly)
	float StatHistoryTime = 60;

	double LastGraphPointTime = 0;
	double FuseTriggeredTime = 0;
	float PowerProductionCapacity = 0;
	float PowerProduced = 0;
	float PowerConsumed = 0;
	float MaximumPowerConsumption = 0;
	float BatteryPowerInput = 0;
	float BoostProduced = 0;
	/** True after a fuse has blown. PinnedGraphPoint, with the values at that moment, then becomes the next graph point. */
	bool HasPinnedGraphPoint = false;
	FPowerGraphPoint PinnedGraphPoint;

	/** Ring buffer of points. */
	TArray<FPowerGraphPoint> Items;
	/** Index of the newest point. The next index is the oldest point. */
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
