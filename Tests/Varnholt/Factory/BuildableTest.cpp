#include "Buildables/QPBuildableSparseDataObject.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "Buildables/QPFoundationSide.h"
#include "ContentBench.h"
#include "Decor/QPBuildableBeam.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "GameFramework/Character.h"
#include "Holograms/QPHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "TestBuildings.h"
#include "TestLamps.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// One building in a world without players

ATestDispenser::ATestDispenser()
{
	Output = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("Output0"));
	Output->SetupAttachment(RootComponent);
	Output->mDirection = EFactoryConnectionDirection::FCD_OUTPUT;
	Output->SetForwardPeekAndGrabToBuildable(true);
}

bool ATestDispenser::Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
	float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	if (connection != Output || Items.IsEmpty())
	{
		return false;
	}
	out_item = Items.Pop();
	return true;
}

bool ATestDispenser::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	if (connection == Output && !Items.IsEmpty())
	{
		out_items.Add(Items.Last());
	}
	return !out_items.IsEmpty();
}

TEST(Buildable, CanOutputItemsWithoutAnInventory)
{
	FTestWorld world;
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	ATestDispenser* const dispenser = world.Spawn<ATestDispenser>();
	dispenser->Items.Init(FInventoryItem(plate), 3);
	AQPBuildableStorage* const store = world->SpawnActor<AQPBuildableStorage>(
		LoadSample<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer")), FVector::ZeroVector, FRotator::ZeroRotator);
	store->ForEachComponent<UQPFactoryConnectionComponent>(false,
		[dispenser](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_INPUT)
			{
				connection->SetConnection(dispenser->Output);
			}
		});
	for (int32 step = 0; step < 5; ++step)
	{
		store->Factory_Tick(0.1f);
		EXPECT_EQ(dispenser->Items.Num() + store->GetStorageInventory()->GetNumItems(plate), 3);
	}
	EXPECT_TRUE(dispenser->Items.IsEmpty());
	IQPDismantleInterface::Execute_Dismantle(store);
	EXPECT_FALSE(dispenser->Output->IsConnected()) << "another container can be connected immediately";
}

TEST(Buildable, DebugTextHasOneLinePerClass)
{
	FTestWorld world;
	AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(static_cast<UWorld*>(world));
	const auto countLines = [&]
	{
		UCanvas* const canvas = NewObject<UCanvas>(world);
		canvas->DisplayDebugManager.Initialize(canvas, UEngine::GetSmallFont(), FVector2D(4, 50));
		float lineHeight = 0;
		float place = 0;
		buildings->DisplayDebug(canvas, FDebugDisplayInfo({TEXT("Factory")}, {}), lineHeight, place);
		return canvas->GetTexts().Num();
	};
	world.Spawn<ATestDispenser>();
	const int32 numLines = countLines();
	world.Spawn<ATestDispenser>();
	EXPECT_EQ(numLines, countLines()) << "one line for each class";
}

TEST(Buildable, ConnectionNamesMustMatchTheirDirection)
{
	using enum EFactoryConnectionDirection;
	const struct
	{
		const TCHAR* Name;
		EFactoryConnectionDirection Direction;
		bool IsValid;
	} cases[] = {
		{TEXT("ConveyorOutput1"), FCD_OUTPUT, true},
		{TEXT("output12"), FCD_OUTPUT, true},
		{TEXT("SnapOnly0"), FCD_SNAP_ONLY, true},
		{TEXT("Output"), FCD_OUTPUT, false},
		{TEXT("Input1"), FCD_OUTPUT, false},
		{TEXT("OutputA"), FCD_OUTPUT, false},
		{TEXT("PipeOutput1"), FCD_OUTPUT, false},
	};
	FTestWorld world;
	for (const auto& test : cases)
	{
		AQPBuildable* const building = world.Spawn<AQPBuildable>();
		NewObject<UQPFactoryConnectionComponent>(building, test.Name)->mDirection = test.Direction;
		FString mistake;
		EXPECT_EQ(building->VerifyDefaults(mistake), test.IsValid) << FString(test.Name) << mistake;
	}
}

TEST(Buildable, ProvidesAttachmentPointsForOthers)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Beams.json"), R"({
		"Point_Wood": { "parent": "QPBeamAttachmentPoint" },
		"Point_Steel": { "parent": "QPBeamAttachmentPoint" },
		"Point_Sign": { "parent": "QPAttachmentPointType", "mAllowedAttachmentPointSnapTypes": ["Point_Wood"] },
		"Deco_Beam": { "parent": "QPDecorationTemplate", "components": {
			"End": { "class": "QPAttachmentPointComponent", "mType": "Point_Wood", "RelativeLocation": [0, 0, 300] },
			"Handle": { "class": "QPAttachmentPointComponent", "mUsage": "EAPU_HologramOnly" } } },
		"Build_Beam": { "parent": "QPBuildable", "mDecoratorClass": "Deco_Beam", "components": {
			"Sign": { "class": "QPAttachmentPointComponent", "mType": "Point_Sign", "mUsage": "EAPU_BuildableOnly" } } }
	})");
	FTestWorld world;
	const AQPBuildable* const beam = world->SpawnActor<AQPBuildable>(
		LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Beam.Build_Beam_C")), FVector(500, 0, 0), FRotator::ZeroRotator);
	TArray<const FQPAttachmentPoint*> points;
	beam->GetAttachmentPoints(points);
	ASSERT_EQ(points.Num(), 2);
	const FQPAttachmentPoint& end = *points[0];
	const FQPAttachmentPoint& sign = *points[1];
	EXPECT_EQ(end.RelativeTransform.GetLocation(), FVector(0, 0, 300));
	EXPECT_EQ(end.Owner, beam);

	TArray<FQPAttachmentPoint> ofPreview;
	beam->CreateAttachmentPointsFromComponents(ofPreview, NewObject<AQPHologram>());
	ASSERT_EQ(ofPreview.Num(), 2);
	const FQPAttachmentPoint& handle = ofPreview[1];
	const FQPAttachmentPoint steel{
		FTransform(), LoadClass<UQPAttachmentPointType>(nullptr, TEXT("/Test/Point_Steel.Point_Steel_C")), nullptr};

	const struct
	{
		const char* What;
		const FQPAttachmentPoint& Point;
		const FQPAttachmentPoint& Target;
		bool Fits;
	} cases[] = {
		{"onto itself", end, end, false},
		{"two kinds of beams", steel, end, true},
		{"a sign onto what it allows", sign, end, true},
		{"a beam onto a sign", end, sign, false},
		{"a sign onto another beam", sign, steel, false},
		{"without a type", handle, sign, true},
		{"onto one without a type", sign, handle, true},
	};
	for (const auto& test : cases)
	{
		EXPECT_EQ(test.Point.CanAttachTo(test.Target), test.Fits) << test.What;
	}
}

TEST(Buildable, LegsReachDownToLowerGround)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Legs.json"), R"({
		"Mesh_Press": { "type": "StaticMesh", "BodySetup": { "AggGeom": { "BoxElems": [{ "X": 400, "Y": 200, "Z": 100 }] } }, "Sockets": [
			{ "class": "StaticMeshSocket", "SocketName": "foot_01", "RelativeLocation": [-150, 0, -50] },
			{ "class": "StaticMeshSocket", "SocketName": "foot_02", "RelativeLocation": [150, 0, -50] },
			{ "class": "StaticMeshSocket", "SocketName": "foot_3" } ] },
		"Build_Press": { "parent": "QPBuildable", "components": {
			"MainMesh": { "class": "StaticMeshComponent", "StaticMesh": "Mesh_Press", "RelativeLocation": [0, 0, 50] },
			"Legs": { "class": "QPFactoryLegsComponent", "attachTo": "MainMesh", "mLegSocketNames": ["foot_01", "foot_02", "foot_3"],
				"mLegMeshOverride": "/Game/Meshes/Mesh_Cube", "mFootMeshOverride": "/Game/Meshes/Mesh_Sack" } } }
	})");
	FTestWorld world;
	world.Spawn<ATestFloor>(FVector(-400, 0, -50));
	world.Spawn<ATestFloor>(FVector(400, 0, -350));
	world.Spawn<ACharacter>(FVector(150, 0, -200)); // legs do not stand on characters
	AQPBuildable* const press = world->SpawnActor<AQPBuildable>(
		LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Press.Build_Press_C")), FVector::ZeroVector, FRotator::ZeroRotator);
	UQPFactoryLegsComponent* const legs = press->FindComponentByClass<UQPFactoryLegsComponent>();
	const TArray<FFeetOffset> ground = legs->TraceFeetOffsets(press->GetActorTransform(), press);
	ASSERT_EQ(ground.Num(), 3);
	EXPECT_NEAR(ground[0].OffsetZ, 0, 0.1);
	EXPECT_NEAR(ground[1].OffsetZ, -300, 0.1);
	EXPECT_FALSE(ground[2].IsValidOffset) << "no number of two digits";
	EXPECT_TRUE(press->GetLightweightInstanceHandles().Handles.IsEmpty());

	legs->SetFeetOffsets(ground);
	press->SetupInstances(false);
	EXPECT_EQ(press->GetLightweightInstanceHandles().Handles.Num(), 4);
	TArray<FInstanceData> meshes;
	legs->CreateLegInstances(meshes);
	ASSERT_EQ(meshes.Num(), 4);
	EXPECT_NEAR(meshes[2].RelativeTransform.GetScale3D().Z, 3, 0.01) << "a leg from the socket to the ground";
	EXPECT_NEAR(meshes[3].RelativeTransform.GetLocation().Z, -300, 0.1);

	legs->PostLoadGame_Implementation(19, 0);
	EXPECT_FALSE(legs->HasValidLegs()) << "old saves know nothing of the ground";
	press->RemoveInstances();
	EXPECT_TRUE(press->GetLightweightInstanceHandles().Handles.IsEmpty());
}

TEST(Buildable, SharesTheDataThatItsClassDefines)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Halls.json"), R"({
		"Build_Hall": { "parent": "QPBuildable", "mCanContainLightweightInstances": true, "mAffectsOcclusion": true,
			"mOcclusionShape": "ROCS_Box_Special", "mOcclusionBoxInfo": [{ "Min": [0, 0, 300], "Max": [800, 800, 400], "IsValid": 1 }],
			"mInstanceDataCDO": { "Instances": [{ "Mesh": "/Game/Meshes/Mesh_Cube", "RelativeTransform": { "Translation": [0, 0, 50] } }] },
			"mBuildableSparseDataCDO": { "AlienOverClockingZOffset": 70 },
			"mClearanceData": [{ "ClearanceBox": { "Min": [0, 0, 0], "Max": [400, 800, 400], "IsValid": 1 } },
				{ "ClearanceBox": { "Min": [0, 0, 0], "Max": [400, 800, 400], "IsValid": 1 },
					"RelativeTransform": { "Translation": [400, 0, 0] } }] }
	})");
	FTestWorld world;
	const TSubclassOf<AQPBuildable> type = LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Hall.Build_Hall_C"));
	const FVector place(0, 5000, 0);
	AQPBuildable* const hall = world->SpawnActor<AQPBuildable>(type, place, FRotator::ZeroRotator);
	AQPBuildable* const other = world->SpawnActor<AQPBuildable>(type, FVector::ZeroVector, FRotator::ZeroRotator);

	ASSERT_TRUE(hall->GetBuildableSparseData());
	EXPECT_EQ(hall->GetBuildableSparseData()->AlienOverClockingZOffset, 70);
	EXPECT_EQ(hall->GetBuildableSparseData(), other->GetBuildableSparseData());
	EXPECT_EQ(hall->GetLightweightInstanceHandles().Handles.Num(), 1);
	EXPECT_EQ(hall->GetCachedBounds().Max, place + FVector(50, 50, 100));

	const FSimpleBuildingInfo rain = hall->GetRainOcclusionShape();
	ASSERT_EQ(rain.Components.Num(), 1);
	EXPECT_EQ(rain.Components[0].Bounds.Min, place + FVector(0, 0, 300));

	EXPECT_EQ(hall->GetCombinedClearanceBox().GetSize(), FVector(800, 800, 400));
	FQPClearanceData porch;
	porch.ClearanceBox = FBox(FVector(0, -200, 0), FVector(100, 0, 100));
	hall->AddClearanceData(porch);
	EXPECT_EQ(hall->GetCombinedClearanceBox().GetSize(), FVector(800, 1000, 400));
	EXPECT_EQ(other->GetCombinedClearanceBox().GetSize(), FVector(800, 800, 400));
	hall->ResetClearanceData();
	EXPECT_FALSE(hall->GetCombinedClearanceBox().IsValid);
}

TEST(FoundationSides, TurnWithTheFoundation)
{
	FFoundationSideSelectionFlags front;
	front.Front = front.Top = true;
	const struct
	{
		int32 Steps;
		EFoundationSide Side;
	} cases[] = {{1, EFoundationSide::FoundationLeft}, {2, EFoundationSide::FoundationBack},
		{-1, EFoundationSide::FoundationRight}, {4, EFoundationSide::FoundationFront}};
	for (const auto& test : cases)
	{
		for (int32 side = 0; side <= int32(EFoundationSide::Invalid); ++side)
		{
			EXPECT_EQ(front.RotateEdges(test.Steps).GetValueForSide(EFoundationSide(side)), side == int32(test.Side))
				<< test.Steps;
		}
	}
}

TEST(Buildable, RefundDependsOnItsLength)
{
	const struct
	{
		float Length;
		float Interval;
		int32 Times;
	} cases[] = {
		{1250, 100, 13}, {1249.99f, 100, 13}, {1249, 100, 12}, {40, 100, 1}, {0, 100, 1}, {500, 0, 1}, {500, 0.00005f, 1}};
	for (const auto& test : cases)
	{
		EXPECT_EQ(AQPBuildable::GetCostMultiplierForLength(test.Length, test.Interval), test.Times) << test.Length;
	}

	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Long.json"), R"({
		"Recipe_Beam": { "parent": "QPRecipe", "mIngredients": [{ "ItemClass": "/Game/Items/Desc_IronPlate", "Amount": 2 }] },
		"Build_Beam": { "parent": "QPBuildableBeam", "mDefaultLength": 100, "mMaxLength": 400, "mCanContainLightweightInstances": true,
			"mInstanceDataCDO": { "Instances": [{ "Mesh": "/Game/Meshes/Mesh_Cube" }] } },
		"Build_Hole": { "parent": "QPBuildablePassthrough", "mCostSegmentLength": 200 }
	})");
	const TSubclassOf<UQPRecipe> recipe = LoadClass<UQPRecipe>(nullptr, TEXT("/Test/Recipe_Beam.Recipe_Beam_C"));
	FTestWorld world;
	const auto build = [&](const TCHAR* type)
	{
		AQPBuildable* const building =
			world->SpawnActor<AQPBuildable>(LoadClass<AQPBuildable>(nullptr, type), FVector::ZeroVector, FRotator(0, 90, 0));
		building->SetBuiltWithRecipe(recipe);
		return building;
	};
	const auto getRefund = [](const AQPBuildable* building)
	{
		TArray<FItemAmount> cost;
		building->Stat_Cost(cost);
		return cost.IsEmpty() ? 0 : cost[0].Amount;
	};

	AQPBuildableBeam* const beam = CastChecked<AQPBuildableBeam>(build(TEXT("/Test/Build_Beam.Build_Beam_C")));
	beam->SetLength(250);
	EXPECT_EQ(getRefund(beam), 6);
	beam->SetLength(5000);
	EXPECT_EQ(beam->GetLength(), 400);
	TArray<const FQPAttachmentPoint*> points;
	beam->GetAttachmentPoints(points);
	ASSERT_EQ(points.Num(), 1);
	EXPECT_EQ(points[0]->RelativeTransform.GetLocation(), FVector(400, 0, 0)) << "as the beam sees it";

	AQPBuildablePassthrough* const hole = CastChecked<AQPBuildablePassthrough>(build(TEXT("/Test/Build_Hole.Build_Hole_C")));
	EXPECT_EQ(hole->GetSnappedBuildingThickness(), hole->GetClearanceMinHeight());
	hole->SetSnappedBuildingThickness_BeforeBeginPlay(600);
	EXPECT_EQ(getRefund(hole), 6);

	ATestDispenser* const lift = world.Spawn<ATestDispenser>();
	hole->SetTopSnappedConnection(lift->Output);
	FVector free;
	EXPECT_TRUE(hole->GetValidAttachDirection(free) && free.Z < 0);
	TArray<AActor*> parts;
	IQPDismantleInterface::Execute_GetChildDismantleActors(hole, parts);
	EXPECT_EQ(parts, TArray<AActor*>({lift}));
	ATestDispenser* const fasterLift = world.Spawn<ATestDispenser>();
	hole->OnAttachedBuildableReplaced(lift, fasterLift->Output);
	EXPECT_EQ(hole->GetTopSnappedConnection(), fasterLift->Output);
	hole->OnAttachedBuildableDismantled(fasterLift);
	EXPECT_TRUE(hole->GetValidAttachDirection(free) && free.IsZero());
}
