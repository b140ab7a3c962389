#include "Cheats/QPBuildableCheatFluidSink.h"
#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Cheats/QPBuildableCheatItemSink.h"
#include "Cheats/QPBuildableCheatItemSpawner.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Framework/QPGameInstance.h"
#include "Modules/ModuleManager.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Buildings that create and destroy unlimited items or fluids, to measure the capacity of belts and pipes

namespace
{
	class CheatBuildings : public testing::Test
	{
	protected:
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		template <typename T>
		T* Build(const TCHAR* name, const FVector& place)
		{
			return CastChecked<T>(UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
				LoadSample<AQPBuildable>(TEXT("Cheats"), name), FTransform(place), World));
		}
		/** Connects each output of one building with an input of the other. */
		template <typename T>
		void Join(const AActor* from, const AActor* to, const TCHAR* folder, const TCHAR* line)
		{
			TArray<T*> ends;
			TArray<T*> begins;
			from->GetComponents(begins);
			to->GetComponents(ends);
			for (int32 index = 0; index < begins.Num(); ++index)
			{
				EXPECT_TRUE(UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(
					LoadSample<AQPBuildable>(folder, line), begins[index], ends[index]));
			}
		}

		const FTestWorld World{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
		FTestWorld& Steps = const_cast<FTestWorld&>(World);
	};
}

TEST_F(CheatBuildings, GiveAndTakeItemsAtTheRateThatIsSet)
{
	auto* const source = Build<AQPBuildableCheatItemSpawner>(TEXT("Build_ItemSource"), {0, 0, 0});
	auto* const sink = Build<AQPBuildableCheatItemSink>(TEXT("Build_ItemSink"), {2000, 0, 0});
	Join<UQPFactoryConnectionComponent>(source, sink, TEXT("Conveyors"), TEXT("Build_SlowBelt"));
	constexpr float Step = 1.f / 16;
	constexpr int32 Minute = 60 * 16;
	Steps.Step(Step, 5 * 16);
	EXPECT_EQ(source->GetTotalItemsSpawned(), 0) << "nobody has said what";

	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	source->SetItemRateLimit(90);
	source->SetItemDescriptor(plate);
	FInventoryItem item;
	float offset;
	EXPECT_FALSE(source->Factory_GrabOutput(source->GetConnectionComponents()[0], item, offset, UQPItemDescriptor::StaticClass()))
		<< "somebody wants something else";
	Steps.Step(Step, 2 * Minute);
	EXPECT_NEAR(source->GetTotalItemsSpawned(), 180, 12) << "both belts together";
	EXPECT_NEAR(source->GetCurrentItemRate(), 1.5, 0.1);
	EXPECT_NEAR(sink->GetItemSinkRate(), 1.5, 0.1);

	source->SetItemDescriptor(plate);
	source->SetItemRateLimit(90);
	EXPECT_GT(source->GetTotalItemsSpawned(), 0) << "nothing has changed";
	source->SetItemRateLimit(0);
	EXPECT_EQ(source->GetTotalItemsSpawned(), 0);
	const int32 before = sink->GetTotalItemsSunk();
	Steps.Step(Step, Minute);
	EXPECT_GT(sink->GetTotalItemsSunk() - before, 100) << "as many as the belts carry";
}

TEST_F(CheatBuildings, GiveAndTakeFluidsThroughPipes)
{
	auto* const source = Build<AQPBuildableCheatFluidSpawner>(TEXT("Build_FluidSource"), {0, 0, 0});
	auto* const sink = Build<AQPBuildableCheatFluidSink>(TEXT("Build_FluidSink"), {2000, 0, 0});
	Join<UQPPipeConnectionComponent>(source, sink, TEXT("Pipes"), TEXT("Build_Pipe"));
	constexpr float Step = 1.f / 16;
	Steps.Step(Step, 16);
	EXPECT_EQ(source->GetFluidBox()->Content, 0);

	const TSubclassOf<UQPItemDescriptor> water = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water"));
	source->SetResourceType(water);
	source->SetSpawnRate(2);
	Steps.Step(Step, 60 * 16);
	EXPECT_NEAR(source->GetMeasuredSpawnRate(), 2, 0.1);
	EXPECT_NEAR(sink->GetMeasuredSinkRate(), 2, 0.2);

	// With the sink disabled, source and pipe fill up under pressure.
	sink->SetEnabled(false);
	source->SetSpawnRate(-5);
	Steps.Step(Step, 60 * 16);
	EXPECT_NEAR(source->GetFluidBox()->Content, 7, 0.01);
	EXPECT_GT(sink->GetFluidBox()->Content, 5);

	// The sink waits for its minimum content, and then removes everything.
	source->SetEnabled(false);
	sink->SetMinimumContent(100);
	sink->SetEnabled(true);
	const float content = sink->GetFluidBox()->Content;
	Steps.Step(Step, 16);
	EXPECT_NEAR(sink->GetFluidBox()->Content, content, 0.1);
	sink->SetMinimumContent(1);
	Steps.Step(Step);
	EXPECT_LT(sink->GetFluidBox()->Content, 1);

	// A new fluid replaces the old one in the pipe.
	source->SetEnabled(true);
	source->SetResourceType(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel")));
	Steps.Step(Step, 5 * 16);
	TArray<UQPPipeConnectionComponent*> ends;
	sink->GetComponents(ends);
	EXPECT_EQ(ends[0]->GetFluidDescriptor(), source->GetResourceType());
}
