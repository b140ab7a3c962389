#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Environment/QPScannableSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "Storage/QPBuildableStorage.h"
#include "Vehicles/QPDroneMovementComponent.h"
#include "Vehicles/QPSplinePathMovementComponent.h"

#include <gtest/gtest.h>

namespace
{
	/** An island with a cave that is loaded and unloaded, and a harbor that is always loaded. Each has a chest and a shrub. */
	struct FIsland : FContentFolder
	{
		FIsland() : FContentFolder(TEXT("/Saved/"))
		{
			Write(TEXT("Island.json"), R"({
				"Island": { "type": "Map", "actors": { "Chest": { "class": "Build_SmallContainer" }, "Shrub": { "class": "Pickup_Shrub" } },
					"levels": { "/Saved/Cave": {}, "/Saved/Harbour": { "alwaysLoaded": true } } },
				"Cave": { "type": "Map", "actors": { "Chest": { "class": "Build_SmallContainer" }, "Shrub": { "class": "Pickup_Shrub" } } },
				"Harbour": { "type": "Map", "actors": { "Chest": { "class": "Build_SmallContainer" }, "Shrub": { "class": "Pickup_Shrub" } } }
			})");
		}
	};

	class FIslandWorld : public FSavedWorld
	{
	public:
		explicit FIslandWorld(const FString& options = FString()) : FSavedWorld(TEXT("/Saved/Island"), options) {}

		enum ECave
		{
			Away,
			/** Removed from the world, but still in memory. */
			Hidden,
			Here
		};
		void SetCave(ECave state)
		{
			ULevelStreaming& cave = *FindStreaming(TEXT("/Saved/Cave"));
			cave.SetShouldBeLoaded(state != Away);
			cave.SetShouldBeVisible(state == Here);
			Step();
		}

		ULevelStreaming* FindStreaming(const TCHAR* package) const
		{
			const TObjectPtr<ULevelStreaming>* const found = (*this)->GetStreamingLevels().FindByPredicate(
				[package](const TObjectPtr<ULevelStreaming>& level) { return level->GetWorldAssetPackageFName() == package; });
			return found ? found->Get() : nullptr;
		}
		template <typename T = AActor>
		T* Find(const TCHAR* level, const TCHAR* name) const
		{
			const ULevelStreaming* const streaming = FindStreaming(*FString::Printf(TEXT("/Saved/%s"), level));
			const ULevel* const found = streaming ? streaming->GetLoadedLevel() : (*this)->PersistentLevel.Get();
			T* const object = found ? FindObject<T>(found, name) : nullptr;
			return IsValid(object) ? object : nullptr;
		}
		UQPInventoryComponent* GetChest(const TCHAR* level) const
		{
			return Find<AQPBuildableStorage>(level, TEXT("Chest"))->GetStorageInventory();
		}
	};

	const TCHAR* const Levels[] = {TEXT("Island"), TEXT("Harbour"), TEXT("Cave")};
}

TEST(Levels, KeepChangesWhetherLoadedHiddenOrUnloaded)
{
	const FIsland island;
	const FInventoryStack plate(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")));
	const auto addPlate = [&](const FIslandWorld& world) { world.GetChest(TEXT("Cave"))->AddStack(plate); };
	const auto expect = [&](const FIslandWorld& world, int32 numPlates)
	{
		EXPECT_EQ(numPlates, world.GetChest(TEXT("Cave"))->GetNumItems(nullptr));
		for (const TCHAR* const level : Levels)
		{
			EXPECT_FALSE(world.Find(level, TEXT("Shrub"))) << FString(level);
		}
	};

	TArray<FGuid> shrubs;
	{
		FIslandWorld world;
		world.SetCave(FIslandWorld::Here);
		addPlate(world);
		for (const TCHAR* const level : Levels)
		{
			ASSERT_TRUE(world.Find(level, TEXT("Shrub"))) << FString(level);
			shrubs.Add(CastChecked<AQPItemPickup>(world.Find(level, TEXT("Shrub")))->GetItemPickupGuid());
			world.Find(level, TEXT("Shrub"))->Destroy();
		}
		world.Save(TEXT("1"));
	}
	{
		FIslandWorld neverSeen(TEXT("?loadgame=1"));
		for (const FGuid& shrub : shrubs)
		{
			EXPECT_FALSE(AQPScannableSubsystem::Get(neverSeen)->DoesPickupExist(shrub)) << "scanners would look for it";
		}
		neverSeen.Save(TEXT("2"));
	}
	{
		FIslandWorld gone(TEXT("?loadgame=2"));
		gone.SetCave(FIslandWorld::Here);
		expect(gone, 1);
		addPlate(gone);
		gone.SetCave(FIslandWorld::Away);
		gone.Save(TEXT("3"));
		gone.SetCave(FIslandWorld::Here);
		expect(gone, 2);
	}
	{
		FIslandWorld hidden(TEXT("?loadgame=3"));
		hidden.SetCave(FIslandWorld::Here);
		expect(hidden, 2);
		hidden.SetCave(FIslandWorld::Hidden);
		hidden.SetCave(FIslandWorld::Here);
		expect(hidden, 2);
		addPlate(hidden);
		hidden.Save(TEXT("4"));
	}
	FIslandWorld world(TEXT("?loadgame=4"));
	world.SetCave(FIslandWorld::Here);
	expect(world, 3);
}

TEST(Levels, ActorsMovedByDesignersAreNotDuplicated)
{
	/** An island with a bush: in the cave, or above it after designers have moved the bush. */
	struct FBush : FContentFolder
	{
		explicit FBush(const char* inCave, const char* above) : FContentFolder(TEXT("/Saved/"))
		{
			Write(TEXT("Island.json"),
				(R"({ "Island": { "type": "Map", "actors": {)" + std::string(above) + R"(}, "levels": { "/Saved/Cave": {} } },
					"Cave": { "type": "Map", "actors": {)" +
					inCave + "} } })")
					.c_str());
		}
	};
	const char* const bush = R"("Bush": { "class": "Pickup_Shrub" })";
	{
		const FBush island(bush, "");
		FIslandWorld world;
		world.SetCave(FIslandWorld::Here);
		world.Find(TEXT("Cave"), TEXT("Bush"))->Destroy();
		world.Save(TEXT("Cut"));
	}
	const FBush island("", bush);
	{
		FIslandWorld world(TEXT("?loadgame=Cut"));
		world.SetCave(FIslandWorld::Here);
		world.Save(TEXT("Searched"));
	}
	const FIslandWorld world(TEXT("?loadgame=Searched"));
	EXPECT_FALSE(world.Find(TEXT("Island"), TEXT("Bush")));
}

TEST(Levels, BuildingsOfStreamedLevelsStayInPlace)
{
	// Double ramps from old saves are raised after loading. This ramp is not from an old save, so it has to stay where it is.
	const FContentFolder island(TEXT("/Saved/"));
	island.Write(TEXT("Island.json"), R"({
		"Slope": { "parent": "QPBuildableRamp", "mIsDoubleRamp": true, "mHeight": 400 },
		"Island": { "type": "Map", "levels": { "/Saved/Cave": {} } },
		"Cave": { "type": "Map", "actors": { "Slope": { "class": "Slope", "location": [0, 0, 100] } } }
	})");
	FIslandWorld world;
	for (int32 visit = 0; visit < 3; ++visit)
	{
		world.SetCave(FIslandWorld::Here);
		EXPECT_EQ(100, world.Find(TEXT("Cave"), TEXT("Slope"))->GetActorLocation().Z);
		world.SetCave(FIslandWorld::Away);
	}
}

/** The movement of trucks and drones would take the chest for its vehicle, and use memory behind it. */
TEST(Levels, DoNotContainPartsInActorsOfAnotherClass)
{
	const FIsland island;
	{
		FIslandWorld world;
		world.SetCave(FIslandWorld::Here);
		world.Save(TEXT("Sound"));
	}
	const UClass* const types[] = {UQPSplinePathMovementComponent::StaticClass(), UQPDroneMovementComponent::StaticClass()};
	FSavedGame save(TEXT("Sound"));
	for (const auto& [key, record] : save.World.PerLevelDataMap)
	{
		FUnpackedSaveData unpacked;
		ASSERT_TRUE(unpacked.ReadBlobs(record->TOCBlob64, record->DataBlob64, save.Header.SaveVersion));
		for (FUnpackedSaveData::FObject object : TArray<FUnpackedSaveData::FObject>(unpacked.Objects))
		{
			FObjectSaveHeader* const part = object.Header.TryGet<FObjectSaveHeader>();
			for (const UClass* const type : part ? TArrayView<const UClass* const>(types) : TArrayView<const UClass* const>())
			{
				part->ClassName = type->GetPathName();
				part->Reference.PathName += TEXT("2");
				unpacked.Objects.Add(object);
			}
		}
		unpacked.WriteObjects(record->TOCBlob64, record->DataBlob64);
	}
	TArray64<uint8> body;
	FMemoryWriter64 writer(body);
	int32 numGrids = 0;
	writer << numGrids << save.World;
	WriteSave(TEXT("Forged"), save.Header, body);

	// When the cave is shown again, all parts of its actors begin to work.
	FIslandWorld world(TEXT("?loadgame=Forged"));
	for (const FIslandWorld::ECave state : {FIslandWorld::Here, FIslandWorld::Hidden, FIslandWorld::Here})
	{
		world.SetCave(state);
	}
	for (const UClass* const type : types)
	{
		EXPECT_FALSE(world.Find(TEXT("Cave"), TEXT("Chest"))->FindComponentByClass(const_cast<UClass*>(type)));
	}
}
