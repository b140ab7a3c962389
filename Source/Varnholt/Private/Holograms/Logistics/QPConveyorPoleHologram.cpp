#include "Holograms/Logistics/QPConveyorPoleHologram.h"

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPFactoryConnectionComponent.h"

AQPConveyorPoleHologram::AQPConveyorPoleHologram()
{
	mUseBuildClearanceOverlapSnapp = false;
}

void AQPConveyorPoleHologram::BeginPlay()
{
	Super::BeginPlay();
	TArray<UQPFactoryConnectionComponent*> connections;
	GetComponents(connections);
	UQPFactoryConnectionComponent::SortComponentList(connections);
	UQPFactoryConnectionComponent* const* const first =
		connections.FindByPredicate([](const UQPFactoryConnectionComponent* connection)
			{ return connection->GetDirection() == EFactoryConnectionDirection::FCD_SNAP_ONLY; });
	mSnapConnection = first ? *first : nullptr;
	checkf(mSnapConnection, TEXT("Conveyor poles must have a snap only connection."));
}

void AQPConveyorPoleHologram::SnapToConnection(const UQPFactoryConnectionComponent* connection, const AQPBuildableHologram* belt)
{
	mSnappedBuilding = belt ? belt->GetSnappedBuilding() : nullptr;
	SetActorTransform(mSnapConnection->GetRelativeTransform().Inverse() * connection->GetComponentTransform());
}
