#include "Storage/QPDeathMarker.h"

#include "Net/Replication.h"

void AQPDeathMarker::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDeathMarker, mMapText);
}
