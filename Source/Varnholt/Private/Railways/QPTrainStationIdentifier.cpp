#include "Railways/QPTrainStationIdentifier.h"

#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadStation.h"

void AQPTrainStationIdentifier::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrainStationIdentifier, mStation);
	DOREPLIFETIME(AQPTrainStationIdentifier, mTrackGraphID);
	DOREPLIFETIME(AQPTrainStationIdentifier, mStationName);
}
