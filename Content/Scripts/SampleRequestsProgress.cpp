// How players get on: what they ask at the buildings of progression.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPSchematic.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPUnlock.h"
#include "SampleRequests.h"
#include "SampleTreeNode.h"

static const FScriptBodyRegistration GetNodeSchematic(
	TEXT("Tree.GetSchematic"), MakeScriptBody([](const USampleTreeNode* node) { return node->Schematic; }));
static const FScriptBodyRegistration SellAgain(TEXT("Shop.SellAgain"), MakeScriptBody([](const UQPUnlock*) { return true; }));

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
		tower->StartLocalUpgradeTimer(SecondsOnTheWay);
	}
}
