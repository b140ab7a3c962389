#include "Railways/QPRailroadTimeTable.h"

#include "Net/Replication.h"
#include "Railways/QPTrainStationIdentifier.h"

void AQPRailroadTimeTable::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadTimeTable, mStops);
	DOREPLIFETIME(AQPRailroadTimeTable, mCurrentStop);
}
