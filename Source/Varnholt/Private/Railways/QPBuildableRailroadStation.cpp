#include "Railways/QPBuildableRailroadStation.h"

#include "Net/Replication.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrainStationIdentifier.h"

void AQPBuildableRailroadStation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableRailroadStation, mStationIdentifier);
}
