#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliageRemoval.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "InstancedFoliageActor.h"
#include "Items/QPItemPickup.h"
#include "Math/RandomStream.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	/**
	 * Bushes beside the road, and more bushes and ferns behind a gate. All are in the same cell, but the latter in a level that is loaded
	 * and unloaded.
	 */
	struct FGarden : FContentFolder
	{
		FGarden() : FContentFolder(TEXT("/Saved/"))
		{
			Write(TEXT("Garden.json"), R"({
				"Road": { "type": "Map", "levels": { "/Saved/Garden": {} },
					"foliage": { "Foliage_BerryBush": [[100, 100, 0], [200, 100, 0], [300, 100, 0], [30000, 100, 0]] } },
				"Garden": { "type": "Map", "foliage": {
					"Foliage_BerryBush": [[100, 500, 0], [200, 500, 0], [300, 500, 0]],
					"Foliage_Fern": [[100, 600, 0], [200, 600, 0]]
				} }
			})");
		}
	};

	class FGardenWorld : public FSavedWorld
	{
	public:
		explicit FGardenWorld(const FString& options = FString()) : FSavedWorld(TEXT("/Saved/Road"), options) {}

		void SetGarden(bool isLoaded, bool isVisible)
		{
			ULevelStreaming& garden = *(*this)->GetStreamingLevels()[0];
			garden.SetShouldBeLoaded(isLoaded);
			garden.SetShouldBeVisible(isVisible);
			Step();
		}
		bool IsGardenHere() const { return (*this)->GetStreamingLevels()[0]->IsLevelVisible(); }
		AQPFoliageRemovalSubsystem& GetFoliage() const { return *AQPFoliageRemovalSubsystem::Get(*this); }

		/** Returns the plants by type and place. */
		TMap<FString, FFoliageInstanceStableId> FindPlants() const
		{
			TMap<FString, FFoliageInstanceStableId> plants;
			for (const ULevel* const level : (*this)->GetLevels())
			{
				for (AActor* const actor : level->Actors)
				{
					if (AInstancedFoliageActor* const foliage = Cast<AInstancedFoliageActor>(actor))
					{
						foliage->ForEachFoliageInfo(
							[&](UFoliageType* type, FFoliageInfo& info)
							{
								FTransform place;
								for (int32 index = 0; info.GetComponent()->GetInstanceTransform(index, place, true); ++index)
								{
									plants.Add(type->GetName() + place.GetLocation().ToString(),
										GetFoliage().GetStableInstanceId(info.GetComponent(), index));
								}
								return true;
							});
					}
				}
			}
			return plants;
		}
	};
}

TEST(PlantsSaved, StayGoneThroughStreamingAndSavesInAnyOrder)
{
	const FGarden garden;
	for (int32 seed = 0; seed < 5; ++seed)
	{
		SCOPED_TRACE(seed);
		FRandomStream random(seed);
		TUniquePtr<FGardenWorld> world = MakeUnique<FGardenWorld>();
		const TMap<FString, FFoliageInstanceStableId> byRoad = world->FindPlants();
		world->SetGarden(true, true);
		const TMap<FString, FFoliageInstanceStableId> all = world->FindPlants();
		ASSERT_EQ(all.Num(), 9);
		TSet<FString> gone;
		for (int32 step = 0; step < 15; ++step)
		{
			const int32 what = random.RandHelper(6);
			if (what < 2)
			{
				// Also removes plants of the garden while it is not loaded.
				TArray<FString> names;
				all.GetKeys(names);
				const FString& name = names[random.RandHelper(names.Num())];
				world->GetFoliage().RemoveFoliageInstance(nullptr, all[name]);
				gone.Add(name);
			}
			else if (what < 5)
			{
				world->SetGarden(what != 2, what == 3);
			}
			else
			{
				world->Save(TEXT("Garden"));
				world.Reset();
				world = MakeUnique<FGardenWorld>(TEXT("?loadgame=Garden"));
			}
			for (const auto& [name, id] : all)
			{
				const bool isHere = world->IsGardenHere() || byRoad.Contains(name);
				EXPECT_EQ(world->FindPlants().Contains(name), isHere && !gone.Contains(name)) << name << " in step " << step;
			}
			if (HasFailure())
			{
				return;
			}
		}
	}
}

TEST(PlantsSaved, PickedPlantsGrowBackAfterLoading)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPItemPickup* const shrub = world->SpawnActor<AQPItemPickup>(LoadSample<AQPItemPickup>(TEXT("World/Pickup_Shrub")));
		shrub->ClearPickup();
		world.Save(TEXT("Picked"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Picked"));
	world.Step(1.f, 3);
	const AQPItemPickup* const shrub = *TActorIterator<AQPItemPickup>(world);
	ASSERT_TRUE(shrub);
	EXPECT_EQ(shrub->GetNumItems(), 0);
	AQPTimeOfDaySubsystem::Get(world)->SetDaySeconds(24 * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR - 1);
	world.Step(1.f, 3);
	EXPECT_EQ(shrub->GetNumItems(), 3);
}

TEST(PlantsSaved, StayRemovedWhenLoadedFromOldSaves)
{
	const FGarden garden;
	FGardenWorld world;
	AQPFoliageRemovalSubsystem& foliage = world.GetFoliage();
	const auto set = [](UObject& object, const TCHAR* name, const auto& value) {
		FindFProperty<FProperty>(object.GetClass(), name)->ContainerPtrToValuePtr<std::decay_t<decltype(value)>>(&object)[0] =
			value;
	};
	AQPFoliageRemoval* const old = world.Spawn<AQPFoliageRemoval>();
	set(*old, TEXT("mFoliageTypeName"), FName(TEXT("Foliage_BerryBush")));
	const double nowhere = std::numeric_limits<double>::quiet_NaN();
	set(*old, TEXT("mRemovalLocations"),
		TSet<FVector>{FVector(200, 100, 0), FVector(300, 500, 0), FVector(30000, 100, 0), FVector(nowhere, 0, 0)});
	set(*old, TEXT("mRemovedInstances"), FRemovedInstanceArray{{{FTransform(FVector(300, 100, 0))}}});
	IQPSaveInterface::Execute_PostLoadGame(old, 0, 0);
	EXPECT_FALSE(IsValid(old));
	EXPECT_EQ(world.FindPlants().Num(), 1);
	EXPECT_EQ(foliage.Stat_NumRemovedInstances(), 3);

	// The grid size has changed since the save.
	const int32 before = foliage.GetSaveData().Num();
	set(foliage, TEXT("mFoliageGridSize"), uint32(250));
	IQPSaveInterface::Execute_PostLoadGame(&foliage, 0, 0);
	EXPECT_EQ(foliage.Stat_NumRemovedInstances(), 3);
	EXPECT_EQ(foliage.GetSaveData().Num(), before + 1);
	for (const auto& [cell, data] : foliage.GetSaveData())
	{
		for (const auto& [type, record] : data.SaveDataMap)
		{
			EXPECT_EQ(record.RemovalBuckets.Num(), 1);
			for (const FVector& location : record.GetBucket(0))
			{
				EXPECT_EQ(cell, AQPFoliageRemovalSubsystem::GetFoliageCellForLocation(location, 250));
			}
		}
	}
}
