#pragma once

#include "Buildables/QPBuildable.h"
#include "Holograms/BuildingQueries.h"

// Queries for connections, shared by the previews of belts and of pipes

/** Returns the connections of all buildings that the sphere touches. */
template <typename ConnectionType>
TArray<ConnectionType*> FindConnectionsAround(const UWorld* world, const FVector& location, float radius)
{
	TArray<ConnectionType*> connections;
	for (const AQPBuildable* const building : FindBuildingsAround(world, location, radius))
	{
		building->ForEachComponent<ConnectionType>(
			false, [&connections](ConnectionType* connection) { connections.Add(connection); });
	}
	return connections;
}

/**
 * Keeps one end of a preview connected while other players build. `own` is the preview's connection at this end, and `inout_snapped` the one
 * to which it is snapped.
 *
 * If another player has built a line to the same support, snaps to this line. If another player has replaced the building to which the end
 * is snapped, snaps to the new building. Returns false if a line is in the way, or if the building was dismantled.
 */
template <typename ConnectionType>
bool SnapToNewLine(const TObjectPtr<ConnectionType>& own, TObjectPtr<ConnectionType>& inout_snapped)
{
	constexpr float Reach = 300;
	constexpr double SameSpot = 30;
	constexpr double FaceToFace = -0.9;
	if (!IsValid(inout_snapped.Get()))
	{
		return true;
	}
	const bool isDismantled = !IQPDismantleInterface::IsStillThere(inout_snapped->GetOwner());
	if (!isDismantled && !inout_snapped->IsSnapOnly())
	{
		return true;
	}
	const FVector place = inout_snapped->GetConnectorLocation(true);
	for (ConnectionType* const other : FindConnectionsAround<ConnectionType>(own->GetWorld(), place, Reach))
	{
		if (!other->IsSnapOnly() && IQPDismantleInterface::IsStillThere(other->GetOwner()) &&
			FVector::Dist(other->GetConnectorLocation(true), place) <= SameSpot)
		{
			const bool fits = !other->IsConnected() && own->CanSnapTo(other) &&
							  (other->GetConnectorNormal() | own->GetConnectorNormal()) < FaceToFace;
			inout_snapped = fits ? other : inout_snapped.Get();
			return fits;
		}
	}
	return !isDismantled;
}

/** Returns the connector's normal. Reversed if the player aims at the other side of a snap-only connection. */
template <typename ConnectionType>
FVector GetNormalTowards(const ConnectionType& connection, const FVector& aim)
{
	const FVector normal = connection.GetConnectorNormal();
	const bool isBehind = connection.IsSnapOnly() && ((aim - connection.GetConnectorLocation()) | normal) < 0;
	return isBehind ? -normal : normal;
}
