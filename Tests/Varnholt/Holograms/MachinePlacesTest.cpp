#include "Buildables/QPFactoryLegsComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "ContentBench.h"
#include "StructuresBench.h"

// Where machines stand: on uneven ground, in water, and beside each other

TEST(Machines, StandOnSlopesAndUnevenGround)
{
	FLinesBench bench;
	AQPHologram* const container = bench.Hold(*GetRecipe(TEXT("Recipes/BuildSmallContainer")));
	for (const auto& [pitch, canStand] : {TPair<double, bool>(25, true), {50, false}})
	{
		const FVector place(0, pitch * 100, 5000);
		bench.AddGround(place, 1000)->SetActorRotation(FRotator(pitch, 0, 0));
		FHitResult slope;
		ASSERT_TRUE(
			bench.World->LineTraceSingleByChannel(slope, place + FVector(0, 0, 900), place - FVector(0, 0, 900), ECC_Visibility));
		bench.AimAt(*container, slope.Location);
		EXPECT_EQ(bench.CanStand(*container), canStand) << pitch << bench.GetReasons(*container);
	}

	// The feet of this machine reach down to the ground beside a step.
	bench.AddGround(FVector(1000, -9000, 50), 1000);
	AQPHologram* const smelter = bench.Hold(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")));
	bench.AimAt(*smelter, FVector(0, -9000, 50));
	EXPECT_NEAR(smelter->GetActorLocation().Z, 50, 1);
	const auto countLowFeet = [](const AActor* machine)
	{
		const auto isLow = [](const FFeetOffset& foot) { return FMath::IsNearlyEqual(foot.OffsetZ, -50.f, 1.f); };
		return machine->FindComponentByClass<UQPFactoryLegsComponent>()->GetCachedFeetOffsets().FilterByPredicate(isLow).Num();
	};
	EXPECT_EQ(countLowFeet(smelter), 2);
	smelter->LockHologramPosition(true);
	for (const auto& [nudge, numLow] : {TPair<double, int32>(400, 0), {0, 2}})
	{
		smelter->SetNudgeOffset(FVector(nudge, 0, 0));
		smelter->SetHologramNudgeLocation();
		EXPECT_EQ(countLowFeet(smelter), numLow) << nudge;
	}
	TArray<AActor*> parts;
	EXPECT_EQ(countLowFeet(bench.BuildOnServer(*smelter, parts)), 2);
	smelter->LockHologramPosition(false);
	bench.AimAt(*smelter, FVector(400, -9000, 50));
	EXPECT_NEAR(smelter->GetActorLocation().Z, 50, 1) << "it does not stand on the feet of its neighbor";
}

TEST(Machines, StandOnLevelGroundIfContentAllowsNoSlopes)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Level.json"), R"({
		"Holo_Level": { "parent": "QPFactoryHologram", "mMaxPlacementFloorAngle": 0 },
		"Build_Level": { "parent": "/Game/Machines/Build_SmallContainer", "mHologramClass": "Holo_Level" },
		"Desc_Level": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Level" },
		"Recipe_Level": { "parent": "/Game/Recipes/Recipe_BuildSmallContainer", "mProduct": [{ "ItemClass": "Desc_Level", "Amount": 1 }] }
	})");
	FLinesBench bench;
	AQPHologram* const preview = bench.Hold(TEXT("/Test/Recipe_Level.Recipe_Level_C"));
	bench.AimAt(*preview, FVector::ZeroVector);
	EXPECT_TRUE(bench.CanStand(*preview)) << bench.GetReasons(*preview);
}

TEST(Machines, LineUpWithOthersOnAllSides)
{
	FLinesBench bench;
	const TCHAR* const smelter = TEXT("Recipes/BuildSmallSmelter");
	AQPHologram* const preview = bench.Hold(*GetRecipe(smelter));
	preview->SetSnapToGuideLines(true);
	for (const double turn : {0., 30.})
	{
		// The second machine stands lower than the ground around it.
		const FTransform other(FRotator(0, turn, 0), FVector(0, -turn * 200, -turn * 2));
		bench.Place(*GetRecipe(smelter), other);
		for (const double yaw : {0., 90., 180., 270.})
		{
			const FVector way = FRotator(0, yaw, 0).Vector();
			bench.AimAt(*preview, other.TransformPosition(way * 250) * FVector(1, 1, 0));
			const FVector place = other.InverseTransformPosition(preview->GetActorLocation()) * FVector(1, 1, 0);
			EXPECT_TRUE(place.Equals(way * 400, 0.1)) << turn << " " << place;
			EXPECT_NEAR(preview->GetActorLocation().Z, 0, 0.1);
			EXPECT_NEAR(preview->GetActorForwardVector() | other.GetUnitAxis(EAxis::X), 1, 0.01);
			EXPECT_TRUE(bench.CanStand(*preview)) << bench.GetReasons(*preview);
		}
		preview->Scroll(1);
		bench.AimAt(*preview, other.TransformPosition(FVector(250, 0, 0)) * FVector(1, 1, 0));
		EXPECT_NEAR(preview->GetActorForwardVector() | other.GetUnitAxis(EAxis::Y), 1, 0.01) << "it turns by quarters";
		preview->Scroll(-1);
	}

	// Beside a larger building, machines can stand at any meter of its side.
	const FVector tower(9000, 0, 0);
	bench.Place(*GetRecipe(TEXT("DeliveryTower")), FTransform(tower));
	for (const bool isAutomatic : {false, true})
	{
		// An option of the player does without the key what the key does otherwise.
		preview->SetSnapToGuideLines(!isAutomatic);
		preview->SetUseAutomaticBuildClearanceOverlapSnapp(isAutomatic);
		bench.AimAt(*preview, tower + FVector(650, 330, 0));
		EXPECT_TRUE(preview->GetActorLocation().Equals(tower + FVector(800, 300, 0), 0.1)) << preview->GetActorLocation() - tower;
		bench.AimAt(*preview, tower + FVector(650, 560, 0));
		EXPECT_NEAR(preview->GetActorLocation().Y, 400, 0.1) << "both end at the same corner";
	}

	// Beside a machine at the edge of a platform, there is nothing to stand on.
	for (const TCHAR* const recipe : {smelter, TEXT("Recipes/BuildSmallContainer")})
	{
		const FVector edge(0, 9000, 2000);
		AQPBuildable* const other = bench.Place(*GetRecipe(recipe), FTransform(edge));
		AQPHologram* const beside = bench.Hold(*GetRecipe(recipe));
		beside->SetSnapToGuideLines(true);
		// The player has aimed at the top of the other building before, where containers can stand.
		bench.AimAt(*beside, edge + FVector(0, 0, 400), other);
		bench.AimAt(*beside, edge + FVector(200, 0, 100), other);
		EXPECT_NEAR(beside->GetActorLocation().X, 400, 0.1);
		bench.AimAt(*beside, edge + FVector(250, 0, 0));
		EXPECT_NEAR(beside->GetActorLocation().X, 400, 0.1);
		EXPECT_FALSE(bench.CanStand(*beside)) << testing::PrintToString(FString(recipe));
		other->Destroy();
		beside->Destroy();
	}

	// Farther away, their ports are in line with those of the other machine.
	AQPHologram* const press = bench.Hold(*GetRecipe(TEXT("Recipes/BuildTwoBeltPress")));
	press->SetSnapToGuideLines(true);
	bench.AimAt(*press, FVector(1000, 10, 0));
	EXPECT_NEAR(FMath::Abs(press->GetActorLocation().Y), 100, 0.1) << "its inputs are 1 m beside its middle";

	// The player aims near the line of a pipe port. The output of this machine is 50 cm farther from its middle than the input.
	const FVector plant(0, -15000, 0);
	bench.Place(*GetRecipe(TEXT("Recipes/BuildMixingPlant")), FTransform(plant));
	for (const auto& [aim, place] : {TPair<FVector, double>({1200, 140, 0}, 50), {{-1200, 90, 0}, -50}})
	{
		AQPHologram* const next = bench.Hold(*GetRecipe(TEXT("Recipes/BuildMixingPlant")));
		next->SetSnapToGuideLines(true);
		bench.AimAt(*next, plant + aim);
		EXPECT_NEAR(next->GetActorLocation().Y - plant.Y, place, 0.1);
		// The last value of each line is 1 if the fluid flows from the existing machine to the preview.
		const UInstancedStaticMeshComponent* const lines = next->FindComponentByClass<UInstancedStaticMeshComponent>();
		ASSERT_GT(lines->GetInstanceCount(), 0);
		EXPECT_EQ(lines->PerInstanceSMCustomData.Last(), aim.X > 0 ? 1 : 0);
		next->Destroy();
	}
	AQPHologram* const aside = bench.Hold(*GetRecipe(TEXT("Recipes/BuildMixingPlant")));
	bench.AimAt(*aside, plant + FVector(0, 1200, 0));
	FTransform line;
	EXPECT_TRUE(aside->FindComponentByClass<UInstancedStaticMeshComponent>()->GetInstanceTransform(0, line, true));
	EXPECT_TRUE(line.GetLocation().Equals(plant + FVector(0, 600, 0), 1)) << "the line ends at both machines";
}

TEST(Drills, StandOnTheNearestResourceThatTheyCanUse)
{
	FLinesBench bench;
	const TPair<const TCHAR*, FVector> nodes[] = {{TEXT("World/Node_Iron"), {0, 0, 0}}, {TEXT("World/Node_Coal"), {300, 0, 0}},
		{TEXT("World/Node_Vent"), {0, 3000, 0}}, {TEXT("World/Node_Well"), {0, 6000, 0}}, {TEXT("World/Deposit"), {0, 9000, 0}}};
	for (const auto& [node, place] : nodes)
	{
		bench.World->SpawnActor<AActor>(LoadSample<AActor>(node), place, FRotator::ZeroRotator);
	}
	const struct
	{
		const TCHAR* Building;
		FVector Aim;
		FVector Place;
		/** Null if the building can stand there. */
		UClass* Reason = nullptr;
	} cases[] = {
		{TEXT("GroundDrill"), {100, 50, 0}, {0, 0, 0}},
		{TEXT("GroundDrill"), {200, 50, 0}, {300, 0, 0}},
		{TEXT("GroundDrill"), {0, 3000, 0}, {0, 3000, 0}, UQPCDNeedsResourceNode::StaticClass()},
		{TEXT("GroundDrill"), {0, 9000, 0}, {0, 9000, 0}, UQPCDResourceDeposit::StaticClass()},
		{TEXT("VentGenerator"), {100, 3000, 0}, {0, 3000, 0}},
		{TEXT("VentGenerator"), {0, 0, 0}, {0, 0, 0}, UQPCDNeedsResourceNode::StaticClass()},
		{TEXT("WellHead"), {0, 6100, 0}, {0, 6000, 0}},
		{TEXT("WellHead"), {0, 3000, 0}, {0, 3000, 0}, UQPCDNeedsFrackingCoreNode::StaticClass()},
	};
	AQPHologram* preview = nullptr;
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(test.Building)) + testing::PrintToString(test.Aim));
		const FString recipe = GetRecipe(*FString::Printf(TEXT("Recipes/Build%s"), test.Building));
		if (!preview || preview->GetRecipe()->GetPathName() != recipe)
		{
			preview = bench.Hold(*recipe);
		}
		preview->SetScrollRotateValue(90);
		bench.AimAt(*preview, test.Aim);
		EXPECT_TRUE(preview->GetActorLocation().Equals(test.Place, 1)) << preview->GetActorLocation();
		EXPECT_NEAR(preview->GetActorRotation().Yaw, 90, 0.1);
		EXPECT_EQ(bench.CanStand(*preview), !test.Reason) << bench.GetReasons(*preview);
		EXPECT_TRUE(!test.Reason || IsRefusedFor(*preview, test.Reason)) << bench.GetReasons(*preview);
		EXPECT_FALSE(bench.Nudge(*preview, FVector(100, 0, 0))) << "it would leave its node";
		preview->LockHologramPosition(false);
	}

	// A faster drill takes over the direction of the old one, so that the belt still fits.
	AQPHologram* const drill = bench.Hold(*GetRecipe(TEXT("Recipes/BuildGroundDrill")));
	drill->SetScrollRotateValue(90);
	bench.AimAt(*drill, FVector::ZeroVector);
	TArray<AActor*> parts;
	AActor* const old = bench.BuildOnServer(*drill, parts);
	ASSERT_TRUE(old);
	AQPHologram* const faster = bench.Hold(*GetRecipe(TEXT("Recipes/BuildFastDrill")));
	bench.AimAt(*faster, FVector(100, 0, 300), old);
	EXPECT_TRUE(faster->GetActorTransform().Equals(old->GetActorTransform(), 0.1)) << faster->GetActorRotation();
	EXPECT_TRUE(bench.CanStand(*faster)) << bench.GetReasons(*faster);
}

TEST(ResourceNodes, KeepBuildingsOutOfTheirClearance)
{
	const FContentFolder folder(TEXT("/Nodes/"));
	folder.Write(TEXT("Nodes.json"), R"({
		"Node_Iron": {
			"parent": "/Game/World/Node_Iron",
			"mClearanceData": [{ "ClearanceBox": { "Min": [-100, -100, 0], "Max": [100, 100, 100], "IsValid": 1 } }]
		},
		"Node_SoftIron": {
			"parent": "/Game/World/Node_Iron",
			"mClearanceData": [{ "Type": "CT_Soft", "ClearanceBox": { "Min": [-100, -100, 0], "Max": [100, 100, 100], "IsValid": 1 } }]
		}
	})");
	FLinesBench bench;
	const FVector soft(0, 3000, 0);
	bench.World->SpawnActor<AActor>(
		LoadClass<AActor>(nullptr, TEXT("/Nodes/Node_Iron.Node_Iron_C")), FVector::ZeroVector, FRotator::ZeroRotator);
	bench.World->SpawnActor<AActor>(
		LoadClass<AActor>(nullptr, TEXT("/Nodes/Node_SoftIron.Node_SoftIron_C")), soft, FRotator::ZeroRotator);
	AQPHologram* const container = bench.Hold(*GetRecipe(TEXT("Recipes/BuildSmallContainer")));
	bench.AimAt(*container, FVector::ZeroVector);
	EXPECT_TRUE(IsRefusedFor(*container, UQPCDEncroachingClearance::StaticClass())) << bench.GetReasons(*container);
	AQPHologram* const drill = bench.Hold(*GetRecipe(TEXT("Recipes/BuildGroundDrill")));
	bench.AimAt(*drill, soft);
	EXPECT_TRUE(bench.CanStand(*drill)) << bench.GetReasons(*drill);
}

TEST(Containers, StandOnOthersWhileTheirBuilderAimsAtTheUpperPart)
{
	FLinesBench bench;
	const FString recipe = GetRecipe(TEXT("Recipes/BuildSmallContainer"));
	AQPBuildable* const lower = bench.Place(*recipe, FTransform::Identity);
	AQPHologram* const preview = bench.Hold(*recipe);
	// The preview stays on top until the player aims clearly lower.
	for (const auto& [height, isOnTop] : {TPair<double, bool>(200, false), {300, true}, {200, true}, {100, false}, {200, false}})
	{
		bench.Aim(*preview, LookAt(lower, FVector(200, 0, height), FVector::ForwardVector));
		EXPECT_EQ(preview->GetActorLocation().Equals(FVector(0, 0, 400), 0.1), isOnTop) << height << preview->GetActorLocation();
	}
	for (const double yaw : {0., 180.})
	{
		bench.Aim(*preview, LookAt(lower, FVector(200, 0, 300), FVector::ForwardVector));
		EXPECT_NEAR(FMath::Abs(preview->GetActorRotation().Yaw), yaw, 0.1);
		preview->Scroll(1);
	}
}

TEST(Containers, NeedNoLegsOnOthers)
{
	const FContentFolder folder(TEXT("/Wide/"));
	folder.Write(TEXT("Wide.json"), R"({
		"Mesh_Wide": { "type": "StaticMesh", "Sockets": [{ "SocketName": "foot_01", "RelativeLocation": [350, 0, 0] }] },
		"Legs_Wide": { "parent": "QPFactoryLegsComponent", "mLegSocketNames": ["foot_01"] },
		"Build_WideBox": { "parent": "/Game/Machines/Build_SmallContainer",
			"components": { "MainMesh": { "StaticMesh": "Mesh_Wide" }, "Legs": { "class": "Legs_Wide", "attachTo": "MainMesh" } } },
		"Desc_WideBox": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_WideBox" },
		"Recipe_WideBox": { "parent": "/Game/Recipes/Recipe_Build", "mProduct": [{ "ItemClass": "Desc_WideBox", "Amount": 1 }] },
		"Build_WideTank": { "parent": "/Game/Pipes/Build_Tank",
			"components": { "MainMesh": { "StaticMesh": "Mesh_Wide" }, "Legs": { "class": "Legs_Wide", "attachTo": "MainMesh" } } },
		"Desc_WideTank": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_WideTank" },
		"Recipe_WideTank": { "parent": "/Game/Recipes/Recipe_Build", "mProduct": [{ "ItemClass": "Desc_WideTank", "Amount": 1 }] }
	})");
	for (const auto& [lower, upper] : {TPair<const TCHAR*, const TCHAR*>(TEXT("Recipes/BuildSmallContainer"), TEXT("WideBox")),
			 {TEXT("Pipes/BuildTank"), TEXT("WideTank")}})
	{
		FLinesBench bench;
		AQPBuildable* const below = bench.Place(*GetRecipe(lower), FTransform::Identity);
		AQPHologram* const preview = bench.HoldRecipe(*(FString(TEXT("/Wide/Recipe_")) + upper));
		bench.AimAt(*preview, FVector(0, 0, 400), below);
		// The foot is outside the lower building. The ground there is farther below than legs can reach.
		TArray<AActor*> parts;
		const AQPBuildable* const built = bench.Construct<AQPBuildable>(*preview, parts);
		ASSERT_TRUE(built);
		EXPECT_GT(built->GetActorLocation().Z, 300);
		EXPECT_TRUE(built->FindComponentByClass<UQPFactoryLegsComponent>()->GetCachedFeetOffsets().IsEmpty());
	}
}

TEST(WaterPumps, StandInDeepWaterInLineWithOthers)
{
	const FContentFolder folder(TEXT("/Ponds/"));
	folder.Write(TEXT("Pond.json"), R"({
		"Pond": {
			"parent": "/Game/World/Lake",
			"components": { "BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 1500, "Y": 1500, "Z": 800 }] } } } }
		}
	})");
	FLinesBench bench;
	const FVector surface(0, 0, 5400);
	bench.World->SpawnActor<AActor>(
		LoadClass<AActor>(nullptr, TEXT("/Ponds/Pond.Pond_C")), surface - FVector(0, 0, 400), FRotator::ZeroRotator);
	AQPHologram* const pump = bench.Hold(*GetRecipe(TEXT("Recipes/BuildWaterPump")));
	for (const int32 turn : {90, 0})
	{
		pump->SetScrollRotateValue(turn);
		bench.AimAt(*pump, surface + FVector(-410, -400, 0));
		EXPECT_TRUE(pump->GetActorLocation().Equals(surface + FVector(-410, -400, 0), 1)) << pump->GetActorLocation();
		EXPECT_NEAR(pump->GetActorRotation().Yaw, turn, 0.1);
		EXPECT_TRUE(bench.CanStand(*pump)) << bench.GetReasons(*pump);
	}
	TArray<AActor*> parts;
	pump->Construct(parts, FNetConstructionID());
	pump->SetSnapToGuideLines(true);
	pump->SetScrollRotateValue(20);
	bench.AimAt(*pump, surface + FVector(-400, 50, 0));
	EXPECT_NEAR(pump->GetActorRotation().Yaw, 0, 0.1);
	EXPECT_TRUE(pump->GetActorLocation().Equals(surface + FVector(-410, 50, 0), 1)) << pump->GetActorLocation();
	EXPECT_TRUE(bench.CanStand(*pump)) << bench.GetReasons(*pump);
	bench.Aim(*pump, LookThrough(surface + FVector(-400, 50, 300), surface + FVector(-400, 50, -300)));
	EXPECT_FALSE(pump->IsHidden()) << "the ground is out of reach";
	bench.AimAt(*pump, FVector(5000, 0, 0));
	EXPECT_FALSE(bench.CanStand(*pump)) << "on land";
	// A rock below one corner
	bench.AddGround(surface + FVector(-230, 230, -100), 100);
	bench.AimAt(*pump, surface + FVector(-400, 50, 0));
	EXPECT_FALSE(bench.CanStand(*pump)) << "it is only 1 m deep there";
}
