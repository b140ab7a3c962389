#include "Async/TaskGraphInterfaces.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPSubsystemClasses.h"
#include "Interface/QPGameUI.h"
#include "ProgressingPlayers.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPBuildableMAM.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableResourceSinkShop.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPHardDrive.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStartingPod.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "ScreenKeys.h"
#include "TestPlayer.h"

/**
 * Two players play from the landing to the last phase with the buttons of their windows. After each stage, both clients have to agree. In
 * the second run, the game is saved and loaded after each stage, and also in the middle of long stages.
 */
class WholeGame : public FProgressingPlayersTest, public testing::WithParamInterface<bool>
{
protected:
	static void SetUpTestSuite()
	{
		FJoinedPlayersTest::SetUpTestSuite();
		GetMutableDefault<UQPSubsystemClasses>()->mTutorialIntroManagerClass =
			LoadSample<AQPTutorialIntroManager>(TEXT("Progression/BP_ArrivalManager"));
	}
	static void TearDownTestSuite() { GetMutableDefault<UQPSubsystemClasses>()->ReloadConfig(); }

	static TSubclassOf<UQPSchematic> Find(const TCHAR* name)
	{
		return LoadSample<UQPSchematic>(*(FString(TEXT("Progression/")) + name));
	}
	template <typename T>
	T* Find() const
	{
		return *TActorIterator<T>(Bench.Server);
	}
	void Give(const FNetMachine& client, const TCHAR* item, int32 count) const
	{
		const int32 added =
			OnServer(client)->GetInventory()->AddStack(FInventoryStack(count, LoadSample<UQPItemDescriptor>(item)), true);
		EXPECT_EQ(added, count) << testing::PrintToString(FString(item));
	}
	/** Closes the open window, and opens that of the only building of this type. */
	template <typename T>
	void OpenWindow(const FNetMachine& client)
	{
		if (GetController(client)->GetGameUI()->HasActiveInteractWidget())
		{
			client.GetScreen().Tap(EKeys::Escape);
			Bench.Step(8);
		}
		OpenThing(Bench, client, Find<T>());
	}
	void Press(const FNetMachine& client, const TCHAR* words, TSubclassOf<UQPSchematic> schematic = nullptr)
	{
		PressOnScreen(
			Bench, client, schematic ? words + UQPSchematic::GetSchematicDisplayName(schematic).ToString() : FString(words));
	}
	AQPSchematicManager& Schematics(UWorld* world) const { return *AQPSchematicManager::Get(world); }
	AQPResearchManager& Research(UWorld* world) const { return *AQPResearchManager::Get(world); }

	/** Describes the progress of the players, as the server or a client knows it. */
	static FString Describe(UWorld* world)
	{
		TArray<TSubclassOf<UQPSchematic>> owned;
		AQPSchematicManager::Get(world)->GetAllPurchasedSchematics(owned);
		TArray<FString> names;
		for (const TSubclassOf<UQPSchematic>& schematic : owned)
		{
			names.Add(GetNameSafe(schematic));
		}
		names.Sort();
		const AQPResourceSinkSubsystem* const sink = AQPResourceSinkSubsystem::Get(world);
		return FString::Printf(TEXT("%s; %d slots, %s, %d coupons, %lld points, level %d"), *FString::Join(names, TEXT(" ")),
			AQPUnlockSubsystem::Get(world)->GetNumTotalInventorySlots(),
			*GetNameSafe(AQPGamePhaseManager::Get(world)->GetCurrentGamePhase()), sink->GetNumCoupons(),
			sink->GetNumTotalPoints(EResourceSinkTrack::RST_Default), AQPTutorialIntroManager::Get(world)->GetTradingPostLevel());
	}
	void EndStage(const TCHAR* name)
	{
		SCOPED_TRACE(testing::PrintToString(FString(name)));
		const auto isSame = [&] { return Describe(Ann) == Describe(Bench.Server) && Describe(Ben) == Describe(Bench.Server); };
		EXPECT_TRUE(Bench.StepUntil(isSame)) << testing::PrintToString(Describe(Ann)) << "\n"
											 << testing::PrintToString(Describe(Ben)) << "\n"
											 << testing::PrintToString(Describe(Bench.Server));
		SaveAndLoad();
	}
	void SaveAndLoad()
	{
		if (!GetParam())
		{
			return;
		}
		Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Stage"));
		WaitForBackgroundTasks();
		Bench.Server.Browse(TEXT("memory://FlatGround?listen?loadgame=Stage"));
		Bench.Server->GetGameState<AQPGameState>()->SetCheatNoPower(true);
		for (FNetMachine* const client : {&Ann, &Ben})
		{
			// Without the host, the clients return to the menu first.
			ASSERT_TRUE(Bench.StepUntil([&] { return client->GetWorld() && !client->GetWorld()->GetNetDriver(); }, 120.f));
			const FString name = client == &Ann ? TEXT("Ann") : TEXT("Ben");
			client->GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(*name));
			client->Browse(FString::Printf(TEXT("memory://127.0.0.1:%d?Name="), FURL::DefaultPort) + name);
			ASSERT_TRUE(Bench.StepUntil(
				[&]
				{
					UWorld* const world = client->GetWorld();
					return world && world->GetNetDriver() && GetBody(*client) && !GetController(*client)->IsRespawning() &&
						   Bench.HasCommonActors(*client);
				}));
		}
	}
};

TEST_P(WholeGame, CanBeFinishedByTwoPlayers)
{
	// Ann arrives in the pod, and Ben on foot.
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return !GetBody(Ann)->IsPlayingIntroSequence() && !OnServer(Ann)->IsPlayingIntroSequence(); }, 20.f));
	IQPDismantleInterface::Execute_Dismantle(Find<AQPStartingPod>());
	EndStage(TEXT("pod"));

	Build<AQPBuildableHubTerminal>(TEXT("Building/Build_Terminal"), FVector(2000, 0, 0));
	OpenWindow<AQPBuildableHubTerminal>(Ann);
	OpenWindow<AQPBuildableHubTerminal>(Ben);
	for (int32 level = 1; level <= AQPTutorialIntroManager::MaxTradingPostLevel; ++level)
	{
		const FNetMachine& buyer = level % 2 ? Ann : Ben;
		const TSubclassOf<UQPSchematic> upgrade = Find(*FString::Printf(TEXT("Upgrade_%d"), level));
		for (const FItemAmount& price : UQPSchematic::GetCost(upgrade))
		{
			OnServer(buyer)->GetInventory()->AddStack(FInventoryStack(price.Amount, price.ItemClass));
		}
		Press(buyer, TEXT("Buy "), upgrade);
		EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ann).IsSchematicPurchased(upgrade); })) << level;
	}
	EndStage(TEXT("upgrades"));

	OpenWindow<AQPBuildableHubTerminal>(Ann);
	OpenWindow<AQPBuildableHubTerminal>(Ben);
	const TSubclassOf<UQPSchematic> milestone = Find(TEXT("Milestone_Satchels"));
	Press(Ann, TEXT("Choose "), milestone);
	Press(Ann, TEXT("Pay "), milestone);
	Press(Ben, TEXT("Pay "), milestone);
	EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ben).IsSchematicPaidOff(milestone); }));
	Press(Ben, TEXT("Send ship"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ben).IsSchematicPurchased(milestone); }));
	SaveAndLoad();
	EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ann).IsShipAtTradingPost(); }));
	EndStage(TEXT("milestone"));

	Give(Ben, TEXT("Items/Desc_IronOre"), 10);
	const TSubclassOf<UQPSchematic> iron = Find(TEXT("Research_Iron")), disk = Find(TEXT("Research_DataDisk"));
	Build<AQPBuildableMAM>(TEXT("Progression/Build_ResearchDesk"), FVector(2000, -3000, 0));
	OpenWindow<AQPBuildableMAM>(Ben);
	Press(Ben, TEXT("Research "), iron);
	EXPECT_TRUE(Bench.StepUntil([&] { return Research(Ann).IsResearchBeingConducted(iron); }));
	SaveAndLoad();
	EXPECT_TRUE(Bench.StepUntil([&] { return Research(Ann).IsResearchComplete(iron); }));
	OpenWindow<AQPBuildableMAM>(Ann);
	Press(Ann, TEXT("Claim "), iron);
	EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ben).IsSchematicPurchased(iron); }));
	EndStage(TEXT("research"));

	Give(Ann, TEXT("Progression/Desc_DataDisk"), 1);
	OpenWindow<AQPBuildableMAM>(Ann);
	Press(Ann, TEXT("Research "), disk);
	EXPECT_TRUE(Bench.StepUntil([&] { return Research(Ben).IsResearchComplete(disk); }));
	OpenWindow<AQPBuildableMAM>(Ben);
	Press(Ben, TEXT("Claim "), disk);
	TArray<UQPHardDrive*> drives;
	const auto hasDrive = [&]
	{
		drives.Reset();
		Research(Ben).GetUnclaimedHardDrives(drives);
		return drives.Num() == 1;
	};
	ASSERT_TRUE(Bench.StepUntil(hasDrive));
	SaveAndLoad();
	ASSERT_TRUE(Bench.StepUntil(hasDrive));
	OpenWindow<AQPBuildableMAM>(Ben);
	Press(Ben, TEXT("Show others"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !drives[0]->HasReroll(); }));
	TArray<TSubclassOf<UQPSchematic>> offered;
	drives[0]->GetSchematics(offered);
	ASSERT_FALSE(offered.IsEmpty());
	Press(Ben, TEXT("Keep "), offered[0]);
	EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ann).IsSchematicPurchased(offered[0]); }));
	EndStage(TEXT("data disk"));

	AQPBuildableResourceSink* const sink =
		Build<AQPBuildableResourceSink>(TEXT("Progression/Build_ExchangeSink"), FVector(2000, 3000, 0));
	Build<AQPBuildableResourceSinkShop>(TEXT("Progression/Build_VoucherShop"), FVector(2000, 5000, 0));
	Feed(*sink, 0, TEXT("Items/Desc_PlateFrame"), 10);
	Feed(*sink, 1, TEXT("Items/Desc_PlateFrame"), 10);
	EXPECT_TRUE(Bench.StepUntil([&] { return AQPResourceSinkSubsystem::Get(Ann.GetWorld())->GetNumCoupons() == 1; }, 30.f));
	EndStage(TEXT("sink"));
	OpenWindow<AQPBuildableResourceSink>(Ann);
	Press(Ann, TEXT("Print vouchers"));
	UQPInventoryComponent* const coupons = Find<AQPBuildableResourceSink>()->GetCouponInventory();
	EXPECT_TRUE(Bench.StepUntil([&] { return !coupons->IsEmpty(); }));
	Press(Ann, TEXT("Take Voucher"));
	EXPECT_TRUE(Bench.StepUntil([&] { return coupons->IsEmpty(); }));
	OpenWindow<AQPBuildableResourceSinkShop>(Ann);
	Press(Ann, TEXT("Buy "), Find(TEXT("Shop_Starter")));
	EXPECT_TRUE(Bench.StepUntil([&] { return Schematics(Ben).IsSchematicPurchased(Find(TEXT("Shop_Starter"))); }));
	EndStage(TEXT("shop"));

	AQPBuildableSpaceElevator* const tower =
		Build<AQPBuildableSpaceElevator>(TEXT("Building/Build_DeliveryTower"), FVector(2000, 9000, 0));
	Feed(*tower, 0, TEXT("Items/Desc_IronPlate"), 50);
	Feed(*tower, 1, TEXT("Items/Desc_PlateFrame"), 15);
	for (const TCHAR* const phase : {TEXT("Phase_Building"), TEXT("Phase_Growing"), TEXT("Phase_Thriving")})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return Find<AQPBuildableSpaceElevator>()->IsReadyToUpgrade(); }, 20.f));
		OpenWindow<AQPBuildableSpaceElevator>(Ben);
		Press(Ben, TEXT("Send delivery"));
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return Find<AQPBuildableSpaceElevator>()->GetSpaceElevatorState() == ESpaceElevatorState::ESES_Send; }));
		SaveAndLoad();
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return GetNameSafe(AQPGamePhaseManager::Get(Ann.GetWorld())->GetCurrentGamePhase()) == phase; }, 20.f));
		EndStage(phase);
	}
	EXPECT_TRUE(AQPGamePhaseManager::Get(Ben.GetWorld())->GetGameIsCompleted());

	// Both runs have to end with the same progress.
	static FString other;
	FString end = Describe(Ann);
	end.ReplaceInline(*GetNameSafe(offered[0]), TEXT("one of two"));
	EXPECT_TRUE(other.IsEmpty() || other == end) << testing::PrintToString(other) << "\n" << testing::PrintToString(end);
	other = end;
}

INSTANTIATE_TEST_SUITE_P(, WholeGame, testing::Bool());
