#include "Buildables/QPBuildable.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "ContentBench.h"
#include "Creatures/QPCreature.h"
#include "Decor/QPBuildableFloodlight.h"
#include "EngineUtils.h"
#include "Equipment/QPDestructibleActor.h"
#include "Grove.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPFactoryBuildingHologram.h"
#include "Mangle.h"
#include "Settings/QPFactorySettings.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "StructuresBench.h"

#include <gtest/gtest.h>

static const TCHAR* const FloorRecipe = TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C");

TEST(Hologram, ServerBuildsWhereTheClientPlacedThePreview)
{
	FHologramBench bench;
	AQPHologram* const players = bench.Hold(FloorRecipe);
	ASSERT_TRUE(players);
	players->SetScrollRotateValue(30);
	bench.AimAt(*players, FVector(1234, 500, 0));
	EXPECT_TRUE(IsRefusedFor(*players, UQPCDUnaffordable::StaticClass()));

	// The central storage pays for all players, too. The last item of each kind stays in the pockets.
	AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(bench.World);
	for (const FItemAmount& item : UQPRecipe::GetIngredients(players->GetRecipe()))
	{
		for (int32 count = 0; count < item.Amount; ++count)
		{
			bench.Inventory->AddStack(FInventoryStack(1, item.ItemClass));
			const int32 slot = bench.Inventory->GetFirstIndexWithItem();
			EXPECT_TRUE(count == item.Amount - 1 ||
						storage->UploadItemFromInventoryToCentralStorage(bench.Inventory, slot, item.ItemClass));
		}
	}
	bench.AimAt(*players, FVector(1234, 500, 0));
	EXPECT_FALSE(IsRefusedFor(*players, UQPCDUnaffordable::StaticClass()));

	AQPHologram* const servers = bench.Read(FHologramBench::Write(*players), players->GetRecipe());
	ASSERT_TRUE(servers);
	TArray<AActor*> children;
	const AQPBuildable* const floor = Cast<AQPBuildable>(servers->Construct(children, FNetConstructionID()));
	ASSERT_TRUE(floor);
	EXPECT_TRUE(floor->GetActorLocation().Equals(players->GetActorLocation()));
	EXPECT_NEAR(floor->GetActorRotation().Yaw, 30, 0.01);
	EXPECT_EQ(floor->GetBuiltWithRecipe(), players->GetRecipe());
}

TEST(Hologram, SurvivesMangledMessages)
{
	FHologramBench bench;
	AQPHologram* const players = bench.Hold(FloorRecipe);
	bench.AimAt(*players, FVector(1234, 500, 0));
	ReadMangled(FHologramBench::Write(*players),
		[&](const TArray<uint8>& mangled)
		{
			if (AQPHologram* const servers = bench.Read(mangled, players->GetRecipe()))
			{
				servers->Destroy();
			}
		});
}

TEST(Hologram, RotatesInStepsAndLimitsNudging)
{
	FHologramBench bench;
	AQPHologram* const hologram = bench.Hold(FloorRecipe);
	ASSERT_TRUE(hologram);
	const struct
	{
		int32 Before, Delta, Step, After;
	} turns[] = {{30, 1, 45, 90}, {22, 1, 45, 45}, {-10, 1, 45, 45}, {180, 1, 10, -170}, {170, 1, 10, 180}, {-180, -1, 10, 170}};
	for (const auto& turn : turns)
	{
		hologram->SetScrollRotateValue(turn.Before);
		hologram->ScrollRotate(turn.Delta, turn.Step);
		EXPECT_EQ(hologram->GetScrollRotateValue(), turn.After) << turn.Before;
	}

	bench.AimAt(*hologram, FVector::ZeroVector);
	hologram->LockHologramPosition(true);
	for (int32 step = 0; step < 8; ++step)
	{
		EXPECT_EQ(hologram->AddNudgeOffset(FVector(0, 0, 100)), ENudgeFailReason::NFR_Success);
	}
	EXPECT_EQ(hologram->AddNudgeOffset(FVector(0, 0, 100)), ENudgeFailReason::NFR_ExceedMaxDistance);
	EXPECT_EQ(hologram->GetNudgeOffset().Z, 800);
	bench.AimAt(*hologram, FVector::ZeroVector);
	const int32 turn = hologram->GetScrollRotateValue();
	hologram->Scroll(1);
	EXPECT_EQ(hologram->GetScrollRotateValue(), turn) << "a locked preview does not turn";
	hologram->SetSnapToGuideLines(true);
	EXPECT_EQ(hologram->AddNudgeOffset(FVector(0, 0, -50)), ENudgeFailReason::NFR_Success);
	EXPECT_EQ(hologram->GetNudgeOffset().Z, 750);
	hologram->SetHologramNudgeLocation();
	EXPECT_EQ(hologram->GetActorLocation().Z, 750);
	hologram->LockHologramPosition(false);
	hologram->LockHologramPosition(true);
	EXPECT_EQ(hologram->GetNudgeOffset(), FVector::ZeroVector) << "it is held where it is now";

	// The limit applies to each direction separately, also if the preview is turned.
	hologram->LockHologramPosition(false);
	hologram->SetSnapToGuideLines(false);
	hologram->SetScrollRotateValue(90);
	bench.AimAt(*hologram, FVector::ZeroVector);
	hologram->LockHologramPosition(true);
	for (const FVector& offset : {FVector(700, 0, 0), FVector(0, -700, 0)})
	{
		EXPECT_EQ(hologram->AddNudgeOffset(offset), ENudgeFailReason::NFR_Success) << offset;
		EXPECT_EQ(hologram->AddNudgeOffset(offset / 3.5), ENudgeFailReason::NFR_ExceedMaxDistance) << offset;
	}
}

TEST(Hologram, RowsCannotPassThroughOtherBuildings)
{
	constexpr int32 Distance = 8;
	FHologramBench bench;
	const FVector start(0, 0, 5000);
	for (const FIntVector& way : {FIntVector(1, 0, 0), {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}})
	{
		const FVector step = FVector(way.X, way.Y, way.Z) * FVector(800, 800, 100);
		AQPFactoryBuildingHologram* const floor = Cast<AQPFactoryBuildingHologram>(bench.Hold(FloorRecipe));
		ASSERT_TRUE(floor);
		AQPBuildable* const smelter = bench.Build(
			TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"), FTransform(start + step * Distance));
		bench.AimAt(*floor, start);
		for (const int32 pieces : {1, Distance, Distance + 1})
		{
			floor->SetZoopAmount(way * pieces);
			floor->ResetConstructDisqualifiers();
			floor->ValidatePlacementAndCost(bench.Inventory);
			EXPECT_EQ(IsRefusedFor(*floor, UQPCDEncroachingClearance::StaticClass()), pieces >= Distance) << step * pieces;
			for (UInstancedStaticMeshComponent* const copies : TInlineComponentArray<UInstancedStaticMeshComponent*>(floor))
			{
				FTransform last;
				EXPECT_TRUE(!copies->ComponentHasTag(AQPHologram::HOLOGRAM_MESH_TAG) ||
							(copies->GetInstanceCount() == pieces && copies->GetInstanceTransform(pieces - 1, last, true) &&
								last.GetLocation().Equals(start + step * pieces, 1)))
					<< copies->GetInstanceCount() << " " << last.GetLocation() - start - step * pieces;
			}
		}
		smelter->Destroy();
		floor->Destroy();
	}
}

TEST(Hologram, CannotBeBuiltInsideAnIntactFence)
{
	FHologramBench bench;
	AQPHologram* const smelter = bench.Hold(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"));
	AQPDestructibleActor* const fence = bench.World->SpawnActor<AQPDestructibleActor>(
		LoadClass<AQPDestructibleActor>(nullptr, TEXT("/Game/World/Fence_Old.Fence_Old_C")), FVector(1000, 0, 0),
		FRotator::ZeroRotator);
	bench.AimAt(*smelter, FVector(1000, 0, 0));
	EXPECT_TRUE(IsRefusedFor(*smelter, UQPCDInvalidPlacement::StaticClass()));
	fence->Fracture(FVector::ZeroVector, 1000);
	bench.AimAt(*smelter, FVector(1000, 0, 0));
	EXPECT_FALSE(IsRefusedFor(*smelter, UQPCDInvalidPlacement::StaticClass()));
}

TEST(Hologram, CanBuildPolesSwitchesGeneratorsAndMachines)
{
	FHologramBench bench;
	for (const TCHAR* const building : {TEXT("LowPole"), TEXT("PowerSwitch"), TEXT("PrioritySwitch"), TEXT("WoodBurner"),
			 TEXT("Battery"), TEXT("SmallSmelter"), TEXT("TwoBeltPress")})
	{
		const FString recipe = FString::Printf(TEXT("/Game/Recipes/Recipe_Build%s.Recipe_Build%s_C"), building, building);
		AQPHologram* const hologram = bench.Hold(*recipe);
		ASSERT_TRUE(hologram) << testing::PrintToString(recipe);
		bench.AimAt(*hologram, FVector(1000, 0, 0));
		TArray<AActor*> children;
		EXPECT_TRUE(hologram->Construct(children, FNetConstructionID())) << testing::PrintToString(recipe);
	}
}

TEST(Hologram, SnapsToMatchingAttachmentPoints)
{
	const FContentFolder folder(TEXT("/HologramTests/"));
	folder.Write(TEXT("Shelf.json"), R"({
		"Point_Hook": { "parent": "QPAttachmentPointType" },
		"Build_Rack": {
			"parent": "QPBuildable",
			"components": {
				"Near": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [100, 0, 200] },
				"Far": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [100, 800, 200] }
			}
		},
		"Build_Shelf": {
			"parent": "QPBuildable",
			"mHologramClass": "QPBuildableHologram",
			"components": {
				"Back": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [-50, 0, 0], "RelativeRotation": { "Yaw": 180 } },
				"End": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [0, 30, 0], "RelativeRotation": { "Yaw": 90 } }
			}
		},
		"Desc_Shelf": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Shelf" },
		"Recipe_Shelf": { "parent": "QPRecipe", "mProducedIn": ["QPBuildGun"], "mProduct": [{ "ItemClass": "Desc_Shelf", "Amount": 1 }] }
	})");
	FHologramBench bench;
	AQPBuildable* const rack = bench.World->SpawnActor<AQPBuildable>(
		LoadClass<AQPBuildable>(nullptr, TEXT("/HologramTests/Build_Rack.Build_Rack_C")), FTransform(FVector(1000, 0, 0)));
	AQPHologram* const shelf = bench.Hold(TEXT("/HologramTests/Recipe_Shelf.Recipe_Shelf_C"));
	ASSERT_TRUE(rack && shelf);

	// The shelf stands with its back to the rack.
	bench.AimAt(*shelf, FVector(1100, 50, 150), rack);
	EXPECT_TRUE(shelf->GetActorLocation().Equals(FVector(1150, 0, 200), 0.1))
		<< testing::PrintToString(shelf->GetActorLocation().ToString());
	EXPECT_TRUE(shelf->CanConstruct());
	shelf->Scroll(1);
	bench.AimAt(*shelf, FVector(1100, 50, 150), rack);
	EXPECT_TRUE(shelf->GetActorLocation().Equals(FVector(1130, 0, 200), 0.1))
		<< testing::PrintToString(shelf->GetActorLocation().ToString());
	shelf->Scroll(-3);
	bench.AimAt(*shelf, FVector(1100, 750, 150), rack);
	EXPECT_TRUE(shelf->GetActorLocation().Equals(FVector(1150, 800, 200), 0.1))
		<< testing::PrintToString(shelf->GetActorLocation().ToString());
}

/** Lines on the ground show where a belt would run straight, and which machines stand side by side. */
TEST(Hologram, GuidelinesLeadOnlyToAlignedBuildings)
{
	const FString smelter = GetRecipe(TEXT("Recipes/BuildSmallSmelter"));
	FLinesBench bench;
	bench.Place(*smelter, FTransform::Identity);
	bench.Place(FloorRecipe, FTransform(FVector(0, -1500, 0)));
	bench.Place(*GetRecipe(TEXT("HallWall")), FTransform(FVector(-750, 0, 0)));
	AQPHologram* const preview = bench.Hold(*smelter);
	const UInstancedStaticMeshComponent* const lines = preview->FindComponentByClass<UInstancedStaticMeshComponent>();
	const struct
	{
		FVector Place;
		int32 Turn;
		/** Length of the only line, in cm. 0 without a line. */
		double Length;
	} cases[] = {
		{{1500, 0, 0}, 0, 1100},  // from the output to the input
		{{1500, 300, 0}, 0, 0},   // too far aside
		{{0, 1500, 0}, 0, 1500},  // side by side
		{{1500, 0, 0}, 90, 1500}, // one behind the other, but no belt would run straight
		{{1672, 750, 0}, 30, 0},  // the input is turned to the output, but not the other way round
		{{1500, 0, 900}, 0, 0},   // on another story
		{{-1500, 0, 0}, 0, 0},    // behind the wall
		{{-750, 2500, 0}, 0, 0},  // in line with the wall only
	};
	for (const auto& [place, turn, length] : cases)
	{
		preview->SetScrollRotateValue(turn);
		bench.AimAt(*preview, place);
		ASSERT_EQ(lines->GetInstanceCount(), length > 0 ? 1 : 0) << place << turn;
		FTransform line;
		EXPECT_TRUE(length == 0 || (lines->IsVisible() && lines->GetInstanceTransform(0, line, true)));
		EXPECT_TRUE(length == 0 || FMath::IsNearlyEqual(line.GetScale3D().X * 100, length, 1)) << place << line.GetScale3D();
	}
	preview->SetSnapToGuideLines(true);
	preview->SetScrollRotateValue(10);
	bench.AimAt(*preview, FVector(20, 1500, 0));
	EXPECT_TRUE(preview->GetActorLocation().Equals(FVector(0, 1500, 0), 0.1)) << preview->GetActorLocation();
	EXPECT_NEAR(preview->GetActorRotation().Yaw, 0, 0.1);
}

TEST(Hologram, RotationStepAndNudgingDependOnNearbyBuildings)
{
	const FString smelter = GetRecipe(TEXT("Recipes/BuildSmallSmelter"));
	FLinesBench bench;
	bench.Place(*smelter, FTransform::Identity);
	const FTransform place(FRotator(0, 30, 0), FVector(5000, 5000, 0));
	AQPBuildable* const floor = bench.Place(FloorRecipe, place);
	AQPHologram* const preview = bench.Hold(*smelter);
	const FVector free(9000, -5000, 0);
	const struct
	{
		FVector Place;
		AActor* Actor;
		bool SnapsToOthers;
		int32 Step;
	} cases[] = {{place.GetLocation() + FVector(0, 0, 50), floor, false, 90}, {free, nullptr, false, 10},
		{{250, 0, 0}, nullptr, true, 90}, {free, nullptr, true, 10}, {{0, 900, 0}, nullptr, true, 90},
		{free, nullptr, false, 10}};
	for (const auto& [aim, actor, snapsToOthers, step] : cases)
	{
		preview->SetSnapToGuideLines(snapsToOthers);
		preview->SetScrollRotateValue(0);
		bench.AimAt(*preview, aim, actor);
		preview->LockHologramPosition(true);
		preview->NudgeTowardsWorldDirection(FVector::ForwardVector);
		EXPECT_NEAR(preview->GetNudgeOffset().Rotation().Yaw, actor ? 30 : 0, 0.1) << aim;
		preview->LockHologramPosition(false);
		preview->Scroll(1);
		EXPECT_EQ(preview->GetScrollRotateValue(), step) << aim;
	}
}

TEST(Hologram, StaysInPlaceWhileAFloodlightIsTilted)
{
	FLinesBench bench;
	AQPHologram* const lamp = bench.Hold(*GetRecipe(TEXT("Recipes/BuildFloodlight")));
	const FVector place(1000, 0, 0);
	bench.AimAt(*lamp, place);
	const auto getTilt = [lamp]
	{
		double tilt = -1;
		lamp->ForEachComponent<USceneComponent>(false,
			[&](USceneComponent* part) {
				tilt =
					part->GetFName() == AQPBuildableFloodlight::FIXTURE_COMPONENT_NAME ? part->GetRelativeRotation().Pitch : tilt;
			});
		return tilt;
	};
	const double before = getTilt();
	EXPECT_FALSE(lamp->DoMultiStepPlacement(false));
	EXPECT_TRUE(lamp->IsChanged()) << "the player cannot place it anew";
	bench.AimAt(*lamp, place * 3);
	bench.Aim(*lamp, FHitResult());
	EXPECT_FALSE(lamp->IsHidden()) << "the player looks at the sky";
	EXPECT_TRUE(lamp->GetActorLocation().Equals(place, 0.1)) << lamp->GetActorLocation();
	lamp->Scroll(1);
	EXPECT_NEAR(getTilt(), before + 5, 0.1);
	lamp->SetSnapToGuideLines(true);
	lamp->Scroll(1);
	EXPECT_NEAR(getTilt(), before + 6, 0.1);
	lamp->Scroll(-100);
	EXPECT_NEAR(getTilt(), 0, 0.1);
	EXPECT_TRUE(lamp->DoMultiStepPlacement(false));
}

/** Otherwise, the server disconnects clients that build such a floodlight. */
TEST(Hologram, LimitsTheTiltOfFloodlightsFromContent)
{
	const FContentFolder folder(TEXT("/HologramTests/"));
	folder.Write(TEXT("Lamp.json"), R"({
		"Build_SteepLamp": { "parent": "Build_Floodlight", "mFixtureAngle": 75 },
		"Desc_SteepLamp": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_SteepLamp" },
		"Recipe_SteepLamp": { "parent": "QPRecipe", "mProduct": [{ "ItemClass": "Desc_SteepLamp", "Amount": 1 }] }
	})");
	FHologramBench bench;
	AQPHologram* const lamp = bench.Hold(TEXT("/HologramTests/Recipe_SteepLamp.Recipe_SteepLamp_C"));
	ASSERT_TRUE(lamp);
	EXPECT_TRUE(bench.Read(FHologramBench::Write(*lamp), lamp->GetRecipe()));
}

TEST(Hologram, ReportsVehiclesAndCreaturesInItsWay)
{
	FLinesBench bench;
	AQPHologram* const truck = bench.Hold(*GetRecipe(TEXT("Recipes/BuildTruck")));
	bench.AimAt(*truck, FVector(3000, 0, 0));
	TArray<AActor*> parts;
	const TPair<AActor*, UClass*> cases[] = {
		{truck->Construct(parts, FNetConstructionID()), UQPCDEncroachingVehicle::StaticClass()},
		{bench.World->SpawnActor<AQPCreature>(
			 LoadSample<AQPCreature>(TEXT("World/Creature_Hound")), FVector(9000, 0, 100), FRotator::ZeroRotator),
			UQPCDEncroachingCreature::StaticClass()}};
	truck->Destroy();
	AQPHologram* const smelter = bench.Hold(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")));
	for (const auto& [actor, reason] : cases)
	{
		ASSERT_TRUE(actor);
		bench.AimAt(*smelter, actor->GetActorLocation() * FVector(1, 1, 0));
		EXPECT_TRUE(IsRefusedFor(*smelter, reason)) << actor->GetClass()->GetName() << bench.GetReasons(*smelter);
	}
}

TEST(Hologram, ShowsArrowsInFrontOfItsPorts)
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	FHologramBench bench;
	for (const auto& [machine, numEach] :
		{TPair<const TCHAR*, int32>(TEXT("Recipes/BuildSmallSmelter"), 1), {TEXT("Recipes/BuildMixingPlant"), 2}})
	{
		const AQPHologram* const preview = bench.Hold(*GetRecipe(machine));
		for (const bool isInput : {true, false})
		{
			SCOPED_TRACE(testing::Message() << FString(machine) << (isInput ? " in" : " out"));
			int32 numArrows = 0;
			for (const UActorComponent* const mark : preview->GetComponentsByTag(UStaticMeshComponent::StaticClass(),
					 isInput ? AQPBuildableHologram::mInputConnectionMeshTag : AQPBuildableHologram::mOutputConnectionMeshTag))
			{
				const UStaticMeshComponent* const mesh = CastChecked<UStaticMeshComponent>(mark);
				EXPECT_EQ(mesh->GetMaterial(0),
					isInput ? settings->mDefaultInputConnectionMaterial : settings->mDefaultOutputConnectionMaterial);
				// The frame around the port has no offset.
				const FVector offset = mesh->GetRelativeLocation();
				const bool isArrow = !offset.IsZero();
				EXPECT_TRUE(!isArrow || offset.Equals(FVector(150, 0, 70), 0.1)) << offset;
				// Items and fluids flow along the arrow.
				const double flow = mesh->GetForwardVector() | mesh->GetAttachParent()->GetForwardVector();
				EXPECT_NEAR(flow, isArrow && isInput ? -1 : 1, 0.01);
				numArrows += isArrow;
			}
			EXPECT_EQ(numArrows, numEach);
		}
	}
}

TEST(Hologram, IsRefusedIfItsPoleCannotStand)
{
	FLinesBench bench;
	AQPBuildable* const pole = bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(2000, 0, 0));
	bench.Place(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")), FTransform::Identity);
	AQPHologram* const wire = bench.Hold(*GetRecipe(TEXT("Recipes/BuildPowerLine")));
	bench.AimAt(*wire, pole->GetActorLocation() + FVector(0, 0, 50), pole);
	EXPECT_FALSE(bench.Click(*wire));
	for (const auto& [place, canStand] : {TPair<FVector, bool>({1000, 0, 0}, true), {{0, 0, 0}, false}, {{1000, 0, 0}, true}})
	{
		bench.AimAt(*wire, place);
		EXPECT_EQ(wire->CanConstruct(), canStand) << place << bench.GetReasons(*wire);
		EXPECT_EQ(IsRefusedFor(*wire, UQPCDEncroachingSoftClearance::StaticClass()), !canStand) << place;
	}
	wire->Destroy();
	bench.World.Step();
	for (const AQPHologram* const rest : TActorRange<AQPHologram>(bench.World))
	{
		ADD_FAILURE() << rest->GetClass()->GetName() << " stays after its wire is put away";
	}
}

TEST(Hologram, RemovesOldMeshesWhenTheWallTypeChanges)
{
	FHologramBench bench;
	AQPBuildable* const ramp = bench.Build(*GetRecipe(TEXT("Ramp")), FTransform::Identity);
	AQPBuildable* const floor = bench.Build(FloorRecipe, FTransform(FVector(0, 5000, 0)));
	bench.ChooseMode(TEXT("Building/Mode_Row"));
	AQPHologram* const wall = bench.Hold(*GetRecipe(TEXT("HallWall")));
	const auto countParts = [wall]
	{
		TArray<const FQPClearanceData*> clearance;
		wall->GetClearanceData(clearance);
		const int32 numMeshes =
			wall->GetComponentsByTag(UStaticMeshComponent::StaticClass(), AQPHologram::HOLOGRAM_MESH_TAG).Num();
		return TPair<int32, int32>(clearance.Num(), numMeshes);
	};
	bench.Aim(*wall, LookAt(floor, FVector(300, 5000, 50), FVector::UpVector));
	const TPair<int32, int32> before = countParts();
	EXPECT_GT(before.Key, 0);
	EXPECT_GT(before.Value, 0);
	bench.Aim(*wall, LookAt(ramp, FVector(0, 400, 0), FVector::RightVector));
	EXPECT_EQ(countParts(), before) << "a wall that follows the slope";
	bench.Aim(*wall, LookAt(floor, FVector(300, 5000, 50), FVector::UpVector));
	EXPECT_EQ(countParts(), before);

	// While a row is drawn, the player can give it up.
	EXPECT_FALSE(wall->IsChanged());
	EXPECT_FALSE(wall->DoMultiStepPlacement(false));
	EXPECT_TRUE(wall->IsChanged());
	wall->OnBuildModeChanged(wall->GetDefaultBuildGunMode());
	EXPECT_FALSE(wall->IsChanged());
}

TEST(Hologram, ClearsOnlyTheBushesBelowIt)
{
	FLinesBench bench;
	FGrove::Plant(bench.World, FVector(1000, 0, 0));
	bench.World.Step(1.f / 64, 64);
	const TArray<FVector> bushes = FGrove::Find(bench.World, TEXT("Foliage_BerryBush"));
	const TArray<FVector> trees = FGrove::Find(bench.World, TEXT("Foliage_Tree"));
	ASSERT_EQ(bushes.Num(), FGrove::InRow);
	ASSERT_FALSE(trees.IsEmpty());
	for (const FVector& place : {bushes[2], trees[0]})
	{
		bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), place);
	}
	EXPECT_EQ(FGrove::Find(bench.World, TEXT("Foliage_BerryBush")).Num(), FGrove::InRow - 1);
	EXPECT_EQ(FGrove::Find(bench.World, TEXT("Foliage_Tree")).Num(), trees.Num());
}

TEST(Hologram, CeilingLampsHangBelowCeilingsAndCanBeRotated)
{
	FLinesBench bench;
	AQPBuildable* const floor = bench.Place(FloorRecipe, FTransform(FVector(0, 0, 600)));
	AQPHologram* const lamp = bench.Hold(*GetRecipe(TEXT("Recipes/BuildCeilingLamp")));
	bench.Aim(*lamp, LookAt(floor, FVector(100, 0, 650), FVector::UpVector));
	EXPECT_FALSE(bench.CanStand(*lamp)) << "on top of the floor";
	const FHitResult below = LookAt(floor, FVector(100, 0, 550), FVector::DownVector);
	for (const int32 turn : {90, 0})
	{
		lamp->SetScrollRotateValue(turn);
		bench.Aim(*lamp, below);
		EXPECT_TRUE(bench.CanStand(*lamp)) << bench.GetReasons(*lamp);
		EXPECT_NEAR(lamp->GetActorRotation().Yaw, turn, 0.1);
	}
	TArray<AActor*> parts;
	EXPECT_TRUE(lamp->Construct(parts, FNetConstructionID()));
	bench.Aim(*lamp, below);
	EXPECT_FALSE(bench.CanStand(*lamp)) << "another lamp hangs there";
}
