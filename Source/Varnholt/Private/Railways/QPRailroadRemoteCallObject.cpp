#include "Railways/QPRailroadRemoteCallObject.h"

#include "Net/Replication.h"

void UQPRailroadRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPRailroadRemoteCallObject, mForceNetField_UQPRailroadRemoteCallObject);
}
