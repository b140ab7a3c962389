#include "Progression/QPCrewPotty.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/NetConnection.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"

AQPCrewPotty::AQPCrewPotty()
{
	mStorageInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("StorageInventory"));
	mStorageInventory->SetIsReplicatedByDefault(true);
	mForceNetUpdateOnRegisterPlayer = true;
	mToggleDormancyOnInteraction = true;
	NetDormancy = DORM_Initial;
}

void AQPCrewPotty::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPCrewPotty, mPropertyReplicator, {.bIsPushBased = true});
}

void AQPCrewPotty::BeginPlay()
{
	Super::BeginPlay();
	mStorageInventory->SetDefaultSize(1);
	mStorageInventory->AddArbitrarySlotSize(0, 1);
	mStorageInventory->SetReplicationRelevancyOwner(this);
}

void AQPCrewPotty::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::RegisterInteractingPlayer_Implementation(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

void AQPCrewPotty::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::UnregisterInteractingPlayer_Implementation(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

bool AQPCrewPotty::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	const APlayerController* const controller = connection->PlayerController;
	const AQPCharacterPlayer* const player = controller ? AQPCharacterPlayer::FindBody(controller->GetPawn()) : nullptr;
	return player && GetInteractingPlayers().Contains(player);
}
