#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "EngineUtils.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Storage/QPBuildableStorage.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	AQPBuildable* Place(UWorld* world, const TCHAR* type, const FVector& place, AQPBuildableBlueprintDesigner* room = nullptr)
	{
		AQPBuildable* const building = world->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(type), FTransform(place));
		if (room)
		{
			building->SetInsideBlueprintDesigner(room);
			room->OnBuildableConstructedInsideDesigner(building);
		}
		building->FinishSpawning(FTransform(place));
		return building;
	}
}

TEST(SavedBlueprintDesigners, KeepUnfinishedBlueprints)
{
	const TCHAR* const containerType = TEXT("Machines/Build_SmallContainer");
	const TCHAR* const floorType = TEXT("Building/Build_HallFloor");
	{
		FSavedWorld world(TEXT("FlatGround"));
		auto* const room =
			Cast<AQPBuildableBlueprintDesigner>(Place(world, TEXT("Blueprints/Build_DraftingRoom"), FVector(9000, 0, 0)));
		room->SetStorage(Cast<AQPBuildableStorage>(Place(world, containerType, FVector(7000, 600, 0))));
		Place(world, containerType, FVector(9000, 0, 100), room);
		Place(world, floorType, FVector(9800, 800, 150), room);
		world.Step(0.02f, 10);
		room->GetClass()
			->FindPropertyByName(TEXT("mCurrentRecordData"))
			->ContainerPtrToValuePtr<FBlueprintRecord>(room)
			->BlueprintName = TEXT("Half");
		world.Save(TEXT("Rooms"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Rooms"));
	world.Save(TEXT("RoomsAgain"));
	for (const FString& difference : FSavedGame(TEXT("RoomsAgain")).FindDifferences(FSavedGame(TEXT("Rooms"))))
	{
		ADD_FAILURE() << testing::PrintToString(difference);
	}
	world.Step(0.02f, 10);
	const AQPBuildableBlueprintDesigner* const room = *TActorIterator<AQPBuildableBlueprintDesigner>(world);
	ASSERT_TRUE(room);
	EXPECT_EQ(room->GetCurrentBlueprintRecord().BlueprintName, TEXT("Half"));
	ASSERT_TRUE(room->GetStorage());
	EXPECT_EQ(room->GetStorage()->GetParentBuildableActor(), room);
	ASSERT_EQ(room->GetBuildables().Num(), 2) << "floors in a room stay actors";
	for (const AQPBuildable* const building : room->GetBuildables())
	{
		ASSERT_TRUE(building);
		EXPECT_EQ(building->GetBlueprintDesigner(), room);
		EXPECT_FALSE(AQPBuildableSubsystem::Get(world)->GetAllBuildablesRef().Contains(building))
			<< "a plan is no part of the factory";
	}
}
