// Search for connections. Previews search for one to snap to, and travelers in tubes for the next tube.

#include "Holograms/ConnectionQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologram.h"
#include "Pipes/QPPipeConnectionComponent.h"

using FConnections = TArray<UQPPipeConnectionComponentBase*>;

bool UQPPipeConnectionComponentBase::CheckCompatibility(UQPPipeConnectionComponentBase* other, AQPHologram*) const
{
	return CanSnapTo(other);
}

bool UQPPipeConnectionComponent::CheckCompatibility(UQPPipeConnectionComponentBase* other, AQPHologram* hologram) const
{
	const UQPPipeConnectionComponent* const connection = Cast<UQPPipeConnectionComponent>(other);
	if (!connection)
	{
		return false;
	}
	const bool isMixed = mFluidDescriptor && connection->mFluidDescriptor && mFluidDescriptor != connection->mFluidDescriptor;
	if (!isMixed || IsSnapOnly() || connection->IsSnapOnly())
	{
		return true;
	}
	if (hologram)
	{
		hologram->AddConstructDisqualifier(UQPCDPipeFluidTypeMismatch::StaticClass());
	}
	return false;
}

UQPPipeConnectionComponentBase* UQPPipeConnectionComponentBase::FindOverlappingConnection(
	const UQPPipeConnectionComponentBase* searching, const FVector& location, const AActor* anyDistance, float radius)
{
	constexpr float Margin = 10;
	constexpr double SameSpot = 1000;
	// Measures distances from this far in front of each connection, in cm, to tell a pump's two connections apart.
	constexpr double BeforeEnd = 1;
	const FConnections connections =
		FindConnectionsAround<UQPPipeConnectionComponentBase>(searching->GetWorld(), location, radius + Margin);
	struct FBest
	{
		UQPPipeConnectionComponentBase* Connection = nullptr;
		double Distance = TNumericLimits<double>::Max();
	};
	FBest best;
	FBest bestSnapOnly;
	for (UQPPipeConnectionComponentBase* const connection : connections)
	{
		const FVector end = connection->GetConnectorLocation(true) + connection->GetConnectorNormal() * BeforeEnd;
		const double distance = FVector::DistSquared(end, location);
		const bool isNear = distance < FMath::Square(double(radius)) || (anyDistance && connection->GetOwner() == anyDistance);
		FBest& rival = connection->IsSnapOnly() ? bestSnapOnly : best;
		if (connection->GetOwner() != searching->GetOwner() && searching->CanSnapTo(connection) && isNear &&
			(connection->IsSnapOnly() || !connection->IsConnected()) && distance < rival.Distance)
		{
			rival = {connection, distance};
		}
	}
	if (bestSnapOnly.Distance >= best.Distance)
	{
		return best.Connection;
	}
	// The nearest connection belongs to a support. If a pipe already ends there, returns the nearest free connection of a pipe or machine.
	const FVector spot = bestSnapOnly.Connection->GetConnectorLocation(true);
	const bool isTaken = connections.ContainsByPredicate([&](const UQPPipeConnectionComponentBase* other)
		{ return !other->IsSnapOnly() && FVector::DistSquared(other->GetConnectorLocation(true), spot) < SameSpot; });
	return isTaken ? best.Connection : bestSnapOnly.Connection;
}

UQPPipeConnectionComponentBase* UQPPipeConnectionComponentBase::FindCompatibleOverlappingConnection(
	const UQPPipeConnectionComponentBase* searching, const FVector& location, const AActor* anyDistance, float radius)
{
	return searching ? FindOverlappingConnection(searching, location, anyDistance, radius) : nullptr;
}

void UQPPipeConnectionComponentBase::UpdateClientCachedConnection()
{
	constexpr float Reach = 80;
	if (IsConnected() || GetOwner()->HasAuthority())
	{
		return;
	}
	mConnectedComponent = nullptr;
	double nearest = FMath::Square(double(Reach));
	for (UQPPipeConnectionComponentBase* const connection :
		FindConnectionsAround<UQPPipeConnectionComponentBase>(GetWorld(), GetComponentLocation(), Reach))
	{
		const double distance = FVector::DistSquared(connection->GetComponentLocation(), GetComponentLocation());
		if (connection != this && CanSnapTo(connection) && !connection->IsSnapOnly() && connection->IsConnected() &&
			distance < nearest)
		{
			nearest = distance;
			mConnectedComponent = connection;
		}
	}
}
