#include "Machines/QPBuildableFactory.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/NetConnection.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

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
	check(player);
	check(HasAuthority());
	if (mInteractingPlayers.Contains(player))
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::RegisterInteractingPlayer, '%s' is already registered."), *GetName(),
			*player->GetName());
		return;
	}
	mInteractingPlayers.RemoveAll([](const AQPCharacterPlayer* present) { return !IsValid(present); });
	mInteractingPlayers.Add(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	if (mToggleDormancyOnInteraction)
	{
		SetNetDormancy(DORM_Awake);
	}
	if (mForceNetUpdateOnRegisterPlayer)
	{
		ForceNetUpdate();
	}
}

void AQPBuildableFactory::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	check(player);
	check(HasAuthority());
	if (mInteractingPlayers.Remove(player) == 0)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::UnregisterInteractingPlayer, '%s' is not registered."), *GetName(),
			*player->GetName());
	}
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	if (mForceNetUpdateOnRegisterPlayer)
	{
		ForceNetUpdate();
	}
}

bool AQPBuildableFactory::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	const APlayerController* const controller = connection->PlayerController;
	const AQPCharacterPlayer* const player = controller ? Cast<AQPCharacterPlayer>(controller->GetPawn()) : nullptr;
	return player && mInteractingPlayers.Contains(player);
}

void AQPBuildableFactory::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	FDoRepLifetimeParams pushed;
	pushed.bIsPushBased = true;
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableFactory, mPropertyReplicator, pushed);
}
