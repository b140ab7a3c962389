#include "Machines/QPBuildableFactory.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/NetConnection.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"

AQPBuildableFactory::AQPBuildableFactory()
{
	mFactoryTickFunction.bCanEverTick = true;
}

void AQPBuildableFactory::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (HasAuthority())
	{
		Factory_CollectInput();
	}
}

void AQPBuildableFactory::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::RegisterInteractingPlayer_Implementation(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

void AQPBuildableFactory::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::UnregisterInteractingPlayer_Implementation(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

bool AQPBuildableFactory::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	const APlayerController* const controller = connection->PlayerController;
	const AQPCharacterPlayer* const player = controller ? Cast<AQPCharacterPlayer>(controller->GetPawn()) : nullptr;
	return player && GetInteractingPlayers().Contains(player);
}

void AQPBuildableFactory::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	FDoRepLifetimeParams pushed;
	pushed.bIsPushBased = true;
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mPropertyReplicator, pushed);
}
