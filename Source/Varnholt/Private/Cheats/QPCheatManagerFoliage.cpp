#include "Cheats/QPCheatManager.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "InstancedFoliageActor.h"
#include "VarnholtLog.h"

void UQPCheatManager::Server_Foliage_RemoveByTarget_Implementation(float radius)
{
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(GetWorld());
	FHitResult hit;
	if (!foliage || !FMath::IsFinite(radius) || !TraceFromEyes(hit))
	{
		return;
	}
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> plants;
	foliage->GetFoliageWithinRadius(hit.Location, radius, plants);
	for (const auto& [component, indices] : plants)
	{
		foliage->RemoveFoliageInstances(nullptr, component, indices);
	}
}

/** Visits each foliage component. Logs a message if the world has no foliage. */
template <typename Function>
static void ForEachFoliageComponent(const UWorld* world, Function&& visit)
{
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(world);
	if (!foliage)
	{
		UE_LOG(LogCheatManager, Log, TEXT("Didn't find any QPFoliageRemovalSubsystem"));
		return;
	}
	for (AInstancedFoliageActor* const actor : TActorRange<AInstancedFoliageActor>(world))
	{
		actor->ForEachFoliageInfo(
			[&](UFoliageType*, FFoliageInfo& info)
			{
				if (UHierarchicalInstancedStaticMeshComponent* const component = info.GetComponent())
				{
					visit(*foliage, *component);
				}
				return true;
			});
	}
}

/** Returns the number of instances to remove. A `limit` of 0 removes all. */
static int32 CountRemovals(const UHierarchicalInstancedStaticMeshComponent& component, int32 limit)
{
	const int32 count = component.GetInstanceCount();
	return limit > 0 ? int32(FMath::Min<int64>(count, int64(limit) + 2)) : count;
}

void UQPCheatManager::Server_Foliage_RemoveInBulk_Implementation(int32 maxNumInstances)
{
	TArray<int32> indices;
	ForEachFoliageComponent(GetWorld(),
		[&](AQPFoliageRemovalSubsystem& foliage, UHierarchicalInstancedStaticMeshComponent& component)
		{
			indices.Reset();
			for (int32 index = 0; index < CountRemovals(component, maxNumInstances); ++index)
			{
				indices.Add(index);
			}
			foliage.RemoveFoliageInstances(nullptr, &component, indices);
		});
}

void UQPCheatManager::Server_Foliage_RemoveOneByOne_Implementation(int32 maxNumInstances)
{
	ForEachFoliageComponent(GetWorld(),
		[maxNumInstances](AQPFoliageRemovalSubsystem& foliage, UHierarchicalInstancedStaticMeshComponent& component)
		{
			for (int32 left = CountRemovals(component, maxNumInstances); left > 0; --left)
			{
				foliage.RemoveFoliageInstance(&component, component.GetInstanceCount() - 1);
			}
		});
}
