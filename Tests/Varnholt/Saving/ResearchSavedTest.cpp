#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPHardDrive.h"
#include "Progression/QPProjectAssembly.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematic.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

// Activities during a save: research, coupons and the delivery for the next phase

namespace
{
	template <typename T>
	T* BuildAt(UWorld* world, const TCHAR* folder, const TCHAR* name, const FVector& place)
	{
		return CastChecked<T>(UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
			LoadSample<AQPBuildable>(folder, name), FTransform(place), world));
	}
}

TEST(SavedPhasesAndResearch, ContinueAfterLoading)
{
	constexpr EResourceSinkTrack Usual = EResourceSinkTrack::RST_Default;
	const TSubclassOf<UQPSchematic> iron = LoadSample<UQPSchematic>(TEXT("Progression/Research_Iron"));
	const TSubclassOf<UQPSchematic> disk = LoadSample<UQPSchematic>(TEXT("Progression/Research_DataDisk"));
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	const FTestPlayer::FOptions login = {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))};
	const auto getOffer = [](AQPResearchManager& research)
	{
		TArray<UQPHardDrive*> drives;
		research.GetUnclaimedHardDrives(drives);
		TArray<TSubclassOf<UQPSchematic>> offer;
		for (const UQPHardDrive* const drive : drives)
		{
			drive->GetSchematics(offer);
		}
		return offer;
	};
	float timeLeft = 0;
	TArray<TSubclassOf<UQPSchematic>> offer;
	{
		FSavedWorld world(TEXT("FlatGround"));
		FTestPlayer ann(world, login);
		ASSERT_TRUE(world.StepUntil([&] { return ann->GetPawn<AQPCharacterPlayer>() != nullptr; }));
		UQPInventoryComponent* const pockets = ann->GetPawn<AQPCharacterPlayer>()->GetInventory();
		for (const FItemAmount& cost : UQPSchematic::GetCost(iron))
		{
			pockets->AddStack(FInventoryStack(cost.Amount, cost.ItemClass));
		}
		pockets->AddStack(FInventoryStack(1, UQPSchematic::GetCost(disk)[0].ItemClass));
		AQPResearchManager& research = *AQPResearchManager::Get(static_cast<UWorld*>(world));
		research.InitiateResearch(ann.Get(), disk, nullptr);
		EXPECT_TRUE(world.StepUntil([&] { return research.IsResearchComplete(disk); }));
		research.ClaimResearchResults(ann.Get(), disk);
		offer = getOffer(research);
		EXPECT_EQ(offer.Num(), 2);
		research.InitiateResearch(ann.Get(), iron, nullptr);

		AQPResourceSinkSubsystem& coupons = *AQPResourceSinkSubsystem::Get(static_cast<UWorld*>(world));
		for (int32 count = 0; count < 400; ++count)
		{
			coupons.AddPoints_ThreadSafe(plate);
		}
		world.Step(1.f / 16, 20);
		BuildAt<AQPBuildableResourceSink>(world, TEXT("Progression"), TEXT("Build_ExchangeSink"), FVector(3000, 0, 0))
			->ClaimCoupons(1);
		// These points are not counted yet.
		coupons.AddPoints_ThreadSafe(plate);

		AQPGamePhaseManager& phases = *AQPGamePhaseManager::Get(static_cast<UWorld*>(world));
		for (const FItemAmount& price : phases.GetTargetGamePhase()->mCosts)
		{
			EXPECT_EQ(phases.PayOffOnTargetGamePhase(price), price.Amount);
		}
		BuildAt<AQPBuildableSpaceElevator>(world, TEXT("Building"), TEXT("Build_DeliveryTower"), FVector(9000, 0, 0))
			->SetSpaceElevatorState(ESpaceElevatorState::ESES_Send, ann.Get());
		timeLeft = research.GetOngoingResearchTimeLeft(iron);
		world.Save(TEXT("UnderWay"));
	}
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=UnderWay"));
		AQPResearchManager& research = *AQPResearchManager::Get(static_cast<UWorld*>(world));
		EXPECT_NEAR(research.GetOngoingResearchTimeLeft(iron), timeLeft, 0.2);
		EXPECT_EQ(getOffer(research), offer);
		EXPECT_TRUE(world.StepUntil([&] { return research.IsResearchComplete(iron); }));

		const AQPResourceSinkSubsystem& coupons = *AQPResourceSinkSubsystem::Get(static_cast<UWorld*>(world));
		EXPECT_EQ(coupons.GetNumTotalPoints(Usual), 401 * 6);
		EXPECT_EQ(coupons.GetNumCoupons(), 1);
		const TActorIterator<AQPBuildableResourceSink> sink(world);
		EXPECT_EQ(sink->GetCouponInventory()->GetNumItems(coupons.GetCouponClass()), 1);

		AQPGamePhaseManager& phases = *AQPGamePhaseManager::Get(static_cast<UWorld*>(world));
		EXPECT_EQ(GetNameSafe(phases.GetCurrentGamePhase()), TEXT("Phase_Building"));
		const TActorIterator<AQPBuildableSpaceElevator> tower(world);
		EXPECT_EQ(tower->GetSpaceElevatorState(), ESpaceElevatorState::ESES_Load);
		int32 numAssemblies = 0;
		for (const AQPProjectAssembly* const assembly : TActorRange<AQPProjectAssembly>(world))
		{
			EXPECT_EQ(assembly, AQPGameState::Find(static_cast<UWorld*>(world))->GetProjectAssembly());
			++numAssemblies;
		}
		EXPECT_EQ(numAssemblies, 1);
		phases.SetGameIsCompleted();
		world.Save(TEXT("Won"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Won"));
	const AQPGamePhaseManager& phases = *AQPGamePhaseManager::Get(static_cast<UWorld*>(world));
	EXPECT_TRUE(phases.GetGameIsCompleted());
	EXPECT_TRUE(phases.IsLastGamePhaseReached()) << GetNameSafe(phases.GetTargetGamePhase());
}
