#include "WorldPartition/WorldPartition.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "MapLoader.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"
#include "WorldPartition/WorldPartitionSubsystem.h"

void UWorldPartitionRuntimeHash::ForEachStreamingCells(TFunctionRef<bool(const UWorldPartitionRuntimeCell*)> visit) const
{
	for (const UWorldPartitionRuntimeCell* cell : Cells)
	{
		if (cell && !visit(cell))
		{
			return;
		}
	}
}

void UWorldPartitionRuntimeHash::AddCell(UWorldPartitionRuntimeCell* cell)
{
	Cells.AddUnique(cell);
	OnCellsChanged();
}

TMap<int32, float>& UWorldPartitionRuntimeSpatialHash::GetOverriddenLoadingRanges()
{
	static TMap<int32, float>* const ranges = new TMap<int32, float>;
	return *ranges;
}

void UWorldPartition::SetCellState(UWorldPartitionRuntimeCell* cell, EWorldPartitionRuntimeCellState state)
{
	UWorld* const world = static_cast<UWorld*>(GetOuter());
	if (state != EWorldPartitionRuntimeCellState::Unloaded && !cell->Level)
	{
		UWorld* const source = MakeWorldFromMap(cell->LevelPackage);
		if (!source)
		{
			return;
		}
		cell->Level = source->PersistentLevel;
		cell->Level->RuntimeCell = cell;
	}
	if (cell->Level && state == EWorldPartitionRuntimeCellState::Activated)
	{
		cell->State = state;
		world->AddToWorld(cell->Level);
	}
	else if (cell->Level)
	{
		world->RemoveFromWorld(cell->Level);
		cell->State = state;
	}
	if (cell->Level && state == EWorldPartitionRuntimeCellState::Unloaded)
	{
		world->DiscardLevel(cell->Level);
		cell->Level = nullptr;
	}
}

bool UWorldPartition::IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
	const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const
{
	const auto isNear = [](const UWorldPartitionRuntimeCell& cell, const FWorldPartitionStreamingQuerySource& source)
	{
		const float* const overridden = UWorldPartitionRuntimeSpatialHash::GetOverriddenLoadingRanges().Find(cell.Grid);
		const double gridRange = overridden ? *overridden : cell.LoadingRange;
		const double range = source.Radius > 0.f ? source.Radius : gridRange;
		return cell.GetContentBounds().ComputeSquaredDistanceToPoint(source.Location) <= FMath::Square(range);
	};
	bool isCompleted = true;
	RuntimeHash->ForEachStreamingCells(
		[&](const UWorldPartitionRuntimeCell* cell)
		{
			const bool isMeant = !cell->GetIsHLOD() &&
								 (querySources.IsEmpty() ||
									 querySources.ContainsByPredicate([&](const auto& source) { return isNear(*cell, source); }));
			const EWorldPartitionRuntimeCellState state = cell->GetCurrentState();
			isCompleted = !isMeant || state == queryState || (!exactState && state > queryState);
			return isCompleted;
		});
	return isCompleted;
}

bool UWorldPartition::IsStreamingCompleted(const TArray<FWorldPartitionStreamingSource>* sources) const
{
	TArray<FWorldPartitionStreamingQuerySource> places;
	if (sources)
	{
		for (const FWorldPartitionStreamingSource& source : *sources)
		{
			places.Emplace_GetRef(source.Location).Radius = source.Radius;
		}
	}
	return IsStreamingCompleted(EWorldPartitionRuntimeCellState::Activated, places, false);
}

bool UWorldPartitionSubsystem::IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
	const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const
{
	const UWorldPartition* const partition = GetWorldRef().GetWorldPartition();
	return !partition || partition->IsStreamingCompleted(queryState, querySources, exactState);
}

bool UWorldPartitionSubsystem::IsAllStreamingCompleted()
{
	const UWorldPartition* const partition = GetWorldRef().GetWorldPartition();
	return !partition || partition->IsStreamingCompleted();
}
