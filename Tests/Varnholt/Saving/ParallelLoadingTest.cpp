#include "AssetRegistry/IAssetRegistry.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "Storage/QPBuildableStorage.h"
#include "TestFactory.h"

#include <gtest/gtest.h>

/** Items that are not loaded until somebody asks for them. */
struct FLateItems : FContentFolder
{
	static constexpr int32 Count = 40;

	FLateItems() : FContentFolder(TEXT("/Late/"))
	{
		for (int32 index = 0; index < Count; ++index)
		{
			const FString json = FString::Printf(TEXT("{ \"Part%d\": { \"parent\": \"QPItemDescriptor\" } }"), index);
			Write(*FString::Printf(TEXT("Part%d.json"), index), TCHAR_TO_UTF8(*json));
		}
	}
	static FString GetPath(int32 index) { return FString::Printf(TEXT("/Late/Part%d.Part%d_C"), index, index); }
};

/** Builds several buildings of each type in the game. Returns their number. */
static int32 BuildAllKinds(FTestWorld& world)
{
	constexpr int32 numEach = 15;
	int32 count = 0;
	TSet<FTopLevelAssetPath> names;
	IAssetRegistry::GetChecked().GetDerivedClassNames({AQPBuildable::StaticClass()->GetClassPathName()}, names);
	for (const FTopLevelAssetPath& name : names)
	{
		if (!name.ToString().StartsWith(TEXT("/Game/")))
		{
			continue;
		}
		UClass* const type = LoadClass<AQPBuildable>(nullptr, *name.ToString());
		if (!type || type->HasAnyClassFlags(CLASS_Abstract) || type->IsChildOf<AQPBuildableBlueprintDesigner>())
		{
			continue;
		}
		for (int32 index = 0; index < numEach; ++index)
		{
			const FTransform place(FVector(count % 50 * 4000, count / 50 * 4000, 100));
			AQPBuildable* const building = world->SpawnActorDeferred<AQPBuildable>(type, place);
			if (IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(building))
			{
				const FVector way(1500, 0, 0);
				*line->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
			}
			building->FinishSpawning(place);
			++count;
		}
	}
	return count;
}

/** Reading a save with several threads has to give the same world as reading it with the game thread alone. */
TEST(ParallelLoading, GivesTheSameWorldAsASingleThread)
{
	const FTestRecipes recipes;
	{
		const FLateItems items;
		FSavedWorld world(TEXT("FlatGround"));
		BuildTestFactory(world);
		EXPECT_GT(BuildAllKinds(world), 1500);
		// Other threads can read these inventories only up to the item that has to be loaded.
		const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
		UClass* const containerClass = LoadSample<AActor>(TEXT("Machines/Build_SmallContainer"));
		for (int32 index = 0; index < FLateItems::Count; ++index)
		{
			UQPInventoryComponent* const inventory =
				CastChecked<AQPBuildableStorage>(world->SpawnActor(containerClass))->GetStorageInventory();
			inventory->AddStack(FInventoryStack(5, plate));
			inventory->AddStack(FInventoryStack(1, LoadClass<UQPItemDescriptor>(nullptr, *FLateItems::GetPath(index))));
			inventory->AddStack(FInventoryStack(500, plate));
		}
		world.Step(1.f / 16, 16);
		world.Save(TEXT("All"));
	}
	const auto loadAndSave = [&](const TCHAR* isShared, const TCHAR* saveName)
	{
		const FLateItems items;
		EXPECT_FALSE(FindObject<UClass>(nullptr, *FLateItems::GetPath(0)));
		IConsoleManager::Get()
			.FindConsoleVariable(TEXT("QP.SaveSession.EnableParallelSerialize"))
			->Set(isShared, ECVF_SetByConsole);
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=All"));
		// Poles whose wires lead only to themselves have a circuit until the first factory tick. Its name would differ each time.
		world.Step(0.f);
		world.Save(saveName);
		EXPECT_TRUE(FindObject<UClass>(nullptr, *FLateItems::GetPath(0)));
	};
	loadAndSave(TEXT("0"), TEXT("Alone"));
	loadAndSave(TEXT("1"), TEXT("Shared"));
	TestHooks::ResetConsole();
	const FSavedGame alone(TEXT("Alone"));
	EXPECT_GT(alone.Objects.Num(), 3000);
	for (const FString& difference : alone.FindDifferences(FSavedGame(TEXT("Shared"))))
	{
		ADD_FAILURE() << difference;
	}
}
