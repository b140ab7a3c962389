#pragma once

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/Level.h"
#include "Engine/LevelStreamingDynamic.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "InstancedFoliageActor.h"

/** The grove of the sample game: a row of bushes beside a row of trees. The test adds it to the server and to each client that needs it. */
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

	/** Returns the places of all plants of a type in the loaded levels, in a fixed order. */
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
	/** Returns the component and instance index of the plant at this place. */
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
	/** Removes a plant. On the server this is final, on a client it is what the client's own player did. */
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
