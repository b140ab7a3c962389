#include "Components/StaticMeshComponent.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Equipment/QPTapeData.h"
#include "Player/QPEmote.h"
#include "ProgressingPlayers.h"
#include "Progression/QPBuildableMAM.h"
#include "Progression/QPHardDrive.h"
#include "Progression/QPResearchMachine.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResearchManagerRemoteCallObject.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Resources/QPResourceDescriptor.h"

namespace
{
	class Research : public FProgressingPlayersTest
	{
	protected:
		AQPResearchManager& Get(UWorld* world) const { return *AQPResearchManager::Get(world); }
		static TSubclassOf<UQPSchematic> Schematic(const TCHAR* name)
		{
			return LoadSample<UQPSchematic>(*(FString(TEXT("Progression/")) + name));
		}
		static TSubclassOf<UQPResearchTree> Tree(const TCHAR* name)
		{
			return LoadSample<UQPResearchTree>(*(FString(TEXT("Progression/")) + name));
		}
		void Give(const FNetMachine& client, const TCHAR* item, int32 count) const
		{
			OnServer(client)->GetInventory()->AddStack(FInventoryStack(count, LoadSample<UQPItemDescriptor>(item)));
		}
		int32 Count(const FNetMachine& client, const TCHAR* item) const
		{
			return OnServer(client)->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(item));
		}
		void Start(const FNetMachine& client, const TCHAR* schematic, const TCHAR* tree = nullptr) const
		{
			Get(client).InitiateResearch(client.GetController(), Schematic(schematic), tree ? Tree(tree) : nullptr);
		}
		bool IsKnown(const TCHAR* schematic) const
		{
			return AQPSchematicManager::Get(Ann.GetWorld())->IsSchematicPurchased(Schematic(schematic)) &&
				   AQPSchematicManager::Get(Ben.GetWorld())->IsSchematicPurchased(Schematic(schematic));
		}
	};
}

TEST_F(Research, IsPaidOnceAndAnyPlayerCanClaimIt)
{
	Give(Ann, TEXT("Items/Desc_IronOre"), 25);
	Give(Ben, TEXT("Items/Desc_IronOre"), 25);
	Give(Ben, TEXT("Items/Desc_IronPlate"), 10);
	const int32 plates = Count(Ben, TEXT("Items/Desc_IronPlate"));
	const AQPBuildable* const firstDesk = Build<AQPBuildableMAM>(TEXT("Progression/Build_ResearchDesk"), FVector(1000, 1000, 0));
	// Both players start the same research in one frame.
	Start(Ann, TEXT("Research_Iron"), TEXT("Tree_Iron"));
	Start(Ben, TEXT("Research_Iron"), TEXT("Tree_Iron"));
	const auto getTimeLeft = [&](UWorld* world)
	{ return Get(world).GetOngoingResearchTimeLeft(Schematic(TEXT("Research_Iron"))); };
	EXPECT_TRUE(Bench.StepUntil([&] { return getTimeLeft(Bench.Server) > 0; }));
	EXPECT_NEAR(getTimeLeft(Bench.Server), 5, 0.5);
	EXPECT_TRUE(firstDesk->FindComponentByClass<UQPResearchMachine>()->GetResearchMeshComponent()->GetStaticMesh());
	EXPECT_TRUE(Bench.StepUntil([&] { return getTimeLeft(Ann.GetWorld()) > 0 && getTimeLeft(Ben.GetWorld()) > 0; }));
	EXPECT_EQ(Count(Ann, TEXT("Items/Desc_IronOre")) + Count(Ben, TEXT("Items/Desc_IronOre")), 40);
	EXPECT_NEAR(getTimeLeft(Ann.GetWorld()), getTimeLeft(Bench.Server), 0.5);
	// A new desk shows the items that are researched at any desk.
	AQPBuildable* const desk = Build<AQPBuildableMAM>(TEXT("Progression/Build_ResearchDesk"), FVector(1000, 0, 0));
	const auto getItem = [&]() -> const UStaticMesh*
	{
		const AQPBuildable* const copy = Bench.FindCopy(Ben, desk);
		const UQPResearchMachine* const machine = copy ? copy->FindComponentByClass<UQPResearchMachine>() : nullptr;
		const UStaticMeshComponent* const shown = machine ? machine->GetResearchMeshComponent() : nullptr;
		return shown ? shown->GetStaticMesh() : nullptr;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return getItem() != nullptr; }, 2.f));
	Start(Ben, TEXT("Research_Plates"));
	Bench.Settle(Second);
	EXPECT_EQ(Count(Ben, TEXT("Items/Desc_IronPlate")), plates) << "one at a time";

	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ben).IsResearchComplete(Schematic(TEXT("Research_Iron"))); }, 6.f));
	EXPECT_TRUE(Bench.StepUntil([&] { return getItem() == nullptr; }));
	EXPECT_FALSE(desk->FindComponentByClass<UQPResearchMachine>()->GetResearchMeshComponent()->GetStaticMesh()) << "for the host";
	EXPECT_FALSE(IsKnown(TEXT("Research_Iron")));
	Get(Ben).ClaimResearchResults(Ben.GetController(), Schematic(TEXT("Research_Iron")));
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnown(TEXT("Research_Iron")); }));
	Start(Ben, TEXT("Research_Iron"));
	Start(Ben, TEXT("Research_Plates"), TEXT("Tree_Iron"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ann).IsResearchComplete(Schematic(TEXT("Research_Plates"))); }));
	EXPECT_EQ(Count(Ann, TEXT("Items/Desc_IronOre")) + Count(Ben, TEXT("Items/Desc_IronOre")), 40) << "known already";
	Get(Ann).ClaimResearchResults(Ann.GetController(), Schematic(TEXT("Research_Plates")));
	EXPECT_TRUE(Bench.StepUntil([&] { return IsKnown(TEXT("Research_Plates")); }));
	EXPECT_EQ(UQPResearchTree::GetResearchTreeStatus(Tree(TEXT("Tree_Iron")), Ann.GetWorld()),
		EResearchTreeStatus::ERTS_FinishedAllResearch);
}

/** Clients receive the end as a double, because a float has steps of 2 s after 200 days. */
TEST_F(Research, EXACT_ResearchAndShipAreOnTimeAfterLongUptime)
{
	Bench.Server->TimeSeconds += 2e7;
	Bench.Step(Second);
	const TSubclassOf<UQPSchematic> iron = Schematic(TEXT("Research_Iron"));
	const TSubclassOf<UQPSchematic> milestone = Schematic(TEXT("Milestone_Satchels"));
	AQPSchematicManager& schematics = *AQPSchematicManager::Get(Bench.Server.GetWorld());
	Give(Ann, TEXT("Items/Desc_IronOre"), 10);
	ASSERT_TRUE(schematics.SetActiveSchematic(milestone));
	schematics.PayOffOnSchematic(milestone, UQPSchematic::GetCost(milestone));
	for (const TSubclassOf<UQPSchematic>& schematic : {iron, milestone})
	{
		const float duration = UQPSchematic::GetTimeToComplete(schematic);
		// Begins in the middle between two of these steps, where a float would be most inexact.
		ASSERT_TRUE(Bench.StepUntil(
			[&] { return FMath::Abs(FMath::Fmod(Bench.Server->GetTimeSeconds() + duration, 2.) - 1.) < 1. / Second; }));
		schematic == iron ? Get(Bench.Server).InitiateResearch(Bench.GetConnection(Ann)->PlayerController, iron, nullptr)
						  : schematics.LaunchShip(OnServer(Ann));
		Bench.Step(Second);
		for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld(), Ben.GetWorld()})
		{
			const float left = schematic == iron ? Get(world).GetOngoingResearchTimeLeft(iron)
												 : AQPSchematicManager::Get(world)->GetTimeUntilShipReturn();
			EXPECT_NEAR(left, duration - 1.f, 0.4f) << GetNameSafe(schematic);
		}
	}
}

TEST_F(Research, EachDataDiskKeepsItsOwnOffers)
{
	Give(Ann, TEXT("Progression/Desc_DataDisk"), 3);
	Give(Ben, TEXT("Progression/Desc_DataDisk"), 1);
	const FLogCapture log;
	// Two disks can wait at the same time, and each keeps its own offers.
	for (int32 count = 1; count <= 2; ++count)
	{
		Start(Ann, TEXT("Research_DataDisk"));
		EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ann).IsAnyResearchBeingConducted(); }));
		Start(Ben, TEXT("Research_DataDisk"));
		EXPECT_TRUE(Bench.StepUntil([&] { return !Get(Ann).IsAnyResearchBeingConducted(); }, 5.f));
	}
	EXPECT_EQ(Count(Ann, TEXT("Progression/Desc_DataDisk")), 1);
	EXPECT_EQ(Count(Ben, TEXT("Progression/Desc_DataDisk")), 1) << "one is read at a time";
	EXPECT_FALSE(log.Contains(TEXT("class was nullpeter"))) << "a disk belongs to no tree";
	Start(Ann, TEXT("Research_DataDisk"));
	Bench.Settle(Second);
	EXPECT_EQ(Count(Ann, TEXT("Progression/Desc_DataDisk")), 1) << "nothing is left to choose from";

	const auto waitForDrives = [&](const FNetMachine& client, int32 count, TArray<UQPHardDrive*>& outDrives)
	{
		return Bench.StepUntil(
			[&]
			{
				outDrives.Reset();
				Get(client).GetUnclaimedHardDrives(outDrives);
				return outDrives.Num() == count;
			});
	};
	TArray<UQPHardDrive*> drives;
	for (int32 count = 1; count <= 2; ++count)
	{
		Get(Ben).ClaimResearchResults(Ben.GetController(), Schematic(TEXT("Research_DataDisk")));
		EXPECT_TRUE(waitForDrives(Ben, count, drives));
	}
	TArray<TSubclassOf<UQPSchematic>> offered, second;
	drives[0]->GetSchematics(offered);
	drives[1]->GetSchematics(second);
	EXPECT_EQ(offered.Num() + second.Num(), 3) << "of the fourth, players need the third first";
	EXPECT_FALSE(offered.ContainsByPredicate([&](TSubclassOf<UQPSchematic> schematic) { return second.Contains(schematic); }));
	Start(Ann, TEXT("Research_DataDisk"));
	Bench.Settle(Second);
	EXPECT_EQ(Count(Ann, TEXT("Progression/Desc_DataDisk")), 1) << "nothing else is left for a third disk";

	// The server grants only what a drive offers, also to an altered client.
	const AQPSchematicManager& schematics = *AQPSchematicManager::Get(Ben.GetWorld());
	drives[0]->ClaimSchematic(Ben.GetController(), second[0]);
	UQPResearchManagerRemoteCallObject::Get(Ben.GetController())
		->Server_ClaimHardDrive(Ben.GetController(), drives[0]->mHardDriveID, {second[0]}, second[0]);
	Bench.Settle(Second);
	EXPECT_FALSE(schematics.IsSchematicPurchased(second[0]));

	// Both players choose at the same time. The first one gets the schematic.
	TArray<UQPHardDrive*> annsDrives;
	ASSERT_TRUE(waitForDrives(Ann, 2, annsDrives));
	annsDrives[0]->ClaimSchematic(Ann.GetController(), offered[0]);
	drives[0]->ClaimSchematic(Ben.GetController(), offered[1]);
	const auto isOneKnown = [&]
	{ return schematics.IsSchematicPurchased(offered[0]) != schematics.IsSchematicPurchased(offered[1]); };
	EXPECT_TRUE(Bench.StepUntil(isOneKnown));
	Bench.Settle(Second);
	EXPECT_TRUE(isOneKnown());

	// A player who joins later also sees the other drive, and can ask for new offers.
	FNetMachine& cleo = Join(TEXT("Cleo"));
	TArray<UQPHardDrive*> left;
	ASSERT_TRUE(waitForDrives(cleo, 1, left));
	EXPECT_TRUE(left[0]->CanReroll() && left[0]->HasReroll());
	left[0]->Reroll(cleo.GetController());
	EXPECT_TRUE(Bench.StepUntil([&] { return !left[0]->HasReroll(); }));
	TArray<TSubclassOf<UQPSchematic>> others;
	left[0]->GetSchematics(others);
	EXPECT_NE(others, second);
}

TEST_F(Research, UnlocksResearchTreesWhenItemsAreFound)
{
	AQPResearchManager& server = Get(Bench.Server);
	server.UpdateUnlockedResearchTrees();
	EXPECT_TRUE(server.IsResesearchTreeUnlocked(Tree(TEXT("Tree_Iron"))));
	EXPECT_FALSE(server.IsResesearchTreeUnlocked(Tree(TEXT("Tree_Relics"))));
	Give(Ben, TEXT("Items/Desc_OldRelic"), 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Ann).IsResesearchTreeUnlocked(Tree(TEXT("Tree_Relics"))); }));
	EXPECT_FALSE(server.IsActivated());
	// Spawned directly, as from a blueprint
	const AActor* const desk = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Progression/Build_ResearchDesk")), FVector(1000, 0, 0), FRotator::ZeroRotator);
	EXPECT_TRUE(desk && Bench.StepUntil([&] { return Get(Ann).IsActivated(); }));
}

namespace
{
	struct FTrees : FContentFolder
	{
		FTrees() : FContentFolder(TEXT("/Trees/"))
		{
			Write(TEXT("Trees.json"), R"({ "Tree_Second": { "parent": "QPResearchTree", "mDisplayName": "Second",
				"mUnlockDependencies": [{ "class": "After_Schematic", "mSchematics": ["Research_Plates"] }] },
				"Tree_Built": { "parent": "QPResearchTree", "mDisplayName": "Built",
				"mUnlockDependencies": [{ "class": "After_Building", "mActorsBuiltCount": { "Actor": 3 } }] } })");
		}
	};
	class ResearchInSteps : private FTrees, public FProgressingPlayersTest
	{
	};
}

TEST_F(ResearchInSteps, OnlyTheServerUnlocksTrees)
{
	OnServer(Ben)->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_OldRelic"))));
	Bench.Settle(2 * Second);
	const TSubclassOf<UQPResearchTree> built = LoadClass<UQPResearchTree>(nullptr, TEXT("/Trees/Tree_Built.Tree_Built_C"));
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld(), Ben.GetWorld()})
	{
		EXPECT_FALSE(AQPResearchManager::Get(world)->IsResesearchTreeUnlocked(built));
	}
}

TEST_F(ResearchInSteps, CompletedResearchUnlocksDependentTrees)
{
	const AQPResearchManager& research = *AQPResearchManager::Get(Bench.Server.GetWorld());
	const TSubclassOf<UQPResearchTree> tree = LoadClass<UQPResearchTree>(nullptr, TEXT("/Trees/Tree_Second.Tree_Second_C"));
	Bench.Step(64);
	EXPECT_FALSE(research.IsResesearchTreeUnlocked(tree));
	AQPSchematicManager::Get(Bench.Server.GetWorld())
		->GiveAccessToSchematic(LoadSample<UQPSchematic>(TEXT("Progression/Research_Plates")), OnServer(Ann));
	EXPECT_TRUE(Bench.StepUntil([&] { return research.IsResesearchTreeUnlocked(tree); }));
}

using Unlocks = FProgressingPlayersTest;

TEST_F(Unlocks, AreReplicatedToClients)
{
	const auto describe = [](UWorld* world)
	{
		const AQPUnlockSubsystem& unlocks = *AQPUnlockSubsystem::Get(world);
		TArray<TSubclassOf<UQPEmote>> emotes;
		TArray<TSubclassOf<UQPTapeData>> tapes;
		unlocks.GetUnlockedEmotes(emotes);
		unlocks.GetUnlockedTapes(tapes);
		return FString::Printf(
			TEXT("map %d, paint %d, blueprints %d, speed %d, yield %d, pockets %d, hands %d, uploads %d, stacks %d, ")
				TEXT("seconds %.2f, ores %d, emotes %d, tapes %d, looks %d"),
			unlocks.GetIsMapUnlocked(), unlocks.GetIsCustomizerUnlocked(), unlocks.GetIsBlueprintsUnlocked(),
			unlocks.GetIsBuildingOverclockUnlocked(), unlocks.GetIsBuildingProductionBoostUnlocked(),
			unlocks.GetNumTotalInventorySlots(), unlocks.GetNumTotalArmEquipmentSlots(),
			unlocks.GetCentralStorageNumUploadSlots(), unlocks.GetCentralStorageItemStackLimit(),
			unlocks.GetCentralStorageTimeToUpload(), unlocks.GetScannableResources().Num(), emotes.Num(), tapes.Num(),
			unlocks.GetAllCustomizationsAvailable().Num());
	};
	const FString before = describe(Bench.Server);
	AQPUnlockSubsystem& unlocks = *AQPUnlockSubsystem::Get(Bench.Server.GetWorld());
	unlocks.UnlockMap();
	unlocks.UnlockCustomizer();
	unlocks.UnlockBlueprints();
	unlocks.UnlockBuildOverclock();
	unlocks.UnlockBuildProductionBoost();
	unlocks.UnlockInventorySlots(3);
	unlocks.UnlockArmEquipmentSlots(1);
	unlocks.UnlockCentralStorageUploadSlots(1);
	unlocks.UnlockCentralStorageItemStackLimit(1);
	unlocks.UnlockCentralStorageUploadSpeed(0.5f);
	unlocks.UnlockScannableResource({LoadSample<UQPResourceDescriptor>(TEXT("Items/Desc_IronOre")), EResourceNodeType::Node});
	unlocks.UnlockTape(LoadSample<UQPTapeData>(TEXT("Equipment/Tape_Camp")));
	EXPECT_NE(describe(Bench.Server), before);
	for (const FNetMachine* const guest : {&Ann, &Ben, &Join(TEXT("Cleo"))})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return describe(*guest) == describe(Bench.Server); })) << describe(*guest);
	}
}
