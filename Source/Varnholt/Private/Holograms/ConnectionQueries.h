#pragma once

#include "Buildables/QPBuildable.h"
#include "Holograms/BuildingQueries.h"

// What previews of belts and of pipes ask alike of the places where those end.

/** Those of all buildings that the sphere touches. */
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

/** Where lines only rest, they pass on either side: on that of the aim. */
template <typename ConnectionType>
FVector GetNormalTowards(const ConnectionType& connection, const FVector& aim)
{
	const FVector normal = connection.GetConnectorNormal();
	const bool isBehind = connection.IsSnapOnly() && ((aim - connection.GetConnectorLocation()) | normal) < 0;
	return isBehind ? -normal : normal;
}
