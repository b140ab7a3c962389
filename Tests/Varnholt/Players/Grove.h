#pragma once

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/Level.h"
#include "Engine/LevelStreamingDynamic.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "InstancedFoliageActor.h"

/** The sample game's grove, which a test brings to each machine that shall have it: a row of bushes, and a row of trees beside it. */
class FGrove
{
public:
	static constexpr int32 InRow = 5;

	static ULevelStreaming* Plant(UWorld* world, const FVector& at)
	{
		ULevelStreaming* const level = NewObject<ULevelStreamingDynamic>(world);
		level->SetWorldAsset(TSoftObjectPtr<UWorld>(FSoftObjectPath(TEXT("/Game/Maps/Grove"))));
		level->LevelTransform = FTransform(at);
		world->AddStreamingLevel(level);
		Show(*level, true);
		return level;
	}
	static void Show(ULevelStreaming& level, bool show)
	{
		level.SetShouldBeLoaded(show);
		level.SetShouldBeVisible(show);
	}

	/** What stands there now, of all levels that are here, in a fixed order. */
	static TArray<FVector> Find(const UWorld* world, const TCHAR* type)
	{
		TArray<FVector> places;
		for (const ULevel* const level : world->GetLevels())
		{
			for (AActor* const actor : level->Actors)
			{
				if (AInstancedFoliageActor* const foliage = Cast<AInstancedFoliageActor>(actor))
				{
					Collect(*foliage, type, places);
				}
			}
		}
		places.Sort([](const FVector& a, const FVector& b) { return a.X != b.X ? a.X < b.X : a.Y < b.Y; });
		return places;
	}
	/** The component and the index of one that stands there. */
	static UHierarchicalInstancedStaticMeshComponent* FindAt(UWorld* world, const FVector& place, int32& out_instance)
	{
		TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> found;
		AQPFoliageRemovalSubsystem::Get(world)->GetFoliageWithinRadius(place, 10, found);
		for (const auto& [component, instances] : found)
		{
			for (const int32 instance : instances)
			{
				FTransform transform;
				if (component->GetInstanceTransform(instance, transform, true) && transform.GetLocation().Equals(place, 0.1))
				{
					out_instance = instance;
					return component;
				}
			}
		}
		return nullptr;
	}
	/** On the server for good, on a client as if its player had done it. */
	static bool Cut(UWorld* world, const FVector& place)
	{
		int32 instance = INDEX_NONE;
		UHierarchicalInstancedStaticMeshComponent* const component = FindAt(world, place, instance);
		return component && AQPFoliageRemovalSubsystem::Get(world)->RemoveFoliageInstance(component, instance);
	}

private:
	static void Collect(AInstancedFoliageActor& foliage, const TCHAR* wanted, TArray<FVector>& places)
	{
		foliage.ForEachFoliageInfo(
			[&](UFoliageType* type, FFoliageInfo& info)
			{
				FTransform transform;
				for (int32 index = 0;
					 type->GetName() == wanted && info.GetComponent()->GetInstanceTransform(index, transform, true); ++index)
				{
					places.Add(transform.GetLocation());
				}
				return true;
			});
	}
};
