#include "WorldPartition/WorldPartition.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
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

static double GetLoadingRange(const UWorldPartitionRuntimeCell& cell, float radius)
{
	const float* const overridden = UWorldPartitionRuntimeSpatialHash::GetOverriddenLoadingRanges().Find(cell.Grid);
	return radius > 0.f ? radius : overridden ? *overridden : cell.LoadingRange;
}

TArray<FWorldPartitionStreamingSource> UWorldPartition::GetStreamingSources() const
{
	const UWorld* const world = static_cast<UWorld*>(GetOuter());
	TArray<FWorldPartitionStreamingSource> sources;
	for (FConstPlayerControllerIterator player = world->GetPlayerControllerIterator(); player; ++player)
	{
		if (const APlayerController* const controller = player->Get())
		{
			controller->GetStreamingSources(sources);
		}
	}
	for (const IWorldPartitionStreamingSourceProvider* provider :
		world->GetSubsystem<UWorldPartitionSubsystem>()->GetStreamingSourceProviders())
	{
		provider->GetStreamingSources(sources);
	}
	return sources;
}

bool UWorldPartition::IsUpToDate(const TArray<FWorldPartitionStreamingSource>& sources) const
{
	const double now = static_cast<UWorld*>(GetOuter())->GetRealTimeSeconds();
	bool isUpToDate = sources.Num() == SourceLocations.Num() && now < LookTime + 1;
	for (int32 index = 0; isUpToDate && index < sources.Num(); ++index)
	{
		isUpToDate = FVector::DistSquared(sources[index].Location, SourceLocations[index]) < FMath::Square(FreeWay);
	}
	return isUpToDate;
}

EWorldPartitionRuntimeCellState UWorldPartition::GetWantedState(
	const UWorldPartitionRuntimeCell& cell, const TArray<FWorldPartitionStreamingSource>& sources, double& freeWay)
{
	using EState = EWorldPartitionRuntimeCellState;
	// Cells are unloaded at a greater distance than they are loaded. Otherwise small movements would load and unload them repeatedly.
	constexpr double UnloadFactor = 1.1;
	const EState current =
		cell.GetIsHLOD() == (cell.GetCurrentState() == EState::Activated) ? EState::Unloaded : EState::Activated;
	EState wanted = cell.IsAlwaysLoaded() ? EState::Activated : EState::Unloaded;
	for (const FWorldPartitionStreamingSource& source : sources)
	{
		const EState target = source.TargetState == EStreamingSourceTargetState::Activated ? EState::Activated : EState::Loaded;
		const double range = GetLoadingRange(cell, source.Radius) * (current >= target ? UnloadFactor : 1);
		const double distance = FMath::Sqrt(cell.GetContentBounds().ComputeSquaredDistanceToPoint(source.Location));
		wanted = distance <= range ? FMath::Max(wanted, target) : wanted;
		freeWay = FMath::Min(freeWay, FMath::Abs(distance - range));
	}
	if (cell.GetIsHLOD())
	{
		return wanted == EState::Activated ? EState::Unloaded : EState::Activated;
	}
	return wanted;
}

void UWorldPartition::UpdateStreaming()
{
	const TArray<FWorldPartitionStreamingSource> sources = GetStreamingSources();
	if (sources.IsEmpty() || !RuntimeHash || IsUpToDate(sources))
	{
		return;
	}
	SourceLocations.Reset();
	for (const FWorldPartitionStreamingSource& source : sources)
	{
		SourceLocations.Add(source.Location);
	}
	LookTime = static_cast<UWorld*>(GetOuter())->GetRealTimeSeconds();
	FreeWay = DBL_MAX;

	// Changes the cells after the loop, because loading a cell may run any code, even code that adds cells.
	TArray<TPair<UWorldPartitionRuntimeCell*, EWorldPartitionRuntimeCellState>> changes;
	RuntimeHash->ForEachStreamingCells(
		[&](const UWorldPartitionRuntimeCell* cell)
		{
			const EWorldPartitionRuntimeCellState wanted = GetWantedState(*cell, sources, FreeWay);
			if (wanted != cell->GetCurrentState())
			{
				changes.Emplace(const_cast<UWorldPartitionRuntimeCell*>(cell), wanted);
			}
			return true;
		});
	for (const auto& change : changes)
	{
		SetCellState(change.Key, change.Value);
	}
}

bool UWorldPartition::IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
	const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const
{
	const auto isNear = [](const UWorldPartitionRuntimeCell& cell, const FWorldPartitionStreamingQuerySource& source)
	{
		return cell.GetContentBounds().ComputeSquaredDistanceToPoint(source.Location) <=
			   FMath::Square(GetLoadingRange(cell, source.Radius));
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
