#include "BuildGun/QPNearbyClearance.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/QPBuildableHologram.h"
#include "Holograms/QPHologramHelpers.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Recipes/QPRecipe.h"

void FQPNearbyClearance::AddDetector(UBoxComponent* detector)
{
	mDetectors.AddUnique(detector);
}

static void FindBuildables(const UBoxComponent& detector, TSet<AQPBuildable*>& out_buildables)
{
	for (const FOverlapInfo& overlap : detector.GetOverlapInfos())
	{
		AQPBuildable* const buildable = Cast<AQPBuildable>(FindActorOf(overlap.OverlapInfo));
		if (IsValid(buildable) && !buildable->GetIsLightweightTemporary())
		{
			out_buildables.Add(buildable);
		}
	}
}

void FQPNearbyClearance::Update(bool isSnappingToGuideLines)
{
	AQPHologram* const hologram = mState.GetHologram();
	if (!IsValid(hologram))
	{
		return;
	}
	TSet<AQPBuildable*> found;
	TArray<const UPrimitiveComponent*> detectors;
	for (const TWeakObjectPtr<UBoxComponent>& detector : mDetectors)
	{
		if (detector.IsValid())
		{
			FindBuildables(*detector, found);
			detectors.Add(detector.Get());
		}
	}
	if (mState.GetBuildGun()->IsRayBlueprintProxyHitAllowed())
	{
		mBlueprints.Update(detectors);
	}
	else
	{
		mBlueprints.Clear();
	}
	for (int32 index = mNearby.Num() - 1; index >= 0; --index)
	{
		AQPBuildable* const buildable = mNearby[index].Buildable.Get();
		if (found.Remove(buildable) == 0)
		{
			Remove(mNearby[index]);
			mNearby.RemoveAtSwap(index);
		}
	}
	for (AQPBuildable* const buildable : found)
	{
		AddBuildable(buildable);
	}

	const AQPBuildableHologram* const buildableHologram = Cast<AQPBuildableHologram>(hologram);
	const AActor* const snappedTo = buildableHologram ? buildableHologram->GetSnappedBuilding() : nullptr;
	// Shows only connections where the belt can end. A belt from an output ends at an input, and vice versa.
	const AQPConveyorBeltHologram* const belt = Cast<AQPConveyorBeltHologram>(hologram);
	const EFactoryConnectionDirection direction =
		belt && !belt->IsHidden() ? belt->GetActiveConnectionDirection() : EFactoryConnectionDirection::FCD_ANY;
	const TArray<AQPBuildable*> joined = belt ? belt->GetAnyConnectedBuildables() : TArray<AQPBuildable*>();
	for (const FNearby& nearby : mNearby)
	{
		if (nearby.Room.IsValid())
		{
			nearby.Room->SetVisibility(isSnappingToGuideLines, true);
		}
		for (const FConnectionMark& mark : nearby.Connections)
		{
			const UQPFactoryConnectionComponent* const factory = Cast<UQPFactoryConnectionComponent>(mark.Connection.Get());
			const bool canEndHere = !factory || (!factory->IsConnected() && (direction == EFactoryConnectionDirection::FCD_ANY ||
																				factory->GetDirection() != direction));
			mark.Mark->SetVisibility(canEndHere && !joined.Contains(nearby.Buildable.Get()), true);
		}
		for (const TWeakObjectPtr<USceneComponent>& mark : nearby.AttachmentPoints)
		{
			mark->SetVisibility(!snappedTo || snappedTo == nearby.Buildable.Get(), true);
		}
	}
}

void FQPNearbyClearance::AddBuildable(AQPBuildable* buildable)
{
	constexpr float aboveBelt = 70;

	AQPHologram* const hologram = mState.GetHologram();
	FNearby& nearby = mNearby.AddDefaulted_GetRef();
	nearby.Buildable = buildable;
	if (hologram->UsesBuildClearanceOverlapSnapping())
	{
		TArray<FQPClearanceData> clearance;
		IQPClearanceInterface::Execute_GetClearanceData(buildable, clearance);
		const FBox room = FHologramHelpers::CreateBoxFromCombinedClearanceData(clearance, false);
		if (room.IsValid)
		{
			nearby.Room = FHologramHelpers::CreateBoxMeshComponent(
				buildable->GetRootComponent(), FTransform(room.GetCenter()), room.GetExtent());
		}
	}
	const AQPBuildableHologram* const buildableHologram = Cast<AQPBuildableHologram>(hologram);
	if (!buildableHologram)
	{
		return;
	}
	if (buildable->ShouldShowAttachmentPointVisuals())
	{
		TArray<const FQPAttachmentPoint*> points;
		buildable->GetAttachmentPoints(points);
		buildableHologram->FilterAttachmentPoints(points, buildable, mState.GetBuildGun()->GetHitResult());
		for (const FQPAttachmentPoint* const point : points)
		{
			if (UStaticMeshComponent* const mark = FHologramHelpers::CreateAttachmentPointRepresentation(point, buildable))
			{
				nearby.AttachmentPoints.Add(mark);
			}
		}
	}
	const auto add = [&nearby](UQPConnectionComponent* connection, bool isOutput, float height)
	{
		if (UStaticMeshComponent* const mark = FHologramHelpers::CreateConnectionRepresentation(connection, isOutput, height))
		{
			nearby.Connections.Add({connection, mark});
		}
	};
	// The connections are collected first, because each mesh that is added for a connection changes the building's list of components.
	if (hologram->FindComponentByClass<UQPFactoryConnectionComponent>())
	{
		TArray<UQPFactoryConnectionComponent*> connections;
		buildable->GetComponents(connections);
		for (UQPFactoryConnectionComponent* const connection : connections)
		{
			const EFactoryConnectionDirection direction = connection->GetDirection();
			if (!connection->IsConnected() &&
				(direction == EFactoryConnectionDirection::FCD_INPUT || direction == EFactoryConnectionDirection::FCD_OUTPUT))
			{
				add(connection, direction == EFactoryConnectionDirection::FCD_OUTPUT, aboveBelt);
			}
		}
	}
	if (hologram->FindComponentByClass<UQPPipeConnectionComponent>())
	{
		TArray<UQPPipeConnectionComponent*> connections;
		buildable->GetComponents(connections);
		for (UQPPipeConnectionComponent* const connection : connections)
		{
			const EPipeConnectionType type = connection->GetPipeConnectionType();
			if (!connection->IsConnected() &&
				(type == EPipeConnectionType::PCT_CONSUMER || type == EPipeConnectionType::PCT_PRODUCER))
			{
				add(connection, type == EPipeConnectionType::PCT_PRODUCER, 0);
			}
		}
	}
}

void FQPNearbyClearance::Remove(FNearby& nearby)
{
	const auto remove = [](USceneComponent* mark)
	{
		if (IsValid(mark))
		{
			mark->DestroyComponent();
		}
	};
	remove(nearby.Room.Get());
	for (const FConnectionMark& mark : nearby.Connections)
	{
		remove(mark.Mark.Get());
	}
	for (const TWeakObjectPtr<USceneComponent>& mark : nearby.AttachmentPoints)
	{
		remove(mark.Get());
	}
}

void FQPNearbyClearance::Clear()
{
	for (FNearby& nearby : mNearby)
	{
		Remove(nearby);
	}
	mNearby.Empty();
	mBlueprints.Clear();
	mDetectors.Empty();
}
