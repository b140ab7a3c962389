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

/** Returns the connector's normal. Reversed if the player aims at the other side of a snap-only connection. */
template <typename ConnectionType>
FVector GetNormalTowards(const ConnectionType& connection, const FVector& aim)
{
	const FVector normal = connection.GetConnectorNormal();
	const bool isBehind = connection.IsSnapOnly() && ((aim - connection.GetConnectorLocation()) | normal) < 0;
	return isBehind ? -normal : normal;
}
