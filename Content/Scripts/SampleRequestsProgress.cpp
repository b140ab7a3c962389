// How players get on: what they ask at the buildings of progression.

#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "LevelSequenceActor.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPBuildableMAM.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPStartingPod.h"
#include "Progression/QPResearchMachine.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlock.h"
#include "SampleRequests.h"
#include "SampleTreeNode.h"
#include "Storage/QPCentralStorageSubsystem.h"

static const FScriptBodyRegistration GetNodeSchematic(
	TEXT("Tree.GetSchematic"), MakeScriptBody([](const USampleTreeNode* node) { return node->Schematic; }));
static const FScriptBodyRegistration GiveParts(TEXT("Pod.GiveParts"), MakeScriptBody(
																		  [](AQPStartingPod* self, ALevelSequenceActor* sequence)
																		  {
																			  sequence->SetBindingByTag(TEXT("Pod"), {self});
																			  self->AllowSkippingOnboarding(true);
																		  }));
static const FScriptBodyRegistration TellOfTower(TEXT("Tower.Built"),
	MakeScriptBody([](AQPBuildableSpaceElevator* self) { AQPStorySubsystem::Get(self)->OnSpaceElevatorFullyBuilt(); }));
static const FScriptBodyRegistration ShowResearch(
	TEXT("Research.ShowItem"), MakeScriptBody(
								   [](AQPBuildableMAM* self)
								   {
									   UQPResearchMachine* const machine = self->FindComponentByClass<UQPResearchMachine>();
									   self->ForEachComponent<UStaticMeshComponent>(false,
										   [machine](UStaticMeshComponent* mesh)
										   {
											   if (mesh->GetFName() == TEXT("Item"))
											   {
												   machine->SetResearchMeshComponent(mesh);
											   }
										   });
								   }));
static const FScriptBodyRegistration SellAgain(TEXT("Shop.SellAgain"), MakeScriptBody([](const UQPUnlock*) { return true; }));

// The terminal of the base centre.

AQPSchematicManager* USampleRequests::GetManagerAtTerminal() const
{
	return HasOpen(Cast<AQPBuildableHubTerminal>(mOpened.Get())) ? AQPSchematicManager::Get(GetOwnerPlayerCharacter()) : nullptr;
}

void USampleRequests::Server_ChooseMilestone_Implementation(TSubclassOf<UQPSchematic> milestone)
{
	AQPSchematicManager* const manager = GetManagerAtTerminal();
	const bool isMilestone = milestone && UQPSchematic::GetType(milestone) == ESchematicType::EST_Milestone;
	if (manager && isMilestone && UQPSchematic::GetSchematicState(milestone, GetWorld()) == ESchematicState::ESS_Available)
	{
		manager->SetActiveSchematic(milestone);
	}
}

void USampleRequests::Server_PaySchematic_Implementation(TSubclassOf<UQPSchematic> schematic)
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

void USampleRequests::Server_LaunchShip_Implementation()
{
	AQPSchematicManager* const manager = GetManagerAtTerminal();
	if (manager && manager->IsShipAtTradingPost())
	{
		manager->LaunchShip(GetOwnerPlayerCharacter());
	}
}

// Exchange sink, shop and delivery tower.

void USampleRequests::Server_ClaimCoupons_Implementation(int32 count)
{
	AQPBuildableResourceSink* const sink = Cast<AQPBuildableResourceSink>(mOpened.Get());
	if (HasOpen(sink))
	{
		sink->ClaimCoupons(count);
	}
}

void USampleRequests::Server_BuyInShop_Implementation(const TArray<TSubclassOf<UQPSchematic>>& schematics)
{
	constexpr int32 MaxAtOnce = 100;
	AQPBuildableResourceSinkShop* const shop = Cast<AQPBuildableResourceSinkShop>(mOpened.Get());
	const bool isOfShop = !schematics.IsEmpty() && schematics.Num() <= MaxAtOnce &&
						  !schematics.ContainsByPredicate([](TSubclassOf<UQPSchematic> schematic)
							  { return !schematic || UQPSchematic::GetType(schematic) != ESchematicType::EST_ResourceSink; });
	if (HasOpen(shop) && isOfShop)
	{
		shop->PurchaseResourceSinkSchematics(GetOwnerPlayerCharacter()->GetInventory(), schematics);
	}
}

void USampleRequests::Server_SendDelivery_Implementation()
{
	constexpr float SecondsOnTheWay = 5.f;
	AQPBuildableSpaceElevator* const tower = Cast<AQPBuildableSpaceElevator>(mOpened.Get());
	if (HasOpen(tower) && tower->GetSpaceElevatorState() == ESpaceElevatorState::ESES_Load && tower->IsReadyToUpgrade())
	{
		tower->SetSpaceElevatorState(ESpaceElevatorState::ESES_Seal, GetOwnerPlayerController());
		tower->SetSpaceElevatorState(ESpaceElevatorState::ESES_Send, GetOwnerPlayerController());
		tower->StartSpaceElevatorUpgradeTimer(SecondsOnTheWay);
	}
}
