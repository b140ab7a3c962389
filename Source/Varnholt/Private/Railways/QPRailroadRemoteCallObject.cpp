#include "Railways/QPRailroadRemoteCallObject.h"

#include "Net/Replication.h"
#include "Railways/QPTrain.h"

void UQPRailroadRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPRailroadRemoteCallObject, mForceNetField_UQPRailroadRemoteCallObject);
}

void UQPRailroadRemoteCallObject::Server_RerailTrain_Implementation(AQPTrain* train)
{
	if (IsValid(train))
	{
		train->Rerail();
	}
}
