#include "Railways/QPRailroadRemoteCallObject.h"

#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "Railways/QPTrain.h"

void UQPRailroadRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPRailroadRemoteCallObject, mForceNetField_UQPRailroadRemoteCallObject);
}

// Trains are long, and derailed cars fall far.
QP_SERVER_CALL(UQPRailroadRemoteCallObject, Server_RerailTrain).FromAfar();
void UQPRailroadRemoteCallObject::Server_RerailTrain_Implementation(AQPTrain* train)
{
	if (IsValid(train))
	{
		train->Rerail();
	}
}
