#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "EngineUtils.h"
#include "Machines/QPBuildableManufacturer.h"
#include "ProgressingPlayers.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPMessage.h"
#include "Progression/QPProjectAssembly.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleGoals.h"
#include "ScreenKeys.h"

namespace
{
	class GamePhases : public FProgressingPlayersTest
	{
	protected:
		AQPGamePhaseManager& Get(UWorld* world) const { return *AQPGamePhaseManager::Get(world); }
		/** Returns the current phase. Empty if the server and the clients do not agree. */
		FString GetPhase() const
		{
			const FString phase = GetNameSafe(Get(Bench.Server).GetCurrentGamePhase());
			return phase == GetNameSafe(Get(Ann).GetCurrentGamePhase()) && phase == GetNameSafe(Get(Ben).GetCurrentGamePhase())
					   ? phase
					   : FString();
		}
		bool Reach(const TCHAR* phase, float seconds)
		{
			return Bench.StepUntil([&] { return GetPhase() == phase; }, seconds);
		}
	};
}

TEST_F(GamePhases, PlayersCanDeliverEachPhaseInTurn)
{
	AQPBuildableSpaceElevator* const tower =
		Build<AQPBuildableSpaceElevator>(TEXT("Building/Build_DeliveryTower"), FVector(5000, 0, 0));
	EXPECT_TRUE(Reach(TEXT("Phase_Settling"), 5.f));
	EXPECT_TRUE(Bench.StepUntil([&] { return Ben->GetGameState<AQPGameState>()->IsSpaceElevatorBuilt(); })) << "for the goals";
	USampleProgressRequests& ann = Open(Ann, tower);
	USampleProgressRequests& ben = Open(Ben, tower);
	ann.Server_SendDelivery();
	Bench.Settle(Second);
	EXPECT_EQ(tower->GetSpaceElevatorState(), ESpaceElevatorState::ESES_Load) << "not paid yet";

	Feed(*tower, 0, TEXT("Items/Desc_IronPlate"), 60);
	Feed(*tower, 1, TEXT("Items/Desc_PlateFrame"), 20);
	EXPECT_TRUE(Bench.StepUntil([&] { return tower->IsReadyToUpgrade(); }, 10.f));
	ann.Server_SendDelivery();
	ben.Server_SendDelivery();
	const auto isUnderWay = [&](const FNetMachine& client)
	{ return Bench.FindCopy(client, tower)->GetSpaceElevatorUpgradeTimer() > 0.f; };
	EXPECT_TRUE(Bench.StepUntil([&] { return isUnderWay(Ann) && isUnderWay(Ben); }));
	EXPECT_TRUE(Reach(TEXT("Phase_Building"), 10.f));
	EXPECT_TRUE(Bench.StepUntil([&] { return tower->IsReadyToUpgrade(); }, 10.f));
	ben.Server_SendDelivery();
	EXPECT_TRUE(Reach(TEXT("Phase_Growing"), 10.f));
	EXPECT_TRUE(Get(Ben).GetTargetGamePhase());
	EXPECT_TRUE(Bench.StepUntil([&] { return tower->IsReadyToUpgrade(); }, 10.f));
	// Somebody has sealed the tower and left.
	tower->SetSpaceElevatorState(ESpaceElevatorState::ESES_Seal, nullptr);
	ann.Server_SendDelivery();
	EXPECT_TRUE(Reach(TEXT("Phase_Thriving"), 10.f));
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ann).GetGameIsCompleted() && Get(Ben).GetGameIsCompleted(); }));
	EXPECT_TRUE(AQPStorySubsystem::Get(Bench.Server)
					->GetAllPlayedMessages()
					.Contains(LoadObject<UQPMessage>(nullptr, TEXT("/Game/Progression/Message_Sealed.Message_Sealed"))));

	// Exactly the required number of parts was used. The rest stays, because the last phase needs no more.
	const auto count = [&](const TCHAR* item)
	{
		const TSubclassOf<UQPItemDescriptor> type = LoadSample<UQPItemDescriptor>(item);
		int32 sum = tower->GetInputInventory()->GetNumItems(type);
		for (const AQPBuildableStorage* const container : TActorRange<AQPBuildableStorage>(Bench.Server))
		{
			sum += container->GetStorageInventory()->GetNumItems(type);
		}
		return sum;
	};
	EXPECT_EQ(count(TEXT("Items/Desc_IronPlate")), 10);
	EXPECT_EQ(count(TEXT("Items/Desc_PlateFrame")), 5);
}

TEST_F(GamePhases, OnlyPlayersAtTheTowerCanSealIt)
{
	AQPBuildableSpaceElevator* const tower =
		Build<AQPBuildableSpaceElevator>(TEXT("Building/Build_DeliveryTower"), FVector(5000, 0, 0));
	Open(Ann, tower);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ben, tower) != nullptr; }));
	Bench.FindCopy(Ben, tower)->SetSpaceElevatorState(ESpaceElevatorState::ESES_Send, Ann.GetController());
	Bench.FindCopy(Ben, tower)->StartSpaceElevatorUpgradeTimer(5.f);
	Bench.Settle(Second);
	EXPECT_EQ(tower->GetSpaceElevatorState(), ESpaceElevatorState::ESES_Load);
	EXPECT_EQ(tower->GetSpaceElevatorUpgradeTimer(), 0.f);
	Bench.FindCopy(Ann, tower)->SetSpaceElevatorState(ESpaceElevatorState::ESES_Seal, Ann.GetController());
	EXPECT_TRUE(
		Bench.StepUntil([&] { return Bench.FindCopy(Ben, tower)->GetSpaceElevatorState() == ESpaceElevatorState::ESES_Seal; }));
	Bench.FindCopy(Ann, tower)->SetSpaceElevatorState(ESpaceElevatorState(3), Ann.GetController());
	Bench.Settle(Second);
	EXPECT_EQ(tower->GetSpaceElevatorState(), ESpaceElevatorState::ESES_Seal) << "there is no such state";
}

TEST_F(GamePhases, KeepLaunchValuesThatTheServerStores)
{
	AQPBuildableSpaceElevator* const tower =
		Build<AQPBuildableSpaceElevator>(TEXT("Building/Build_DeliveryTower"), FVector(5000, 0, 0));
	tower->StoreProjectAssemblyLaunchSequenceValues({{.Key = 3, .Value = 7}});
	FProjectAssemblyLaunchSequenceValue stored;
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ann).GetProjectAssemblyLaunchSequenceValue(3, stored); }));
	EXPECT_EQ(stored.Value, 7);
}

TEST_F(GamePhases, OnlyGoForward)
{
	AQPGamePhaseManager& phases = Get(Bench.Server);
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	EXPECT_EQ(phases.PayOffOnTargetGamePhase(FItemAmount(plate, 15)), 15);
	EXPECT_EQ(phases.PayOffOnTargetGamePhase(FItemAmount(plate, 15)), 5);
	EXPECT_EQ(phases.PayOffOnTargetGamePhase(FItemAmount(plate, 15)), 0);
	const AQPSchematicManager& schematics = *AQPSchematicManager::Get(Bench.Server.GetWorld());
	EXPECT_TRUE(schematics.IsTechTierLocked(1)) << "players have not finished the onboarding";
	AQPTutorialIntroManager::Get(Bench.Server)->CompleteTutorial();
	EXPECT_FALSE(schematics.IsTechTierLocked(1));
	EXPECT_TRUE(schematics.IsTechTierLocked(2));
	EXPECT_TRUE(phases.SetGamePhaseFromGamePhaseIndex(2));
	EXPECT_FALSE(schematics.IsTechTierLocked(3));
	EXPECT_FALSE(phases.SetGamePhaseFromGamePhaseIndex(2));
	EXPECT_FALSE(phases.SetGamePhaseFromGamePhaseIndex(1));
	EXPECT_FALSE(phases.SetGamePhaseFromGamePhaseIndex(4));
	EXPECT_TRUE(Reach(TEXT("Phase_Growing"), 5.f));
	EXPECT_EQ(phases.GetGamePhaseForTechTier(2), EGamePhase::EGP_MidGame);
	EXPECT_EQ(phases.GetGamePhaseForTechTier(9), EGamePhase::EGP_NA);
	EXPECT_EQ(AQPGamePhaseManager::GetCurrentAndRemainingGamePhases(Bench.Server.GetWorld()).Num(), 2);
}

TEST_F(GamePhases, GoalsRequireAutomatedProduction)
{
	const USampleGoals* const goals = LoadObject<USampleGoals>(nullptr, TEXT("/Game/Progression/Goals.Goals"));
	const UQPGamePhase* const phase = LoadObject<UQPGamePhase>(nullptr, TEXT("/Game/Progression/Phase_Building.Phase_Building"));
	ASSERT_TRUE(goals && phase);
	const FSampleGoal* const first = goals->FindNext(*Ann.GetWorld(), *phase);
	const auto isDone = [&] { return goals->FindNext(*Ann.GetWorld(), *phase) != first; };
	Build<AQPBuildable>(TEXT("Machines/Build_GroundDrill"), FVector(3000, 0, 0));
	auto* const smelter = Build<AQPBuildableManufacturer>(TEXT("Machines/Build_SmallSmelter"), FVector(5000, 0, 0));
	smelter->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_ForgeIngot")));
	Bench.Step(64);
	EXPECT_FALSE(isDone()) << "only hands feed it";
	AQPGameState& state = *Bench.Server->GetGameState<AQPGameState>();
	state.SetCheatNoPower(false);
	Feed(*smelter, 0, TEXT("Items/Desc_IronOre"), 10);
	Bench.Step(64);
	EXPECT_FALSE(isDone()) << "it has no power";
	state.SetCheatNoPower(true);
	EXPECT_TRUE(Bench.StepUntil(isDone));
}

TEST_F(GamePhases, HudSaysWhatIsLeftAfterTheLastPhase)
{
	AQPSchematicManager& schematics = *AQPSchematicManager::Get(Bench.Server.GetWorld());
	AQPTutorialIntroManager::Get(Bench.Server)->CompleteTutorial();
	Get(Bench.Server).SetGameIsCompleted();
	for (const ESchematicType type : {ESchematicType::EST_Milestone, ESchematicType::EST_MAM, ESchematicType::EST_ResourceSink})
	{
		schematics.UnlockAllSchematicsOfType(type, false);
	}
	ExpectOnScreen(Bench, Ann, TEXT("You have completed the last phase. Voucher Shop: "));
	TArray<TSubclassOf<UQPSchematic>> wares;
	schematics.GetAvailableNonPurchasedSchematicsOfTypes({ESchematicType::EST_ResourceSink}, wares);
	schematics.GiveAccessToSchematics(wares, OnServer(Ann));
	ExpectOnScreen(Bench, Ann, TEXT("the last phase and everything else"));
	ExpectOnScreen(Bench, Ben, TEXT("Voucher Shop: "));
	// Without its recipe, players cannot build the shop.
	AQPRecipeManager::Get(Ben.GetWorld())->ResetAllRecipes();
	ExpectOnScreen(Bench, Ben, TEXT("the last phase and everything else"));
}

namespace
{
	TArray<const UWorld*> Arrivals;
	void NoteArrival(AQPProjectAssembly* work)
	{
		Arrivals.Add(work->GetWorld());
		work->OnTargetReached_Implementation();
	}
	const FScriptBodyRegistration NotesArrival(TEXT("Test.NoteArrival"), MakeScriptBody(&NoteArrival));

	struct FWork : FContentFolder
	{
		FWork() : FContentFolder(TEXT("/Work/"))
		{
			Write(TEXT("Work.json"), R"({ "Work": { "parent": "/Game/Progression/BP_SkyWork",
				"events": { "OnTargetReached": "Test.NoteArrival" } } })");
		}
	};
	class SkyWork : private FWork, public GamePhases
	{
	};
}

TEST_F(SkyWork, ArrivesOnceOnEachMachine)
{
	const AActor* const work = Bench.Server->SpawnActor<AActor>(
		LoadClass<AActor>(nullptr, TEXT("/Work/Work.Work_C")), FVector(0, 0, 100000), FRotator::ZeroRotator);
	Bench.Settle(Second);
	Arrivals.Empty();
	for (const double x : {5000., 9000.})
	{
		// Ben learns about the second movement only after its end.
		Bench.HoldActor(Ben, work, x == 9000.);
		Build<AQPBuildableSpaceElevator>(TEXT("Building/Build_DeliveryTower"), FVector(x, 0, 0));
		Bench.Settle(3 * Second);
	}
	Bench.HoldActor(Ben, work, false);
	Bench.Settle(Second);
	for (const UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld(), Ben.GetWorld()})
	{
		EXPECT_EQ(Arrivals.FilterByPredicate([world](const UWorld* other) { return other == world; }).Num(), 2);
	}
}
