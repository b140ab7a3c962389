#include "Progression/QPCrewPotty.h"

#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Online/InteractingPlayers.h"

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
	return IsPlayerAmong(*connection, GetInteractingPlayers());
}
