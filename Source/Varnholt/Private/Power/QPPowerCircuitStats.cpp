#include "Power/QPPowerCircuitStats.h"

#include "Engine/World.h"
#include "Power/QPPowerCircuit.h"
#include "Serialization/Archive.h"

FPowerCircuitStats::FPowerCircuitStats() : NumGraphPointsMax(FMath::CeilToInt(StatHistoryTime / StatIntervalTime))
{
	check(NumGraphPointsMax <= NUM_GRAPH_POINTS_LIMIT);
	Items.SetNum(NumGraphPointsMax);
}

FPowerGraphPoint& FPowerCircuitStats::AdvanceToNextGraphPoint()
{
	checkf(FirstIndex >= 0 && FirstIndex < NumGraphPointsMax, TEXT("Bad first index %i"), FirstIndex);
	FirstIndex = int8((FirstIndex + 1) % NumGraphPointsMax);
	return Items[FirstIndex];
}

void FPowerCircuitStats::MakeGraphPoint(FPowerGraphPoint& out_point) const
{
	out_point.Consumed = PowerConsumed;
	out_point.Produced = PowerProduced;
	out_point.ProductionCapacity = PowerProductionCapacity;
	out_point.MaximumConsumption = MaximumPowerConsumption;
	out_point.BatteryPowerInput = BatteryPowerInput;
	out_point.BoostProduced = BoostProduced;
}

FPowerGraphPoint& FPowerCircuitStats::MakeAndAddGraphPoint()
{
	FPowerGraphPoint& point = AdvanceToNextGraphPoint();
	MakeGraphPoint(point);
	return point;
}

bool FPowerCircuitStats::GetGraphPointAtIndex(int32 index, FPowerGraphPoint& out_point) const
{
	const bool isValid = Items.IsValidIndex(index);
	out_point = isValid ? Items[(FirstIndex + 1 + index) % Items.Num()] : FPowerGraphPoint();
	return isValid;
}

void FPowerCircuitStats::GetLastGraphPoint(FPowerGraphPoint& out_point) const
{
	GetGraphPointAtIndex(NumGraphPointsMax - 1, out_point);
}

bool FPowerCircuitStats::NetSerialize(FArchive& archive, UPackageMap*, bool& out_success)
{
	uint8 first = uint8(FirstIndex);
	uint8 count = uint8(FMath::Min(Items.Num(), NUM_GRAPH_POINTS_LIMIT));
	archive << first << count;
	if (archive.IsLoading())
	{
		// Rejects values that would lead to reads beyond the ring buffer. Server and clients use the same size.
		if (archive.IsError() || count != NumGraphPointsMax || first >= count)
		{
			archive.SetError();
			return out_success = false;
		}
		FirstIndex = int8(first);
	}
	for (int32 index = 0; index < count && !archive.IsError(); ++index)
	{
		FPowerGraphPoint& point = Items[index];
		archive << point.Consumed << point.Produced << point.ProductionCapacity << point.MaximumConsumption
				<< point.BatteryPowerInput << point.BoostProduced;
	}
	return out_success = true;
}

// Recording points for the graph

void UQPPowerCircuit::UpdateStatsGeneral()
{
	mPowerStats.PowerProductionCapacity = mPowerProductionCapacity;
	mPowerStats.PowerProduced = mPowerProduced;
	mPowerStats.PowerConsumed = mPowerConsumed;
	mPowerStats.MaximumPowerConsumption = mMaximumPowerConsumption;
	mPowerStats.BatteryPowerInput = mBatterySumPowerInput;
	mPowerStats.BoostProduced = mBoostProduced;
}

void UQPPowerCircuit::UpdateStatsGraph()
{
	const double now = GetWorld()->GetTimeSeconds();
	if (now < mPowerStats.LastGraphPointTime + mPowerStats.StatIntervalTime)
	{
		return;
	}
	mPowerStats.LastGraphPointTime = now;
	// The graph stops some seconds after a fuse has blown, so that players can see what happened before.
	constexpr float TimeAfterFuse = 5;
	if (Exchange(mPowerStats.HasPinnedGraphPoint, false))
	{
		mPowerStats.AdvanceToNextGraphPoint() = mPowerStats.PinnedGraphPoint;
	}
	else if (mIsFuseTriggered && now >= mPowerStats.FuseTriggeredTime + TimeAfterFuse)
	{
		return;
	}
	else
	{
		mPowerStats.MakeAndAddGraphPoint();
	}
	// Replicates the statistics only when the graph has a new point, because clients receive nothing else.
	mPropertyReplicator.MarkPropertyDirty(TEXT("mPowerStats"));
}

void UQPPowerCircuit::PinStatsGraphPoint()
{
	mPowerStats.HasPinnedGraphPoint = true;
	mPowerStats.MakeGraphPoint(mPowerStats.PinnedGraphPoint);
}

void UQPPowerCircuit::StatFuseTriggered()
{
	mPowerStats.FuseTriggeredTime = GetWorld()->GetTimeSeconds();
}

// Values for the user interface

template <typename FunctionType>
static void GetPoints(const FPowerCircuitStats& stats, TArray<float>& out_points, FunctionType&& getValue)
{
	out_points.SetNum(stats.Items.Num());
	FPowerGraphPoint point;
	for (int32 index = 0; index < out_points.Num(); ++index)
	{
		stats.GetGraphPointAtIndex(index, point);
		out_points[index] = getValue(point);
	}
}

void UQPPowerCircuit::GetConsumedPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return point.Consumed; });
}

void UQPPowerCircuit::GetProducedPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return point.Produced; });
}

void UQPPowerCircuit::GetProductionCapacityPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return point.ProductionCapacity; });
}

void UQPPowerCircuit::GetMaximumConsumptionPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return point.MaximumConsumption; });
}

void UQPPowerCircuit::GetBoostProducedPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return point.BoostProduced; });
}

void UQPPowerCircuit::GetBatteryPowerInputPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return FMath::Max(point.BatteryPowerInput, 0.f); });
}

void UQPPowerCircuit::GetBatteryPowerOutputPoints(const FPowerCircuitStats& stats, TArray<float>& out_points)
{
	GetPoints(stats, out_points, [](const FPowerGraphPoint& point) { return FMath::Max(-point.BatteryPowerInput, 0.f); });
}
