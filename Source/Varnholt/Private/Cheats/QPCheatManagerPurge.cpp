// Cheats that remove leftovers of old saves

#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Equipment/QPBeacon.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDriveablePawn.h"

template <typename T>
static void DestroyAll(const TArray<T*>& actors)
{
	for (int32 index = actors.Num() - 1; index >= 0; --index)
	{
		actors[index]->Destroy();
	}
}

void UQPCheatManager::Server_PurgeAllBeaconsFromSave_Implementation()
{
	TArray<AQPBeacon*> beacons;
	for (AQPBeacon* const beacon : TActorRange<AQPBeacon>(GetWorld()))
	{
		UE_LOG(LogCheatManager, Log, TEXT("Beacon found: %s"), *beacon->GetName());
		beacons.Add(beacon);
	}
	UE_LOG(LogCheatManager, Log, TEXT("%i beacons purged."), beacons.Num());
	DestroyAll(beacons);
}

void UQPCheatManager::Server_PurgeDeathMarkersFromSave_Implementation()
{
	// Finds death markers by their name, because their class may have changed since they were saved.
	TArray<AActor*> markers;
	for (AActor* const actor : TActorRange<AActor>(GetWorld()))
	{
		if (actor->GetName().StartsWith(TEXT("BP_DeathMarker"), ESearchCase::CaseSensitive))
		{
			UE_LOG(LogCheatManager, Log, TEXT("Marker found: %s"), *actor->GetName());
			markers.Add(actor);
		}
	}
	UE_LOG(LogCheatManager, Log, TEXT("%i markers purged."), markers.Num());
	DestroyAll(markers);
}

void UQPCheatManager::PurgeInactiveClientsFromSave(bool fetchInventories)
{
	AQPCharacterPlayer* receiver = nullptr;
	for (AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		if (body->IsLocallyControlled())
		{
			receiver = body;
			break;
		}
	}
	Server_PurgeInactiveClientsFromSave(receiver, fetchInventories);
}

/** Moves the equipment of the given characters to the receiver. Items that do not fit are dropped around the receiver. */
static void FetchEquipment(const TArray<AQPCharacterPlayer*>& bodies, AQPCharacterPlayer& receiver)
{
	TArray<FInventoryStack> stacks;
	for (const AQPCharacterPlayer* const body : bodies)
	{
		body->ForEachComponent<UQPInventoryComponentEquipment>(
			false, [&stacks](const UQPInventoryComponentEquipment* inventory) { inventory->GetInventoryStacks(stacks); });
	}
	UQPInventoryLibrary::ConsolidateInventoryItems(stacks);
	UE_LOG(LogCheatManager, Log, TEXT("%i stacks fetched."), stacks.Num());

	UQPInventoryComponent* const inventory = receiver.GetInventory();
	for (int32 index = stacks.Num() - 1; inventory && index >= 0; --index)
	{
		if (inventory->HasEnoughSpaceForStack(stacks[index]))
		{
			inventory->AddStack(stacks[index]);
			stacks.RemoveAt(index);
		}
	}
	UE_LOG(
		LogCheatManager, Log, TEXT("%i stacks could not be added to server inventory and is put on the ground."), stacks.Num());
	constexpr float Radius = 800.f;
	TArray<AQPItemPickup_Spawnable*> drops;
	AQPItemPickup_Spawnable::CreateItemDropsInCylinder(
		&receiver, stacks, receiver.GetActorLocation(), Radius, {&receiver}, drops);
}

void UQPCheatManager::Server_PurgeInactiveClientsFromSave_Implementation(
	AQPCharacterPlayer* characterToReceiveInventories, bool fetchInventories)
{
	// Collects the characters that players own, because these must not be removed. A player may currently control another character.
	TSet<const APawn*> owned;
	for (const AQPPlayerController* const player : TActorRange<AQPPlayerController>(GetWorld()))
	{
		const AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>();
		owned.Add(state ? state->GetOwnedPawn() : nullptr);
	}
	TArray<AQPCharacterPlayer*> inactive;
	for (AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		// IsPossessed is also true for a character whose player drives a vehicle.
		if (body->IsPossessed() || owned.Contains(body))
		{
			UE_LOG(LogCheatManager, Log, TEXT("Skipping active client: %s"), *body->GetName());
		}
		else
		{
			UE_LOG(LogCheatManager, Log, TEXT("Inactive client found: %s"), *body->GetName());
			inactive.Add(body);
			if (body->IsDrivingVehicle())
			{
				// Otherwise the vehicle's engine would keep running.
				body->GetDrivenVehicle()->DriverLeave();
			}
		}
	}
	if (characterToReceiveInventories && fetchInventories)
	{
		FetchEquipment(inactive, *characterToReceiveInventories);
	}
	UE_LOG(LogCheatManager, Log, TEXT("%i inactive client characters purged."), inactive.Num());
	DestroyAll(inactive);
}
