// Search for connections to which previews of belts, lifts, splitters and mergers can snap.

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/ConnectionQueries.h"

using EDirection = EFactoryConnectionDirection;
using FConnections = TArray<UQPFactoryConnectionComponent*>;

namespace
{
	/** Added to the search radius, in cm, because some connectors stick out of the bounds of their buildings. */
	constexpr float Margin = 10.f;

	double GetDistanceSquared(const UQPFactoryConnectionComponent* connection, const FVector& location)
	{
		return FVector::DistSquared(connection->GetConnectorLocation(true), location);
	}

	/** Returns true if a normal connection at the same location is used instead. Snap-only connections hold a belt but pass no items. */
	bool IsSnapOnlyBlocked(const UQPFactoryConnectionComponent* snapOnly, const FConnections& connections)
	{
		constexpr double SameSpot = 1000;
		const FVector location = snapOnly->GetConnectorLocation(true);
		return connections.ContainsByPredicate(
			[&](const UQPFactoryConnectionComponent* other)
			{
				return !other->IsSnapOnly() && other->GetConnector() == snapOnly->GetConnector() &&
					   GetDistanceSquared(other, location) < SameSpot;
			});
	}
}

bool UQPFactoryConnectionComponent::CanSnapTo(const UQPFactoryConnectionComponent* other) const
{
	const auto takesAll = [](EDirection direction)
	{ return direction == EDirection::FCD_ANY || direction == EDirection::FCD_SNAP_ONLY; };
	return other && (takesAll(mDirection) || takesAll(other->mDirection) || mDirection != other->mDirection);
}

EFactoryConnectionDirection UQPFactoryConnectionComponent::GetCompatibleSnapDirection() const
{
	return mDirection == EDirection::FCD_INPUT    ? EDirection::FCD_OUTPUT
		   : mDirection == EDirection::FCD_OUTPUT ? EDirection::FCD_INPUT
												  : EDirection::FCD_ANY;
}

UQPFactoryConnectionComponent* UQPFactoryConnectionComponent::FindOverlappingConnections(const UWorld* world,
	const FVector& location, const AActor* anyDistance, float radius, EFactoryConnectionConnector connector, EDirection direction,
	const TArray<TSubclassOf<AQPBuildable>>& classes)
{
	const FConnections connections = FindConnectionsAround<UQPFactoryConnectionComponent>(world, location, radius + Margin);
	struct FBest
	{
		UQPFactoryConnectionComponent* Connection = nullptr;
		double Distance = TNumericLimits<double>::Max();
	};
	FBest best;
	FBest bestSnapOnly;
	for (UQPFactoryConnectionComponent* const connection : connections)
	{
		const auto isOf = [connection](UClass* type) { return connection->GetOwner()->IsA(type); };
		if (!classes.IsEmpty() && !classes.ContainsByPredicate(isOf))
		{
			continue;
		}
		const double distance = GetDistanceSquared(connection, location);
		const bool isNear = distance < FMath::Square(double(radius)) || (anyDistance && connection->GetOwner() == anyDistance);
		const bool isSnapOnly = connection->IsSnapOnly();
		const bool isWanted =
			!connection->IsConnected() && (direction == EDirection::FCD_ANY || connection->GetDirection() == direction);
		FBest& rival = isSnapOnly ? bestSnapOnly : best;
		if (connection->GetConnector() == connector && isNear && (isSnapOnly || isWanted) && distance < rival.Distance)
		{
			rival = {connection, distance};
		}
	}
	const bool restsOnly = bestSnapOnly.Distance < best.Distance && !IsSnapOnlyBlocked(bestSnapOnly.Connection, connections);
	return restsOnly ? bestSnapOnly.Connection : best.Connection;
}

UQPFactoryConnectionComponent* UQPFactoryConnectionComponent::FindCompatibleOverlappingConnections(
	const UQPFactoryConnectionComponent* component, const FVector& location, const AActor* anyDistance, float radius)
{
	return component ? FindOverlappingConnections(component->GetWorld(), location, anyDistance, radius, component->mConnector,
						   component->GetCompatibleSnapDirection())
					 : nullptr;
}

int32 UQPFactoryConnectionComponent::FindAllOverlappingConnections(FConnections& out_connections, const UWorld* world,
	const FVector& location, float radius, EFactoryConnectionConnector connector, EDirection direction)
{
	const FConnections connections = FindConnectionsAround<UQPFactoryConnectionComponent>(world, location, radius + Margin);
	for (UQPFactoryConnectionComponent* const connection : connections)
	{
		const bool isWanted = connection->IsSnapOnly()
								  ? !IsSnapOnlyBlocked(connection, connections)
								  : direction == EDirection::FCD_ANY || connection->GetDirection() == direction;
		if (connection->GetConnector() == connector && isWanted &&
			GetDistanceSquared(connection, location) < FMath::Square(double(radius)))
		{
			out_connections.Add(connection);
		}
	}
	return out_connections.Num();
}
