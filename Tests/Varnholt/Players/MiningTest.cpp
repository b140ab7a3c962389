#include "Components/SkeletalMeshComponent.h"
#include "Core/TestHooks.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPPortableMinerDispenser.h"
#include "Equipment/QPResourceMiner.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Resources/QPPortableMiner.h"
#include "Resources/QPResourceDeposit.h"
#include "SampleContent.h"
#include "SampleRequests.h"

namespace
{
	/** Ann stands in front of a resource node and looks down at it. Ben watches. */
	class Mining : public FJoinedPlayersTest
	{
	protected:
		template <typename T>
		T* Place(const TCHAR* name) const
		{
			const FString path = FString::Printf(TEXT("/Game/World/%s.%s_C"), name, name);
			AQPCharacterPlayer* const body = GetServerBody();
			const FVector ground = body->GetActorLocation() - FVector(0, 0, body->GetDefaultHalfHeight());
			return Bench.Server->SpawnActor<T>(LoadClass<T>(nullptr, *path), ground, FRotator::ZeroRotator);
		}
		AQPCharacterPlayer* GetServerBody() const
		{
			return CastChecked<AQPCharacterPlayer>(Bench.GetConnection(Ann)->PlayerController->GetPawn());
		}
		bool IsLookingAt(AActor* thing)
		{
			GetController(Ann)->SetControlRotation(FRotator(-80, 0, 0));
			return Bench.StepUntil(
				[&]
				{
					const AActor* const seen = GetBody(Ann)->GetBestUsableActor();
					return seen && seen == Bench.FindCopy(Ann, thing);
				});
		}
		int32 CountMined(const AQPResourceNode* node) const
		{
			return GetServerBody()->GetInventory()->GetNumItems(node->GetResourceClass());
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(Mining, LastsAsLongAsTheKeyIsHeld)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	ASSERT_TRUE(IsLookingAt(iron));
	AQPResourceMiner* const pick = GetServerBody()->GetActiveResourceMiner();
	const auto isSeenMining = [&](const FNetMachine& client)
	{
		const AQPResourceMiner* const copy = Bench.FindCopy(client, pick);
		return copy && copy->IsEquipped() && copy->GetMiningResourceNode() == Bench.FindCopy(client, iron);
	};
	Ann.GetScreen().Press(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return pick->IsMining() && isSeenMining(Ann) && isSeenMining(Ben); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return CountMined(iron) == 2 * iron->GetNumResourcesPerExtract(); }, 8.f));
	Ann.GetScreen().Release(EKeys::E);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return !pick->IsMining() && !pick->IsEquipped() && !isSeenMining(Ann) && !isSeenMining(Ben); }));
	EXPECT_EQ(CountMined(iron), 2 * iron->GetNumResourcesPerExtract());
	// The tutorial waits for this number.
	EXPECT_EQ(AQPStatisticsSubsystem::Get(Bench.Server.GetWorld())
				  ->Stat_GetNumItemsPickedUp(iron->GetResourceClass(), FindOnServer(TEXT("Ann"))),
		CountMined(iron));
}

TEST_F(Mining, StopsWhenTheKeyIsReleasedDespiteLag)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	AQPResourceMiner* const pick = GetServerBody()->GetActiveResourceMiner();
	const auto isPutAway = [&](const AQPResourceMiner* tool) { return !tool->IsMining() && !tool->IsEquipped(); };
	for (const bool arrivesUnequipped : {false, true})
	{
		ASSERT_TRUE(IsLookingAt(iron));
		Bench.Network.SetConditions({.Delay = 0.2f});
		Bench.HoldActor(Ann, GetServerBody(), arrivesUnequipped);
		Ann.GetScreen().Press(EKeys::E);
		Bench.Step(arrivesUnequipped ? Second : 2);
		Ann.GetScreen().Release(EKeys::E);
		EXPECT_TRUE(Bench.StepUntil([&] { return pick->IsMining() || arrivesUnequipped; }));
		Bench.Step(Second);
		Bench.HoldActor(Ann, GetServerBody(), false);
		Bench.Step(2 * Second);
		EXPECT_TRUE(isPutAway(pick)) << arrivesUnequipped;
		EXPECT_TRUE(isPutAway(Bench.FindCopy(Ann, pick))) << arrivesUnequipped;
	}
}

/** Swings and mining cycles have separate timers, and frames do not end exactly with them. */
TEST_F(Mining, GivesResourcesForEachSwing)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	ASSERT_TRUE(IsLookingAt(iron));
	Ann.GetScreen().Press(EKeys::E);
	Bench.Step(600, 0.0167f);
	EXPECT_EQ(CountMined(iron), 3 * iron->GetNumResourcesPerExtract());

	// Nobody mines what does not fit into the inventory.
	const TSubclassOf<UQPItemDescriptor> stilts = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_SpringBoots"));
	GetServerBody()->GetInventory()->Empty();
	GetServerBody()->GetInventory()->AddStack(FInventoryStack(100, stilts), true);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetServerBody()->GetActiveResourceMiner()->IsMining(); }, 5));
}

/** Calls that were delayed arrive late, and shortly before the next ones. */
TEST_F(Mining, ContinuesAfterAConnectionDelay)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	ASSERT_TRUE(IsLookingAt(iron));
	Ann.GetScreen().Press(EKeys::E);
	// The third swing is delayed.
	Bench.Step(32 * 9);
	Bench.Network.SetConditions({.Delay = 1.5f});
	Bench.Step(32);
	Bench.Network.SetConditions(FLineConditions());
	Bench.Step(32 * 4);
	EXPECT_TRUE(GetServerBody()->GetActiveResourceMiner()->IsMining());
}

/** After the death, the client's remaining calls about the tool are not reported as an attempt to cheat. */
TEST_F(Mining, DyingWithADrillIsNotReportedAsCheating)
{
	GetServerBody()
		->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_DrillCase"))));
	ASSERT_TRUE(Bench.StepUntil([&] { return Cast<AQPPortableMinerDispenser>(GetBody(Ann)->GetActiveEquipments().Last()); }));
	Ann.GetScreen().Press(EKeys::LeftMouseButton);
	Bench.Step(8);
	const FLogCapture log;
	GetServerBody()->GetHealthComponent()->Kill();
	Bench.Step(32);
	Ann.GetScreen().Release(EKeys::LeftMouseButton);
	Bench.Step(32);
	EXPECT_FALSE(GetBody(Ann)->IsAliveAndWell());
	EXPECT_FALSE(log.Contains(TEXT("Refused")));
}

TEST_F(Mining, IsNoFasterForManipulatedClients)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	ASSERT_TRUE(IsLookingAt(iron));
	AQPResourceMiner* const pick = GetBody(Ann)->GetActiveResourceMiner();
	for (int32 attempt = 0; attempt < 3; ++attempt)
	{
		// An altered client swings faster than possible. The server stops the mining, and the player begins again.
		Ann.GetScreen().Press(EKeys::E);
		EXPECT_TRUE(Bench.StepUntil([&] { return pick->IsMining(); }));
		for (int32 swing = 0; swing < 5; ++swing)
		{
			pick->ProcessEvent(pick->FindFunction(TEXT("Server_MiningCycleCompleted")), nullptr);
		}
		EXPECT_TRUE(Bench.StepUntil([&] { return !pick->IsMining(); }, 2.f));
		Ann.GetScreen().Release(EKeys::E);
		Bench.Step(4);
	}
	EXPECT_EQ(CountMined(iron), iron->GetNumResourcesPerExtract());
}

TEST_F(Mining, DepositsRunOut)
{
	AQPResourceDeposit* const stones = Place<AQPResourceDeposit>(TEXT("Deposit_Stone"));
	EXPECT_EQ(stones->GetResourceName().ToString(), TEXT("Stone"));
	ASSERT_TRUE(IsLookingAt(stones));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ben, stones); }));
	const AQPResourceDeposit* const copy = Bench.FindCopy(Ben, stones);
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetResourceClass() == stones->GetResourceClass(); }));
	const int32 amount = FCString::Atoi(*stones->GetResoucesLeftText().ToString());
	EXPECT_TRUE(amount >= 40 && amount <= 80) << amount;
	EXPECT_EQ(stones->GetNumResourcesPerExtract(), 6) << "twice as much as from a pure node";
	stones->ExtractResource(amount - 2);
	EXPECT_FALSE(stones->IsDepositEmpty());
	Ann.GetScreen().Press(EKeys::E);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return copy->IsDepositEmpty() && !GetBody(Ann)->GetActiveResourceMiner()->IsMining(); }, 5.f));
	EXPECT_EQ(CountMined(stones), 2);
	EXPECT_TRUE(copy->IsHidden());
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->GetBestUsableActor(); }))
		<< "there is nothing left to hold the key for";
}

TEST_F(Mining, DrillsFallWhenTheirDepositIsEmpty)
{
	AQPResourceDeposit* const stones = Place<AQPResourceDeposit>(TEXT("Deposit_Stone"));
	const FVector top(stones->GetActorLocation().X, stones->GetActorLocation().Y, stones->GetComponentsBoundingBox().Max.Z);
	AQPPortableMiner* const drill = Bench.Server->SpawnActor<AQPPortableMiner>(
		LoadClass<AQPPortableMiner>(nullptr, TEXT("/Game/Equipment/BP_HandDrill.BP_HandDrill_C")), top, FRotator::ZeroRotator);
	drill->SetExtractResourceNode(stones);
	stones->ExtractResource(FCString::Atoi(*stones->GetResoucesLeftText().ToString()) - 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ben, stones) && Bench.FindCopy(Ben, stones)->IsHidden(); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ben, drill)->GetActorLocation().Z < top.Z - 40; }));
}

TEST_F(Mining, HandPlacedDrillsMineOnTheirOwn)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	UQPInventoryComponentEquipment* const hands = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const TSubclassOf<UQPItemDescriptor> drillCase = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_DrillCase"));
	EXPECT_EQ(hands->AddStack(FInventoryStack(1, drillCase)), 1);
	hands->SetActiveIndex(0);
	// Meanwhile she takes off other equipment.
	UQPInventoryComponentEquipment* const back = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_BACK);
	EXPECT_EQ(back->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Parachute")))), 1);
	back->SetActiveIndex(0);
	Bench.Step(8);
	EXPECT_TRUE(GetServerBody()->GetEquipmentInSlot(EEquipmentSlot::ES_BACK));
	back->Empty();
	ASSERT_TRUE(IsLookingAt(iron));
	EXPECT_TRUE(Bench.StepUntil([&] { return Cast<AQPPortableMinerDispenser>(GetBody(Ann)->GetActiveEquipments().Last()); }));
	// An altered client asks for a place that is out of reach.
	struct
	{
		FVector Location;
		AQPResourceNode* Node;
	} far = {GetBody(Ann)->GetActorLocation() + FVector(2000, 0, 0), Bench.FindCopy(Ann, iron)};
	AQPEquipment* const inHands = GetBody(Ann)->GetActiveEquipments().Last();
	inHands->ProcessEvent(inHands->FindFunction(TEXT("Server_SpawnPortableMiner")), &far);
	Bench.Settle(8);
	EXPECT_TRUE(hands->IsSomethingOnIndex(0));
	AQPResourceNode* const oil = Place<AQPResourceNode>(TEXT("Node_RawOil"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, oil) != nullptr; }));
	far = {GetBody(Ann)->GetActorLocation(), Bench.FindCopy(Ann, oil)};
	inHands->ProcessEvent(inHands->FindFunction(TEXT("Server_SpawnPortableMiner")), &far);
	Bench.Settle(8);
	EXPECT_TRUE(hands->IsSomethingOnIndex(0)) << "a drill cannot mine oil";
	oil->Destroy();
	ASSERT_TRUE(IsLookingAt(iron));
	// Both players see where the drill would stand.
	const auto isPreviewShown = [&](const FNetMachine& player)
	{
		const AActor* const tool = Bench.FindCopy(player, GetServerBody()->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
		const USkeletalMeshComponent* const preview = tool ? tool->FindComponentByClass<USkeletalMeshComponent>() : nullptr;
		return preview && preview->IsVisible() && preview->bRenderCustomDepth && preview->CustomDepthStencilValue == 5;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return isPreviewShown(Ann) && isPreviewShown(Ben); }));
	Ann.GetScreen().Press(EKeys::LeftMouseButton);
	const auto findDrill = [](UWorld* world)
	{
		const TActorIterator<AQPPortableMiner> drill(world);
		return drill ? *drill : nullptr;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return findDrill(Ben) && findDrill(Ben)->IsProducing(); }));
	EXPECT_FALSE(hands->IsSomethingOnIndex(0));
	Bench.StepUntil([] { return false; }, 3.5f);
	TArray<FInventoryStack> returns;
	findDrill(Bench.Server)->GetDismantleInventoryReturns(returns);
	ASSERT_EQ(returns.Num(), 1);
	EXPECT_EQ(returns[0].NumItems, 3);

	// The drill stops when it is full.
	const int32 most = UQPItemDescriptor::GetStackSize(iron->GetResourceClass());
	UQPInventoryComponent* const output = findDrill(Bench.Server)->GetOutputInventory();
	output->AddStack(FInventoryStack(most - 4, iron->GetResourceClass()));
	EXPECT_TRUE(findDrill(Ben)->IsProducing());
	EXPECT_TRUE(Bench.StepUntil([&] { return !findDrill(Ben)->IsProducing(); }, 3.f));
	EXPECT_EQ(output->GetNumItems(iron->GetResourceClass()), most);

	// Ann opens the drill and takes it away with everything in it.
	ASSERT_TRUE(IsLookingAt(findDrill(Bench.Server)));
	Ann.GetScreen().Press(EKeys::E);
	const AActor* const copy = findDrill(Ann);
	USampleRequests* const requests = USampleRequests::Get(GetBody(Ann));
	EXPECT_TRUE(Bench.StepUntil([&] { return requests->GetOpened() == copy; }));
	requests->Server_PickUpDrill();
	EXPECT_TRUE(Bench.StepUntil([&] { return !findDrill(Ben); }));
	EXPECT_EQ(GetServerBody()->GetInventory()->GetNumItems(drillCase), 1);
	EXPECT_EQ(CountMined(iron), most);
}

TEST_F(Mining, DrillsArePlacedOnTheGroundDespiteOtherPlayers)
{
	AQPResourceNode* const iron = Place<AQPResourceNode>(TEXT("Node_Iron"));
	UQPInventoryComponentEquipment* const hands = GetServerBody()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_DrillCase"))));
	const FVector place = GetServerBody()->GetActorLocation();
	GetServerBody()->SetActorLocation(place - FVector(250, 0, 0));
	FindOnServer(TEXT("Ben"))->GetPawn()->SetActorLocation(place);
	Bench.Step(32);
	GetController(Ann)->SetControlRotation((place - FVector(0, 0, 70) - GetBody(Ann)->GetPawnViewLocation()).Rotation());
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetBestUsableActor() == Bench.FindCopy(Ann, iron); }));
	Ann.GetScreen().Tap(EKeys::LeftMouseButton);
	Bench.Settle(16);
	const TActorIterator<AQPPortableMiner> drill(Bench.Server);
	ASSERT_TRUE(drill);
	EXPECT_NEAR(drill->GetActorLocation().Z, iron->GetActorLocation().Z, 10);
}
