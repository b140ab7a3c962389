#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Resources/QPResourceNodeFrackingCore.h"
#include "Resources/QPResourceNodeFrackingSatellite.h"
#include "Resources/QPResourceNodeGeyser.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "TestMachines.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

ATestWellHead::ATestWellHead(const FObjectInitializer& initializer) : Super(initializer)
{
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerInput"));
	Power->SetupAttachment(RootComponent);
	mActivationStartupTime = 3;
	mExtractorClass = ATestWellTap::StaticClass();
	mPowerConsumption = 50;
	mMinimumStoppedTime = 0;
}

ATestWellTap::ATestWellTap(const FObjectInitializer& initializer) : Super(initializer)
{
	Output = CreateDefaultSubobject<UQPPipeConnectionFactory>(TEXT("PipeOutput"));
	Output->SetupAttachment(RootComponent);
	Output->SetPipeConnectionType(EPipeConnectionType::PCT_PRODUCER);
	mAllowedResourceForms = {EResourceForm::RF_GAS};
	mExtractStartupTime = 0;
	mItemsPerCycle = 20;
	mMinimumProducingTime = 0;
	mMinimumStoppedTime = 0;
}

ATestVentGenerator::ATestVentGenerator(const FObjectInitializer& initializer) : Super(initializer)
{
	Power = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("PowerOutput"));
	Power->SetupAttachment(RootComponent);
	mVariablePowerProductionConstant = 10;
	mVariablePowerProductionFactor = 1;
	mVariablePowerProductionCycleLength = 8;
	mMinimumStoppedTime = 0;
}

namespace
{
	class Wells : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 64;

		Wells()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Core(World.Spawn<AQPResourceNodeFrackingCore>())
			, Source(World.Spawn<ATestSmelter>())
		{
			const TSubclassOf<UQPResourceDescriptor> gas = LoadSample<UQPResourceDescriptor>(TEXT("Items/Desc_Nitrogen"));
			for (const EResourcePurity purity :
				{EResourcePurity::RP_Normal, EResourcePurity::RP_Pure, EResourcePurity::RP_Normal})
			{
				AQPResourceNodeFrackingSatellite* const satellite = World.SpawnDeferred<AQPResourceNodeFrackingSatellite>();
				satellite->SetCore(Core);
				satellite->InitResource(gas, EResourceAmount::RA_Infinite, purity);
				satellite->FinishSpawning(FTransform::Identity);
				Satellites.Add(satellite);
			}
			Source->GetPowerInfo()->SetBaseProduction(100);
		}
		ATestWellHead* AddHead()
		{
			ATestWellHead* const head = World.SpawnDeferred<ATestWellHead>();
			head->SetExtractableResource(Core);
			head->FinishSpawning(FTransform::Identity);
			World.Spawn<AQPBuildableWire>()->Connect(head->Power, Source->Power);
			return head;
		}
		/** Adds a tap with a pipe that is large enough for all of its output. */
		ATestWellTap* AddTap(int32 satellite)
		{
			AQPBuildablePipeline* const pipe = World.SpawnDeferred<AQPBuildablePipeline>();
			const FVector course(5000, 0, 0);
			*pipe->GetMutableSplinePointData() = {{FVector::ZeroVector, course, course}, {course, course, course}};
			ATestWellTap* const tap = World.SpawnDeferred<ATestWellTap>();
			tap->SetResourceNode(Satellites[satellite]);
			tap->Output->SetConnection(pipe->GetPipeConnection0());
			tap->FinishSpawning(FTransform::Identity);
			pipe->FinishSpawning(FTransform::Identity);
			Pipes.Add(pipe);
			return tap;
		}
		/** Returns the content of a pipe and its tap, in liters. */
		double GetContent(int32 pipe) const
		{
			auto* const port = CastChecked<UQPPipeConnectionFactory>(Pipes[pipe]->GetPipeConnection0()->GetPipeConnection());
			return double(Pipes[pipe]->GetFluidBox()->Content + port->GetFluidBox()->Content) * 1000;
		}
		bool AreAll(EFrackingSatelliteState state) const
		{
			return !Satellites.ContainsByPredicate(
				[state](const AQPResourceNodeFrackingSatellite* satellite) { return satellite->GetState() != state; });
		}

		FTestWorld World;
		AQPResourceNodeFrackingCore* const Core;
		TArray<AQPResourceNodeFrackingSatellite*> Satellites;
		TArray<AQPBuildablePipeline*> Pipes;
		/** Provides the power. */
		ATestSmelter* const Source;
	};
}

TEST_F(Wells, GiveGasOnlyWhileTheWellHeadHasPower)
{
	ATestWellHead* const head = AddHead();
	World.Step(Frame, 64 * 2);
	EXPECT_TRUE(AreAll(EFrackingSatelliteState::FSS_Untouched)) << "not open yet";
	EXPECT_FALSE(Satellites[0]->CanPlaceResourceExtractor());
	World.Step(Frame, 64 * 2);
	ASSERT_TRUE(AreAll(EFrackingSatelliteState::FSS_Active));
	EXPECT_TRUE(Satellites[0]->CanPlaceResourceExtractor());
	EXPECT_EQ(3, head->GetSatelliteNodeCount());
	EXPECT_NEAR(60 * (0.02 + 0.04 + 0.02), head->GetPotentialExtractionPerMinute(), 1e-3) << "also without a tap";

	ATestWellTap* const normal = AddTap(0);
	const TRooted pure(AddTap(1));
	EXPECT_EQ(2, head->GetConnectedExtractorCount());
	World.Step(Frame, 64 * 30);
	EXPECT_NEAR(600, GetContent(0), 25);
	EXPECT_NEAR(1200, GetContent(1), 45);

	// The taps adopt the speed of the head in their next cycle.
	head->SetPendingPotential(0.5f);
	EXPECT_NEAR(60 * 0.04, head->GetPotentialExtractionPerMinute(), 1e-3);
	EXPECT_LT(head->GetPowerInfo()->GetTargetConsumption(), 25) << "less than half of its normal consumption";
	World.Step(Frame, 64 * 2);
	const double before = GetContent(1);
	World.Step(Frame, 64 * 20);
	EXPECT_EQ(0.5f, normal->GetCurrentPotential());
	EXPECT_NEAR(400, GetContent(1) - before, 45);

	Source->GetPowerInfo()->SetBaseProduction(0);
	World.Step(Frame, 64 * 4);
	EXPECT_TRUE(AreAll(EFrackingSatelliteState::FSS_Inactive));
	EXPECT_FALSE(pure->IsProducing());
	const double dry = GetContent(1);
	World.Step(Frame, 64 * 10);
	EXPECT_NEAR(dry, GetContent(1), 0.1);
	EXPECT_TRUE(Satellites[2]->CanPlaceResourceExtractor()) << "once open, always open";
	// The tap does not produce, but its slot still empties into the pipe.
	normal->GetOutputInventory()->AddStack(FInventoryStack(1000, Satellites[0]->GetResourceClass()));
	World.Step(Frame, 64 * 10);
	EXPECT_TRUE(normal->GetOutputInventory()->IsEmpty());

	Source->GetPowerInfo()->SetBaseProduction(100);
	head->Power->GetPowerCircuit()->ResetFuse(nullptr);
	World.Step(Frame, 64);
	EXPECT_TRUE(AreAll(EFrackingSatelliteState::FSS_Active)) << "at once, for it was open before";
	EXPECT_LT(normal->GetFlowRateSmoothed(), 0.03f) << "includes gas that was pushed earlier";
	World.Step(Frame, 64 * 5);
	EXPECT_GT(GetContent(1), dry);
	for (const bool isPaused : {true, false})
	{
		normal->SetIsProductionPaused(isPaused);
		World.Step(Frame, 4);
		EXPECT_EQ(!isPaused, normal->IsProducing());
	}

	// The dismantled tap stays for a moment, but gives nothing more, because its content is already locked.
	IQPDismantleInterface::Execute_Dismantle(pure);
	{
		const FLogCapture log;
		World.Step(Frame, 64);
		EXPECT_FALSE(pure->IsProducing());
		EXPECT_TRUE(log.GetLines().IsEmpty());
	}
	pure->Destroy();
	EXPECT_EQ(1, head->GetConnectedExtractorCount());
	EXPECT_FALSE(Satellites[1]->IsOccupied());
	head->Destroy();
	World.Step(Frame, 64);
	EXPECT_TRUE(AreAll(EFrackingSatelliteState::FSS_Inactive));
	EXPECT_FALSE(normal->IsProducing());
}

TEST_F(Wells, GeysersGiveVaryingPowerToOneGenerator)
{
	AQPResourceNodeGeyser* const geyser = World.SpawnDeferred<AQPResourceNodeGeyser>();
	geyser->InitResource(
		LoadSample<UQPResourceDescriptor>(TEXT("Items/Desc_HotVent")), EResourceAmount::RA_Infinite, EResourcePurity::RP_Normal);
	ATestVentGenerator* const generator = World.SpawnDeferred<ATestVentGenerator>();
	generator->SetExtractableResource(geyser);
	generator->FinishSpawning(FTransform::Identity);
	EXPECT_TRUE(geyser->IsOccupied());
	EXPECT_EQ(110, generator->GetMinPowerProduction());
	EXPECT_EQ(310, generator->GetMaxPowerProduction());
	float least = 1000;
	float most = 0;
	World.Step(Frame, 2);
	for (int32 frame = 0; frame < 64 * 8; ++frame)
	{
		World.Step(Frame);
		least = FMath::Min(least, generator->GetPowerInfo()->GetBaseProduction());
		most = FMath::Max(most, generator->GetPowerInfo()->GetBaseProduction());
	}
	EXPECT_NEAR(110, least, 2);
	EXPECT_NEAR(310, most, 2);

	// A save may contain two generators on one geyser. Neither of them keeps it, so another one can use it.
	ATestVentGenerator* const second = World.Spawn<ATestVentGenerator>();
	geyser->NotifyNodeOfGeoThermal(generator);
	geyser->NotifyNodeOfGeoThermal(second);
	geyser->FinishSpawning(FTransform::Identity);
	World.Step(Frame, 64 * 3);
	EXPECT_EQ(0, generator->GetPowerInfo()->GetBaseProduction());
	EXPECT_FALSE(geyser->IsOccupied());
	second->SetExtractableResource(geyser);
	World.Step(Frame, 2);
	EXPECT_GE(second->GetPowerInfo()->GetBaseProduction(), 100);
	second->Destroy();
	EXPECT_FALSE(geyser->IsOccupied());

	AQPResourceNodeGeyser* const pure = World.SpawnDeferred<AQPResourceNodeGeyser>();
	pure->InitResource(geyser->GetResourceClass(), EResourceAmount::RA_Infinite, EResourcePurity::RP_Pure);
	ATestVentGenerator* const strong = World.Spawn<ATestVentGenerator>();
	strong->SetExtractableResource(pure);
	EXPECT_EQ(610, strong->GetMaxPowerProduction());
}
