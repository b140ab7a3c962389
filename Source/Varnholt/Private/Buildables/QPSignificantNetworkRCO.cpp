#include "Buildables/QPSignificantNetworkRCO.h"

#include "Buildables/QPBuildable.h"
#include "Engine/Engine.h"
#include "Environment/QPDecorationTemplate.h"
#include "FactoryTick/QPSignificanceInterface.h"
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

/** Checks the distance with a tolerance, because the server may have an older location of the player. */
static bool CanBeSignificant(AQPBuildable& buildable, const AQPPlayerController& controller)
{
	constexpr double RangeOfMost = 18000.;
	constexpr double Tolerance = 10000.;
	IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(&buildable);
	const double range = significant ? significant->GetSignificanceRange() : RangeOfMost;
	const AActor* const viewer = controller.GetViewTarget();
	return viewer &&
		   FVector::DistSquared(viewer->GetActorLocation(), buildable.GetActorLocation()) <= FMath::Square(range + Tolerance);
}

QP_SERVER_CALL(UQPSignificantNetworkRCO, Server_RequestDecoratorSignificantComponents).EvenDead().FromAfar().PerSecond(1000);
void UQPSignificantNetworkRCO::Server_RequestDecoratorSignificantComponents_Implementation(
	AQPBuildable* buildable, AQPPlayerController* controller)
{
	if (!buildable)
	{
		UE_LOG(LogTemp, Warning, TEXT("Server_RequestDecoratorSignificantComponents_Implementation Missing buildable actor "));
	}
	else if (controller && controller == GetOwnerPlayerController() && CanBeSignificant(*buildable, *controller))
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
	DOREPLIFETIME_CONDITION(UQPSignificantNetworkRCO, mForceNetField_UQPSignificantNetworkRemoteCallObject, COND_InitialOnly);
}
