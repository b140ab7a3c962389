#include "Online/QPSignificantNetworkRCO.h"

#include "Buildables/QPBuildable.h"
#include "Engine/Engine.h"
#include "Environment/QPDecorationTemplate.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"

void UQPSignificantNetworkRCO::SetDecorationsNear(AQPBuildable* buildable, bool isNear)
{
	AQPPlayerController* const controller =
		Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(buildable->GetWorld()));
	if (!buildable->GetDecorationTemplate() || !controller)
	{
		return;
	}
	isNear ? void(buildable->CreateDecoratorSignificantComponents(controller))
		   : buildable->TryRemoveDecoratorSignificantComponents(controller);
	if (UQPSignificantNetworkRCO* const calls =
			buildable->HasAuthority() ? nullptr : controller->GetRemoteCallObjectOfClass<UQPSignificantNetworkRCO>())
	{
		isNear ? calls->Server_RequestDecoratorSignificantComponents(buildable, controller)
			   : calls->Server_RemoveDecoratorSignificantComponents(buildable, controller);
	}
}

QP_SERVER_CALL(UQPSignificantNetworkRCO, Server_RequestDecoratorSignificantComponents).EvenDead().FromAfar().PerSecond(1000);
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

QP_SERVER_CALL(UQPSignificantNetworkRCO, Server_RemoveDecoratorSignificantComponents).EvenDead().FromAfar().PerSecond(1000);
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
