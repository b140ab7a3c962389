#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Components/SplineComponent.h"
#include "ContentBench.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "SampleContent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "Storage/QPBuildableStorage.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	using Library = UQPTestBlueprintFunctionLibrary;

	class SpawnLibrary : public testing::Test
	{
	protected:
		template <typename T>
		T* Spawn(const TCHAR* type, const FTransform& place)
		{
			return Cast<T>(Library::SpawnBuildableFromClass(LoadSample<AQPBuildable>(type), place, World));
		}
		static UQPFactoryConnectionComponent* FindPort(const AQPBuildableFactory* building, EFactoryConnectionDirection direction)
		{
			return *building->GetConnectionComponents().FindByPredicate(
				[direction](UQPFactoryConnectionComponent* port) { return port->GetDirection() == direction; });
		}
		/** Expects that the end of the line lies at its connection. */
		static void ExpectToReach(const AQPBuildable* line)
		{
			const IQPSplineBuildableInterface* const spline = Cast<IQPSplineBuildableInterface>(line);
			ASSERT_TRUE(spline);
			const float length = spline->GetSplineComponent()->GetSplineLength();
			EXPECT_TRUE(spline->GetSplineComponent()
							->GetLocationAtDistanceAlongSpline(length, ESplineCoordinateSpace::World)
							.Equals(spline->GetSplineConnection1()->GetComponentLocation(), 1));
		}

		FTestWorld World{{.Map = TEXT("FlatGround")}};
	};
}

TEST_F(SpawnLibrary, ConnectsTheBuildingsThatItSpawns)
{
	auto* const source = Spawn<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), FTransform::Identity);
	auto* const target =
		Spawn<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), FTransform(FRotator(0, 90, 0), FVector(3000, 1500, 0)));
	ASSERT_TRUE(source && target);
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	source->GetStorageInventory()->AddStack(FInventoryStack(20, screw));
	UQPFactoryConnectionComponent* const output = FindPort(source, EFactoryConnectionDirection::FCD_OUTPUT);
	UQPFactoryConnectionComponent* const input = FindPort(target, EFactoryConnectionDirection::FCD_INPUT);
	AQPBuildable* const belt =
		Library::SpawnSplineBuildable(LoadSample<AQPBuildable>(TEXT("Conveyors/Build_SlowBelt")), output, input);
	ExpectToReach(belt);
	EXPECT_TRUE(World.StepUntil([&] { return target->GetStorageInventory()->GetNumItems(screw) == 20; }, 120, 1.f / 16));

	// Making the same connection again changes nothing. A connection to another building replaces the old one.
	Library::MakeConnectionBetweenComponents(output, output->GetConnection());
	EXPECT_TRUE(output->IsConnected());
	auto* const other = Spawn<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), FTransform(FVector(0, 4000, 0)));
	Library::MakeConnectionBetweenComponents(output, FindPort(other, EFactoryConnectionDirection::FCD_INPUT));
	EXPECT_EQ(other, output->GetConnection()->GetOuterBuildable());

	// Connected conveyors share one chain actor.
	auto* const lift = Spawn<AQPBuildableConveyorBase>(TEXT("Conveyors/Build_Lift"), FTransform(FVector(3000, 8000, 100)));
	const auto* const feeder = Cast<AQPBuildableConveyorBase>(Library::SpawnSplineBuildable(
		belt->GetClass(), FindPort(other, EFactoryConnectionDirection::FCD_OUTPUT), lift->GetConnection0()));
	World.Step();
	ASSERT_TRUE(lift->GetConveyorChainActor());
	EXPECT_EQ(lift->GetConveyorChainActor(), feeder->GetConveyorChainActor());
	Library::MakeConnectionBetweenComponents(output, lift->GetConnection0());
	World.Step();
	EXPECT_NE(lift->GetConveyorChainActor(), feeder->GetConveyorChainActor());

	auto* const tank = Spawn<AQPBuildablePipeReservoir>(TEXT("Pipes/Build_Tank"), FTransform(FVector(0, -4000, 0)));
	auto* const secondTank = Spawn<AQPBuildablePipeReservoir>(TEXT("Pipes/Build_Tank"), FTransform(FVector(3000, -4000, 0)));
	const auto findPipePort = [](const AActor* building, double side)
	{
		TArray<UQPPipeConnectionComponentBase*> ports;
		building->GetComponents(ports);
		return *ports.FindByPredicate([side](const auto* port) { return port->GetForwardVector().X * side > 0.5; });
	};
	ExpectToReach(Library::SpawnSplineBuildable(
		LoadSample<AQPBuildable>(TEXT("Pipes/Build_Pipe")), findPipePort(tank, 1), findPipePort(secondTank, -1)));
	EXPECT_TRUE(findPipePort(tank, 1)->IsConnected());
	EXPECT_TRUE(findPipePort(secondTank, -1)->IsConnected());
	Library::MakeConnectionBetweenComponents(output, findPipePort(tank, -1));
	EXPECT_FALSE(findPipePort(tank, -1)->IsConnected()) << "a belt is no pipe";
}

TEST_F(SpawnLibrary, GridsLeaveRoomForTheSizeOfEachBuilding)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Block.json"), R"({ "Build_Block": { "parent": "QPBuildable", "components": {
		"Arm": { "class": "SceneComponent", "RelativeLocation": [100, 0, 0] },
		"Body": { "class": "BoxComponent", "attachTo": "Arm", "BoxExtent": [400, 100, 50] } } } })");
	const TSubclassOf<AQPBuildable> block = LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Block.Build_Block_C"));
	ASSERT_TRUE(block);
	const FTransform place(FRotator(0, 90, 0), FVector(5000, 0, 0));
	EXPECT_TRUE(Library::EstimateBuildableBounds(place, block).Equals(FVector(100, 400, 50), 0.1)) << "turned with the place";

	TArray<AQPBuildable*> blocks;
	EXPECT_TRUE(Library::SpawnUniformGridOfBuildables(block, place, 3, 2, World, blocks, nullptr, 100, 100));
	TArray<FString> places;
	for (const AQPBuildable* const building : blocks)
	{
		const FVector seen = place.InverseTransformPosition(building->GetActorLocation());
		places.Add(FString::Printf(TEXT("%.0f %.0f"), seen.X, seen.Y));
	}
	EXPECT_EQ((TArray<FString>{
				  TEXT("-1300 -850"), TEXT("-1300 50"), TEXT("-400 -850"), TEXT("-400 50"), TEXT("500 -850"), TEXT("500 50")}),
		places);
	EXPECT_FALSE(Library::SpawnBuildableFromClass(nullptr, place, World));
}
