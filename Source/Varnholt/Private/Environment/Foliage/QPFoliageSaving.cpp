#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Environment/Foliage/QPFoliageRemoval.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "HAL/PlatformTime.h"
#include "InstancedFoliageActor.h"
#include "Serialization/Archive.h"
#include "VarnholtLog.h"

// Saves and loads records of removed plants. Also converts records from saves with another cell size, and from older saves, which contain
// only the names of foliage types

void AQPFoliageRemovalSubsystem::Serialize(FArchive& archive)
{
	if (archive.IsSaving())
	{
		mSavedFoliageGridSize = mFoliageGridSize;
	}
	Super::Serialize(archive);
}

void AQPFoliageRemovalSubsystem::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	if (mSavedFoliageGridSize != mFoliageGridSize)
	{
		RebuildSaveData(mSavedFoliageGridSize, mFoliageGridSize);
	}
	if (!mOnFoliageBucketRemoved.IsBound())
	{
		return;
	}
	for (const auto& [cell, data] : mSaveData)
	{
		for (const auto& [type, record] : data.SaveDataMap)
		{
			mOnFoliageBucketRemoved.Broadcast(cell, type, 0);
		}
	}
}

/** Adds the locations to `cells`, grouped by cell. Returns the keys of these cells. */
template <typename Cells, typename Key>
static TSet<FIntVector> File(TArrayView<const FVector> locations, const Key& key, uint32 gridSize, Cells& cells)
{
	TMap<FIntVector, TArray<FVector>> byCell;
	for (const FVector& location : locations)
	{
		if (!location.ContainsNaN())
		{
			byCell.FindOrAdd(AQPFoliageRemovalSubsystem::GetFoliageCellForLocation(location, gridSize)).Add(location);
		}
	}
	TSet<FIntVector> filled;
	for (const auto& [cell, inCell] : byCell)
	{
		cells.FindOrAdd(cell).SaveDataMap.FindOrAdd(key).AddRemovedLocations(inCell);
		filled.Add(cell);
	}
	return filled;
}

void AQPFoliageRemovalSubsystem::RebuildSaveData(int32 oldGridSize, int32 newGridSize)
{
	if (newGridSize <= 0)
	{
		UE_LOG(LogFactory, Error, TEXT("%s has no mFoliageGridSize: the plants that are gone stay filed by %d"),
			*GetClass()->GetName(), oldGridSize);
		return;
	}
	UE_LOG(LogFactory, Log, TEXT("Detected foliage grid size change. Rebuilding save data."));
	const double start = FPlatformTime::Seconds();
	const auto rebuild = [newGridSize](auto& cells)
	{
		const auto old = Exchange(cells, {});
		for (const auto& [cell, data] : old)
		{
			for (const auto& [key, record] : data.SaveDataMap)
			{
				File(record.RemovedLocations, key, newGridSize, cells);
			}
		}
	};
	rebuild(mSaveData);
	rebuild(mUnresolvedSaveData);
	mSavedFoliageGridSize = newGridSize;
	UE_LOG(LogFactory, Log, TEXT("Done. Took %.4f seconds"), FPlatformTime::Seconds() - start);
}

void AQPFoliageRemovalSubsystem::RecordUnregisteredRemovalLocations(const TSet<FVector>& locations, const FName& foliageTypeName)
{
	TryResolveOldSavedRemovals(File(locations.Array(), foliageTypeName, mFoliageGridSize, mUnresolvedSaveData));
}

void AQPFoliageRemovalSubsystem::TryResolveOldSavedRemovals(const TSet<FIntVector>& cells)
{
	for (const FIntVector& cell : cells)
	{
		const TArray<AInstancedFoliageActor*> foliageActors = FindFoliageActors(cell);
		FFoliageRemovalUnresolvedSaveDataPerCell unresolved;
		if (foliageActors.IsEmpty() || !mUnresolvedSaveData.RemoveAndCopyValue(cell, unresolved))
		{
			continue;
		}
		for (auto& [name, record] : unresolved.SaveDataMap)
		{
			bool isKnown = false;
			for (AInstancedFoliageActor* const foliage : foliageActors)
			{
				foliage->ForEachFoliageInfo(
					[&, name = name, &record = record](UFoliageType* type, FFoliageInfo& info)
					{
						if (type && type->GetFName() == name && info.GetComponent())
						{
							isKnown = true;
							Remove(nullptr, info.GetComponent(),
								FindInstanceIdsForHashes(info.GetComponent(), record.RemovedLocationLookup), nullptr);
						}
						return true;
					});
			}
			if (!isKnown && HasLevelsToCome())
			{
				mUnresolvedSaveData.FindOrAdd(cell).SaveDataMap.Add(name, record);
			}
		}
	}
}

void AQPFoliageRemovalSubsystem::TryResolveDeprecatedTypesInSaves(const TSet<FIntVector>& cells)
{
	if (HasLevelsToCome())
	{
		return;
	}
	for (const FIntVector& cell : cells)
	{
		FFoliageRemovalSaveDataPerCell* const data = mSaveData.Find(cell);
		const TArray<AInstancedFoliageActor*> foliageActors = FindFoliageActors(cell);
		if (!data || foliageActors.IsEmpty())
		{
			continue;
		}
		for (auto it = data->SaveDataMap.CreateIterator(); it; ++it)
		{
			const bool isThere = foliageActors.ContainsByPredicate(
				[type = it->Key](const AInstancedFoliageActor* foliage) { return foliage->FindInfo(type) != nullptr; });
			if (it->Key && !isThere)
			{
				it.RemoveCurrent();
			}
		}
	}
}

// Older saves

void AQPFoliageRemoval::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	for (const FRemovedInstance& removed : mRemovedInstances.Items)
	{
		mRemovalLocations.Add(removed.Transform.GetLocation());
	}
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	check(subsystem);
	subsystem->RecordUnregisteredRemovalLocations(mRemovalLocations, mFoliageTypeName);
	Destroy();
}
