#include "Engine/World.h"
#include "Environment/QPWorldGridSubsystem.h"
#include "GraphAStar.h"
#include "HAL/PlatformTime.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneMovementComponent.h"
#include "Vehicles/QPDroneVehicle.h"

// Pathfinding and flight planning of drones

namespace
{
	/** Graph of the world grid cells for the path search. */
	struct FDroneAirspace
	{
		using FNodeRef = const FQPWorldGridCell*;

		bool IsValidRef(FNodeRef cell) const { return cell != nullptr; }
		int32 GetNeighbourCount(FNodeRef cell) const
		{
			Neighbours = Grid.GetCellNeighbours(*cell);
			return Neighbours.Num();
		}
		FNodeRef GetNeighbour(FNodeRef, int32 index) const { return Neighbours[index]; }

		const AQPWorldGridSubsystem& Grid;
		/** Neighbors of the cell that was last passed to GetNeighbourCount. */
		mutable TArray<FNodeRef, TInlineAllocator<8>> Neighbours;
	};

	FVector GetAirPlace(const FQPWorldGridCell& cell)
	{
		return cell.Location + FVector(0, 0, cell.GetElevation());
	}

	/** Costs for the path search of drones. Cells with high obstacles cost more, so that drones fly around them. */
	struct FDroneFlight
	{
		float GetHeuristicScale() const { return 1.f; }
		float GetHeuristicCost(const FQPWorldGridCell* from, const FQPWorldGridCell* to) const
		{
			return float(FVector::DistSquared(GetAirPlace(*from), GetAirPlace(*to)));
		}
		float GetTraversalCost(const FQPWorldGridCell* from, const FQPWorldGridCell* to) const
		{
			return float(FVector::DistSquared(from->Location, GetAirPlace(*to)));
		}
		bool IsTraversalAllowed(const FQPWorldGridCell*, const FQPWorldGridCell*) const { return true; }
		bool WantsPartialSolution() const { return false; }
	};

	FString Tell(const FVector& place)
	{
		return FString::Printf(TEXT("X=%3.3f Y=%3.3f Z=%3.3f"), place.X, place.Y, place.Z);
	}
}

TArray<FVector> AQPDroneVehicle::GeneratePathToDestination(const FVector& start, const FVector& end, const UWorld* world)
{
	const double began = FPlatformTime::Seconds();
	const AQPWorldGridSubsystem* const grid = AQPWorldGridSubsystem::Get(world);
	if (!grid)
	{
		return {};
	}
	const FQPWorldGridCell* const startCell = grid->GetClosestCellToWorldLocation(start);
	const FQPWorldGridCell* const endCell = grid->GetClosestCellToWorldLocation(end);
	const FDroneAirspace airspace{*grid, {}};
	TArray<const FQPWorldGridCell*> cells;
	TArray<FVector> path;
	if (FGraphAStar(airspace).FindPath(startCell, endCell, FDroneFlight(), cells) == SearchSuccess)
	{
		path.Add(FVector(start.X, start.Y, startCell->GetElevation()));
		const FQPWorldGridCell* previous = startCell;
		for (const FQPWorldGridCell* const cell : cells)
		{
			// At the border between two cells, the path stays above the obstacles of both.
			const FVector border = (previous->Location + cell->Location) / 2;
			path.Add(FVector(border.X, border.Y, FMath::Max(previous->GetElevation(), cell->GetElevation())));
			previous = cell;
		}
		path.Add(FVector(end.X, end.Y, endCell->GetElevation()));
	}
	else
	{
		UE_LOG(LogDrones, Error,
			TEXT("Wasn't able to calculate a drone path between \"%s\" and \"%s\". Start or destination could be out of bounds."),
			*Tell(start), *Tell(end));
	}
	constexpr double CentimetresPerMetre = 100;
	UE_LOG(LogDrones, Verbose, TEXT("Drone generated path between %s and %s [%.2f meters] in %lld ms."), *Tell(start), *Tell(end),
		FVector::Dist(start, end) / CentimetresPerMetre, int64((FPlatformTime::Seconds() - began) * 1000));
	return path;
}

bool AQPDroneVehicle::TravelToStation(AQPBuildableDroneStation* station, bool shouldTransferItems)
{
	if (!IsValid(station))
	{
		UE_LOG(LogDrones, Error, TEXT("AQPDroneVehicle::TravelToStation - Drone \"%s\" attempted to travel to null station."),
			*GetName());
		return false;
	}
	TArray<FVector> path = station == mDockedStation ? TArray<FVector>()
													 : GeneratePathToDestination(GetActorLocation(),
														   station->GetDroneDockingStartLocation(), GetWorld());
	if (path.IsEmpty())
	{
		return false;
	}
	StartJourney(MoveTemp(path));
	AddAction(FDroneAction_RequestDocking(station, shouldTransferItems));
	mCurrentDestinationStation = station;
	return true;
}

bool AQPDroneVehicle::TravelToLocation(const FVector& location)
{
	TArray<FVector> path = GeneratePathToDestination(GetActorLocation(), location, GetWorld());
	if (path.IsEmpty())
	{
		return false;
	}
	StartJourney(MoveTemp(path));
	AddAction(FDroneAction_MoveToLocation(location, EDroneFlyingMode::DFM_Flying));
	return true;
}

void AQPDroneVehicle::StartJourney(TArray<FVector> path)
{
	ClearAllActions();
	if (IsValid(mDockedStation.Get()))
	{
		// Undock() calls OnUndocked(), which adds the takeoff as the first action.
		mDockedStation->Undock(false);
	}
	// Removes the last point, because the caller adds the action for the arrival.
	path.Pop();
	AddAction(FDroneAction_MoveToLocation(path[0], EDroneFlyingMode::DFM_Flying));
	path.RemoveAt(0);
	if (!path.IsEmpty())
	{
		AddAction(FDroneAction_TravelStartSequence());
		AddAction(FDroneAction_TraversePath(MoveTemp(path), EDroneFlyingMode::DFM_Travel));
	}
}

void AQPDroneVehicle::BeginNewTrip(AQPBuildableDroneStation* station)
{
	ClearTrip();
	mHasBegunTrip = TravelToStation(station, true);
}

void AQPDroneVehicle::ClearTrip()
{
	mCurrentTripInformation = {};
	mHasBegunTrip = false;
}

void AQPDroneVehicle::ReturnHome()
{
	ClearTrip();
	if (IsValid(mHomeStation.Get()))
	{
		TravelToStation(mHomeStation, false);
	}
}
