#include "SampleProgressRequests.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "Storage/QPCentralStorageSubsystem.h"

AQPSchematicManager* USampleProgressRequests::GetManagerAtTerminal() const
{
	return GetOpened<AQPBuildableHubTerminal>() ? AQPSchematicManager::Get(GetOwnerPlayerCharacter()) : nullptr;
}

void USampleProgressRequests::Server_ChooseMilestone_Implementation(TSubclassOf<UQPSchematic> milestone)
{
	AQPSchematicManager* const manager = GetManagerAtTerminal();
	const bool isMilestone = milestone && UQPSchematic::GetType(milestone) == ESchematicType::EST_Milestone;
	if (manager && isMilestone && UQPSchematic::GetSchematicState(milestone, GetWorld()) == ESchematicState::ESS_Available)
	{
		manager->SetActiveSchematic(milestone);
	}
}

void USampleProgressRequests::Server_PaySchematic_Implementation(TSubclassOf<UQPSchematic> schematic)
{
	AQPSchematicManager* const manager = schematic ? GetManagerAtTerminal() : nullptr;
	AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	const bool isUpgrade = schematic && UQPSchematic::GetType(schematic) == ESchematicType::EST_Tutorial;
	if (!manager || !manager->CanGive(schematic, player) || (!isUpgrade && schematic != manager->GetActiveSchematic()) ||
		UQPSchematic::GetSchematicState(schematic, GetWorld()) != ESchematicState::ESS_Available)
	{
		return;
	}
	UQPInventoryComponent* const pockets = player->GetInventory();
	AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(player);
	const AQPPlayerState* const state = player->GetControllingPlayerState();
	TArray<FItemAmount> given;
	for (const FItemAmount& missing : manager->GetRemainingCostFor(schematic))
	{
		const int32 stored = storage ? storage->GetNumItemsFromCentralStorage(missing.ItemClass) : 0;
		const int32 amount = FMath::Min(missing.Amount, pockets->GetNumItems(missing.ItemClass) + stored);
		if (amount > 0)
		{
			UQPInventoryLibrary::GrabItemsFromInventoryAndCentralStorage(
				pockets, storage, state && state->GetTakeFromInventoryBeforeCentralStorage(), missing.ItemClass, amount);
			given.Add(FItemAmount(missing.ItemClass, amount));
		}
	}
	if (!given.IsEmpty())
	{
		manager->PayOffOnSchematic(schematic, given);
	}
	if (isUpgrade && manager->IsSchematicPaidOff(schematic))
	{
		manager->GiveAccessToSchematic(schematic, player);
	}
}

void USampleProgressRequests::Server_LaunchShip_Implementation()
{
	AQPSchematicManager* const manager = GetManagerAtTerminal();
	if (manager && manager->IsShipAtTradingPost())
	{
		manager->LaunchShip(GetOwnerPlayerCharacter());
	}
}

// Exchange sink, shop and delivery tower

void USampleProgressRequests::Server_ClaimCoupons_Implementation(int32 count)
{
	AQPBuildableResourceSink* const sink = GetOpened<AQPBuildableResourceSink>();
	if (sink)
	{
		sink->ClaimCoupons(count);
	}
}

void USampleProgressRequests::Server_BuyInShop_Implementation(const TArray<TSubclassOf<UQPSchematic>>& schematics)
{
	AQPBuildableResourceSinkShop* const shop = GetOpened<AQPBuildableResourceSinkShop>();
	const bool isOfShop = !schematics.IsEmpty() &&
						  !schematics.ContainsByPredicate([](TSubclassOf<UQPSchematic> schematic)
							  { return !schematic || UQPSchematic::GetType(schematic) != ESchematicType::EST_ResourceSink; });
	if (shop && isOfShop)
	{
		shop->PurchaseResourceSinkSchematics(GetOwnerPlayerCharacter()->GetInventory(), schematics);
	}
}

void USampleProgressRequests::Server_Deliver_Implementation(TSubclassOf<UQPItemDescriptor> item, int32 most)
{
	AQPGamePhaseManager* const phases =
		item && GetOpened<AQPBuildableSpaceElevator>() ? AQPGamePhaseManager::Get(GetOwnerPlayerCharacter()) : nullptr;
	if (phases)
	{
		UQPInventoryComponent* const pockets = GetOwnerPlayerCharacter()->GetInventory();
		const int32 carried = pockets->GetNumItems(item);
		pockets->Remove(item, phases->PayOffOnTargetGamePhase(FItemAmount(item, FMath::Min(most, carried))));
	}
}

void USampleProgressRequests::Server_SendDelivery_Implementation()
{
	constexpr float SecondsOnTheWay = 5.f;
	AQPBuildableSpaceElevator* const tower = GetOpened<AQPBuildableSpaceElevator>();
	// Another player may have sealed the tower without sending it.
	if (tower && tower->GetSpaceElevatorState() != ESpaceElevatorState::ESES_Send && tower->IsReadyToUpgrade())
	{
		tower->SetSpaceElevatorState(ESpaceElevatorState::ESES_Seal, GetOwnerPlayerController());
		tower->SetSpaceElevatorState(ESpaceElevatorState::ESES_Send, GetOwnerPlayerController());
		tower->StartSpaceElevatorUpgradeTimer(SecondsOnTheWay);
	}
}
