#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "DrawnFactory.h"
#include "Grove.h"
#include "HologramBench.h"
#include "SampleContent.h"

// The preview of a blueprint, without a build gun

namespace
{
	class BlueprintPreview : public testing::Test
	{
	protected:
		AQPBlueprintHologram& Hold(UQPBlueprintDescriptor* blueprint)
		{
			AQPBlueprintHologram* const preview = CastChecked<AQPBlueprintHologram>(
				Bench.Hold(TEXT("/Game/Blueprints/Recipe_PlaceBlueprint.Recipe_PlaceBlueprint_C")));
			preview->SetActorLocation(FVector(0, 90000, 0));
			preview->SetBlueprintDescriptor(blueprint);
			Renew(blueprint);
			return *preview;
		}
		void Renew(UQPBlueprintDescriptor* blueprint)
		{
			AQPBlueprintSubsystem::Get(Bench.World)->OnBlueprintDescriptorUpdated.Broadcast(blueprint);
		}
		static int32 CountMeshes(const AActor& preview)
		{
			TArray<UStaticMeshComponent*> meshes;
			preview.GetComponents(meshes);
			return meshes.Num();
		}

		FHologramBench Bench;
	};
}

TEST_F(BlueprintPreview, IsCenteredAndBuildsWhatItShows)
{
	const FDrawnFactory drawing(Bench.World);
	UQPBlueprintDescriptor* const blueprint = drawing.Save(TEXT("Shown"));
	ASSERT_TRUE(blueprint);
	AQPBlueprintHologram& preview = Hold(blueprint);
	const FBox bounds = preview.GetBlueprintBounds();
	EXPECT_EQ(bounds.GetCenter() * FVector(1, 1, 0), FVector::ZeroVector);
	EXPECT_EQ(bounds.Min.Z, 0);
	const FBox shown = bounds.TransformBy(preview.GetActorTransform()).ExpandBy(500);
	preview.ForEachComponent<UStaticMeshComponent>(false,
		[&shown](const UStaticMeshComponent* mesh) {
			EXPECT_TRUE(mesh->IsA<UInstancedStaticMeshComponent>() || shown.IsInside(mesh->GetComponentLocation()))
				<< mesh->GetName();
		});
	const int32 numMeshes = CountMeshes(preview);
	EXPECT_GT(numMeshes, drawing.Buildings.Num());
	const TWeakObjectPtr<UActorComponent> part = preview.GetRootComponent()->GetAttachChildren().Last();
	blueprint->UpdateData(blueprint->GetDescriptorAsRecord());
	EXPECT_TRUE(part.IsValid() && !part->IsBeingDestroyed()) << "thousands of parts are copied once more for a colour in a menu";
	drawing.Buildings[0]->Destroy();
	ASSERT_TRUE(drawing.Save(TEXT("Shown")));
	EXPECT_LT(CountMeshes(preview), numMeshes) << "it shows what is built, and the earlier copy has to go";
	const int32 numLeft = CountMeshes(preview);

	preview.SetScrollRotateValue(90);
	Bench.AimAt(preview, FVector(0, 30000, 0));
	ASSERT_TRUE(Bench.CanStand(preview));
	EXPECT_EQ(preview.GetActorLocation(), FVector(0, 30000, 0));
	TArray<AActor*> built;
	AQPBlueprintProxy* const proxy = Cast<AQPBlueprintProxy>(preview.Construct(built, FNetConstructionID()));
	ASSERT_TRUE(proxy);
	EXPECT_EQ(built.Num(), drawing.Buildings.Num() - 1);
	const FBox turned = preview.GetBlueprintBounds().TransformBy(preview.GetActorTransform()).ExpandBy(1);
	for (const AActor* const building : built)
	{
		EXPECT_TRUE(turned.IsInsideOrOn(building->GetActorLocation()));
	}
	EXPECT_TRUE(preview.PrepareForNext());
	EXPECT_EQ(CountMeshes(preview), numLeft);

	const FVector elsewhere(0, 60000, 0);
	Bench.AimAt(preview, elsewhere);
	EXPECT_TRUE(Bench.CanStand(preview));
	AQPBlueprintSubsystem::Get(Bench.World)->DeleteBlueprintDescriptor(blueprint);
	Bench.AimAt(preview, elsewhere);
	EXPECT_FALSE(Bench.CanStand(preview)) << "there is nothing to build";
	UQPBlueprintDescriptor* const another = drawing.Save(TEXT("Shown"));
	ASSERT_TRUE(another);
	EXPECT_FALSE(preview.Construct(built, FNetConstructionID())) << "another one of that name may be worth more";
	EXPECT_EQ(proxy->GetBlueprintDescriptor(), another) << "whoever samples what stands there wants to build it";
}

TEST_F(BlueprintPreview, ClearsTheGroundItIsBuiltOn)
{
	const FVector place(0, 30000, 0);
	const auto countPlants = [&](const TCHAR* type) { return FGrove::Find(Bench.World, type).Num(); };
	FGrove::Plant(Bench.World, place - FVector(600, 0, 0));
	ASSERT_TRUE(Bench.World.StepUntil([&] { return countPlants(TEXT("Foliage_BerryBush")) == FGrove::InRow; }));
	AQPBlueprintHologram& preview = Hold(StoreFloors(Bench.World, TEXT("Cleared"), 2));
	Bench.AimAt(preview, place);
	ASSERT_TRUE(Bench.CanStand(preview));
	TArray<AActor*> built;
	ASSERT_TRUE(preview.Construct(built, FNetConstructionID()));
	EXPECT_EQ(countPlants(TEXT("Foliage_BerryBush")), 0);
	EXPECT_EQ(countPlants(TEXT("Foliage_Tree")), FGrove::InRow) << "they stand beside it";
}

TEST_F(BlueprintPreview, SnapsToOtherBuildingsAndBlueprints)
{
	// The blueprint is 16 m long (X), 8 m wide (Y) and 1 m high.
	UQPBlueprintDescriptor* const blueprint = StoreFloors(Bench.World, TEXT("Two floors"), 2);
	ASSERT_TRUE(blueprint);
	AQPBlueprintHologram& preview = Hold(blueprint);
	EXPECT_EQ(preview.GetBlueprintBounds().GetExtent(), FVector(800, 400, 50));
	Bench.AimAt(preview, FVector::ZeroVector);
	TArray<AActor*> built;
	ASSERT_TRUE(preview.Construct(built, FNetConstructionID()));
	const TArrayView<const FRuntimeBuildableInstanceData> floors =
		AQPLightweightBuildableSubsystem::Get(Bench.World)
			->GetRecords(LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor")));
	ASSERT_EQ(floors.Num(), 2);
	EXPECT_TRUE(floors[0].Transform.GetLocation().Equals(FVector(-400, 0, 50), 0.1))
		<< "they stand where the preview showed them";
	Bench.World.Step();
	AActor* const floor =
		Bench.Build(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(FVector(0, 10000, 50)));
	AActor* const wall = Bench.Build(TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C"), FTransform(FVector(0, 20000, 0)));

	const struct
	{
		const char* What;
		FVector Aim;
		AActor* At;
		int32 Turn;
		bool LinesUp;
		FVector Place;
	} cases[] = {
		{"beside a blueprint", FVector(100, 500, 0), nullptr, 0, true, FVector(0, 800, 0)},
		{"beside it, turned, and slid along it", FVector(100, 500, 0), nullptr, 90, true, FVector(100, 1200, 0)},
		{"free ground", FVector(123, 5000, 0), nullptr, 0, false, FVector(123, 5000, 0)},
		{"onto a floor", FVector(60, 10049, 100), floor, 0, false, FVector(100, 10000, 100)},
		{"beside a floor, where it ends", FVector(350, 10000, 100), floor, 0, false, FVector(1200, 10000, 0)},
		{"on the player's side of a wall", FVector(0, 20010, 30), wall, 0, false, FVector(-800, 20000, 0)},
	};
	for (const auto& each : cases)
	{
		preview.SetScrollRotateValue(each.Turn);
		preview.SetSnapToGuideLines(each.LinesUp);
		Bench.AimAt(preview, each.Aim, each.At);
		EXPECT_TRUE(preview.GetActorLocation().Equals(each.Place, 0.1))
			<< each.What << ": " << testing::PrintToString(preview.GetActorLocation().ToString());
	}

	AQPBlueprintHologram& large = Hold(StoreFloors(Bench.World, TEXT("Large"), 25));
	Bench.AimAt(large, FVector(0, 20010, 30), wall);
	EXPECT_GT(FVector::Dist(large.GetActorLocation(), wall->GetActorLocation()), 1500);
	EXPECT_TRUE(Bench.CanStand(large));
	large.PreConstructMessageSerialization();
	large.PostConstructMessageDeserialization();
	large.ResetConstructDisqualifiers();
	large.ValidatePlacementAndCost(Bench.Inventory);
	EXPECT_TRUE(Bench.CanStand(large)) << "the server lets it touch the wall, too";
}

/** Players put large blueprints together out of small ones. */
TEST_F(BlueprintPreview, BuiltInADesignerBecomesPartOfItsBlueprint)
{
	auto* const room = Bench.World->SpawnActor<AQPBuildableBlueprintDesigner>(
		LoadSample<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom")), FTransform::Identity);
	AQPBlueprintHologram& preview = Hold(StoreFloors(Bench.World, TEXT("Two floors"), 2));
	for (int32 frame = 0; frame < 2; ++frame)
	{
		Bench.AimAt(preview, FVector(0, 0, 100), room);
	}
	ASSERT_TRUE(Bench.CanStand(preview));
	TArray<AActor*> built;
	ASSERT_TRUE(preview.Construct(built, FNetConstructionID()));
	EXPECT_EQ(room->GetBuildables().Num(), 2);
}

TEST_F(BlueprintPreview, MachineLegsReachTheGround)
{
	AQPBuildable* const drawn = Bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"), {});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(Bench.World);
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Smelter");
	const FBlueprintHeader header = blueprints.WriteBlueprintToArchive(record, {}, {drawn}, FIntVector(8, 8, 8));
	ASSERT_TRUE(header.IsValid());
	AQPBlueprintHologram& preview = Hold(blueprints.StoreBlueprintDescriptor(record, header));
	const FVector place(0, 10000, 0);
	constexpr double Depth = 40;
	Bench.Build(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FTransform(place - FVector(0, 0, Depth + 50)));
	Bench.AimAt(preview, place);
	TArray<AActor*> built;
	ASSERT_TRUE(preview.Construct(built, FNetConstructionID()));
	const TArray<FFeetOffset>& feet = built[0]->FindComponentByClass<UQPFactoryLegsComponent>()->GetCachedFeetOffsets();
	ASSERT_FALSE(feet.IsEmpty());
	EXPECT_NEAR(feet[0].OffsetZ, -Depth, 1);
}
