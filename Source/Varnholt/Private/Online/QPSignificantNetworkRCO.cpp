#include "Online/QPSignificantNetworkRCO.h"

#include "Buildables/QPBuildable.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"

void UQPSignificantNetworkRCO::Server_RequestDecoratorSignificantComponents_Implementation(
	AQPBuildable* buildable, AQPPlayerController* controller)
{
	if (!buildable)
	{
		UE_LOG(LogTemp, Warning, TEXT("Server_RequestDecoratorSignificantComponents_Implementation Missing buildable actor "));
	}
	else if (controller == GetOwnerPlayerController())
	{
		buildable->CreateDecoratorSignificantComponents(controller);
	}
}

void UQPSignificantNetworkRCO::Server_RemoveDecoratorSignificantComponents_Implementation(
	AQPBuildable* buildable, AQPPlayerController* controller)
{
	if (!buildable)
	{
		UE_LOG(LogTemp, Warning, TEXT("Server_RemoveDecoratorSignificantComponents_Implementation Missing buildable actor "));
	}
	else if (controller == GetOwnerPlayerController())
	{
		buildable->TryRemoveDecoratorSignificantComponents(controller);
	}
}

void UQPSignificantNetworkRCO::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPSignificantNetworkRCO, mForceNetField_UQPSignificantNetworkRemoteCallObject);
}
