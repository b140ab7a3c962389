#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPWorldSettings.h"
#include "GameFramework/PlayerController.h"
#include "InstancedFoliageActor.h"
#include "QPFoliageComponentOctree.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"
#include "VarnholtLog.h"
#include "WorldPartition/WorldPartition.h"

AQPFoliageRemovalSubsystem::AQPFoliageRemovalSubsystem() : mFoliageComponentOctree(MakeUnique<FFoliageComponentOctree>()) {}

AQPFoliageRemovalSubsystem::~AQPFoliageRemovalSubsystem() = default;

AQPFoliageRemovalSubsystem* AQPFoliageRemovalSubsystem::Get(const UWorld* world)
{
	const AQPWorldSettings* const settings = IsValid(world) ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetFoliageRemovalSubsystem() : nullptr;
}

AQPFoliageRemovalSubsystem* AQPFoliageRemovalSubsystem::GetFoliageRemovalSubsystem(const UObject* worldContext)
{
	check(worldContext);
	const UWorld* const world = worldContext->GetWorld();
	check(world);
	return Get(world);
}

// Loading and unloading levels

void AQPFoliageRemovalSubsystem::BeginPlay()
{
	Super::BeginPlay();
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	if (gameMode && gameMode->IsMainMenuGameMode())
	{
		return;
	}
	if (mFoliageGridSize == 0)
	{
		UE_LOG(LogFactory, Error, TEXT("%s has no mFoliageGridSize: plants cannot be removed"), *GetClass()->GetName());
		return;
	}
	for (ULevel* const level : TArray<ULevel*>(GetWorld()->GetLevels()))
	{
		LevelFound(level);
	}
	FWorldDelegates::LevelAddedToWorld.AddUObject(this, &AQPFoliageRemovalSubsystem::OnLevelAddedToWorld);
	FWorldDelegates::PreLevelRemovedFromWorld.AddUObject(this, &AQPFoliageRemovalSubsystem::OnPreLevelRemovedFromWorld);
}

void AQPFoliageRemovalSubsystem::EndPlay(const EEndPlayReason::Type reason)
{
	FWorldDelegates::LevelAddedToWorld.RemoveAll(this);
	FWorldDelegates::PreLevelRemovedFromWorld.RemoveAll(this);
	mFoliageComponentOctree = MakeUnique<FFoliageComponentOctree>();
	mFoliageComponentTypeMapping.Empty();
	mCellToLoadedIFAMap.Empty();
	Super::EndPlay(reason);
}

void AQPFoliageRemovalSubsystem::OnLevelAddedToWorld(ULevel* inLevel, UWorld* world)
{
	check(inLevel);
	if (world == GetWorld())
	{
		LevelFound(inLevel);
	}
}

void AQPFoliageRemovalSubsystem::OnPreLevelRemovedFromWorld(ULevel* inLevel, UWorld* world)
{
	if (inLevel && world == GetWorld())
	{
		RemoveComponentsInLevel(inLevel);
	}
}

template <typename Function>
static void ForEachFoliageActor(const ULevel& level, Function&& function)
{
	for (AActor* const actor : TArray<AActor*>(level.Actors))
	{
		if (AInstancedFoliageActor* const foliage = Cast<AInstancedFoliageActor>(actor); IsValid(foliage))
		{
			function(*foliage);
		}
	}
}

template <typename Function>
static void ForEachType(AInstancedFoliageActor& foliage, Function&& function)
{
	foliage.ForEachFoliageInfo(
		[&function](UFoliageType* type, FFoliageInfo& info)
		{
			if (type && info.GetComponent())
			{
				function(*type, *info.GetComponent());
			}
			return true;
		});
}

void AQPFoliageRemovalSubsystem::LevelFound(ULevel* level)
{
	check(level);
	CacheFoliageHISMsForLevel(level);
	ForEachFoliageActor(*level, [this](AInstancedFoliageActor& foliage) { ApplyInitialRemovals(&foliage); });
}

void AQPFoliageRemovalSubsystem::CacheFoliageHISMsForLevel(ULevel* level)
{
	TSet<FIntVector> cells;
	ForEachFoliageActor(*level,
		[&](AInstancedFoliageActor& foliage)
		{
			const FIntVector cell = GetFoliageCellForIFA(&foliage);
			mCellToLoadedIFAMap.FindOrAdd(cell).AddUnique(&foliage);
			cells.Add(cell);
			ForEachType(foliage,
				[this](UFoliageType& type, UHierarchicalInstancedStaticMeshComponent& component)
				{
					mFoliageComponentOctree->AddComponent(&component);
					mFoliageComponentTypeMapping.Add(&component, &type);
				});
		});
	TryResolveOldSavedRemovals(cells);
	TryResolveDeprecatedTypesInSaves(cells);
	TryResolveRemovalHashes(nullptr, cells);
}

void AQPFoliageRemovalSubsystem::ApplyInitialRemovals(AInstancedFoliageActor* foliageActor)
{
	const FIntVector cell = GetFoliageCellForIFA(foliageActor);
	ForEachType(*foliageActor,
		[&](UFoliageType& type, UHierarchicalInstancedStaticMeshComponent& component)
		{
			if (const auto* const record = GetSaveDataForCellForFoliageType(cell, &type))
			{
				component.RemoveInstances(FindInstanceIdsForHashes(&component, record->RemovedLocationLookup));
			}
		});
}

void AQPFoliageRemovalSubsystem::RemoveComponentsInLevel(ULevel* level)
{
	ForEachFoliageActor(*level,
		[this](AInstancedFoliageActor& foliage)
		{
			if (auto* const inCell = mCellToLoadedIFAMap.Find(GetFoliageCellForIFA(&foliage)))
			{
				inCell->Remove(&foliage);
			}
			ForEachType(foliage,
				[this](UFoliageType&, UHierarchicalInstancedStaticMeshComponent& component)
				{
					mFoliageComponentOctree->RemoveComponent(&component);
					mFoliageComponentTypeMapping.Remove(&component);
				});
		});
}

bool AQPFoliageRemovalSubsystem::HasLevelsToCome() const
{
	return GetWorld()->GetWorldPartition() ||
		   GetWorld()->GetStreamingLevels().ContainsByPredicate(
			   [](const ULevelStreaming* streaming) { return streaming && !streaming->IsLevelVisible(); });
}

TArray<AInstancedFoliageActor*> AQPFoliageRemovalSubsystem::FindFoliageActors(const FIntVector& cell) const
{
	TArray<AInstancedFoliageActor*> actors;
	if (const auto* const inCell = mCellToLoadedIFAMap.Find(cell))
	{
		for (const TWeakObjectPtr<AInstancedFoliageActor>& foliage : *inCell)
		{
			if (foliage.IsValid())
			{
				actors.Add(foliage.Get());
			}
		}
	}
	return actors;
}

// Identifying plants

uint32 AQPFoliageRemovalSubsystem::HashFoliageInstanceLocation(const FVector& location)
{
	const auto hash = [](double place) { return uint32(FMath::TruncToInt64(place * 100.)); };
	return HashCombine(HashCombine(hash(location.X), hash(location.Y)), hash(location.Z));
}

FIntVector AQPFoliageRemovalSubsystem::GetFoliageCellForLocation(const FVector& location, uint32 gridSize)
{
	const FVector cell = gridSize > 0 ? location * (1. / gridSize) : FVector::ZeroVector;
	return FIntVector(FMath::FloorToInt(cell.X), FMath::FloorToInt(cell.Y), FMath::FloorToInt(cell.Z));
}

FIntVector AQPFoliageRemovalSubsystem::GetFoliageCellForIFA(const AInstancedFoliageActor* foliageActor) const
{
	return GetFoliageCellForLocation(foliageActor->GetActorLocation(), mFoliageGridSize);
}

UFoliageType* AQPFoliageRemovalSubsystem::GetFoliageType(const UHierarchicalInstancedStaticMeshComponent* component) const
{
	return mFoliageComponentTypeMapping.FindRef(component).Get();
}

UHierarchicalInstancedStaticMeshComponent* AQPFoliageRemovalSubsystem::GetHISM(const FFoliageInstanceStableId& id) const
{
	const TArray<AInstancedFoliageActor*> foliageActors = FindFoliageActors(id.FoliageCell);
	for (const AInstancedFoliageActor* const foliage :
		foliageActors.Num() > 1 ? foliageActors : TArray<AInstancedFoliageActor*>())
	{
		const FFoliageInfo* const info = foliage->FindInfo(id.FoliageType);
		UHierarchicalInstancedStaticMeshComponent* const component = info ? info->GetComponent() : nullptr;
		if (component && !FindInstanceIdsForHashes(component, {id.InstanceHash}).IsEmpty())
		{
			return component;
		}
	}
	return GetHISM(id.FoliageCell, id.FoliageType);
}

UHierarchicalInstancedStaticMeshComponent* AQPFoliageRemovalSubsystem::GetHISM(
	const FIntVector& cell, const UFoliageType* type) const
{
	for (const AInstancedFoliageActor* const foliage : FindFoliageActors(cell))
	{
		if (const FFoliageInfo* const info = foliage->FindInfo(type))
		{
			return info->GetComponent();
		}
	}
	return nullptr;
}

FFoliageInstanceStableId AQPFoliageRemovalSubsystem::GetStableInstanceId(
	const UHierarchicalInstancedStaticMeshComponent* component, const FTransform& worldTransform) const
{
	const AInstancedFoliageActor* const foliage = component ? component->GetTypedOuter<AInstancedFoliageActor>() : nullptr;
	return foliage ? FFoliageInstanceStableId{HashFoliageInstanceLocation(worldTransform.GetLocation()),
						 GetFoliageType(component), GetFoliageCellForIFA(foliage)}
				   : FFoliageInstanceStableId();
}

FFoliageInstanceStableId AQPFoliageRemovalSubsystem::GetStableInstanceId(
	const UHierarchicalInstancedStaticMeshComponent* component, int32 instanceIndex) const
{
	check(component);
	FTransform transform;
	return component->GetInstanceTransform(instanceIndex, transform, true) ? GetStableInstanceId(component, transform)
																		   : FFoliageInstanceStableId();
}

int32 AQPFoliageRemovalSubsystem::FindInstanceByTransform(
	const FTransform& transform, const UHierarchicalInstancedStaticMeshComponent* component)
{
	const auto isThere = [&](int32 index)
	{
		FTransform other;
		return component->GetInstanceTransform(index, other, true) && other.Equals(transform, 0.);
	};
	for (const float radius : {6.f, 120.f})
	{
		for (const int32 index : component->GetInstancesOverlappingSphere(transform.GetLocation(), radius))
		{
			if (isThere(index))
			{
				return index;
			}
		}
	}
	// Checks all instances, because a mesh can be far from the location of its instance.
	for (const int32 index : component->GetSortedInstances())
	{
		if (isThere(index))
		{
			return index;
		}
	}
	return INDEX_NONE;
}

TArray<int32> AQPFoliageRemovalSubsystem::FindInstanceIdsForHashes(
	const UHierarchicalInstancedStaticMeshComponent* component, const TSet<uint32>& hashes)
{
	TArray<int32> found;
	FTransform transform;
	for (int32 index = 0; !hashes.IsEmpty() && component->GetInstanceTransform(index, transform, true); ++index)
	{
		if (hashes.Contains(HashFoliageInstanceLocation(transform.GetLocation())))
		{
			found.Add(index);
		}
	}
	return found;
}

bool AQPFoliageRemovalSubsystem::IsRemovable(const UFoliageType* type)
{
	UStaticMesh* const mesh = type ? Cast<UStaticMesh>(type->GetSource()) : nullptr;
	return IsValid(mesh) && mesh->GetAssetUserDataOfClass(UQPFoliageResourceUserData::StaticClass());
}

bool AQPFoliageRemovalSubsystem::HasIdentifier(
	const UHierarchicalInstancedStaticMeshComponent* component, TSubclassOf<UQPFoliageIdentifier> identifier)
{
	return IsValid(component) && UQPFoliageResourceUserData::MeshHasIdentifier(component->GetStaticMesh(), identifier);
}

// Removing plants

bool AQPFoliageRemovalSubsystem::RemoveFoliageInstance(
	UHierarchicalInstancedStaticMeshComponent* component, int32 instanceId, FTransform* outTransform)
{
	check(component);
	FTransform transform;
	if (!component->GetInstanceTransform(instanceId, transform, true))
	{
		UE_LOG(LogFactory, Error,
			TEXT("AQPFoliageRemovalSubsystem::RemoveFoliageInstance cannot get transform for foliage instance id '%d' in hism "
				 "with "
				 "'%d' instances"),
			instanceId, component->GetInstanceCount());
		return false;
	}
	if (!GetFoliageType(component) || !RemoveFoliageInstances(nullptr, component, {instanceId}))
	{
		return false;
	}
	if (outTransform)
	{
		*outTransform = transform;
	}
	return true;
}

bool AQPFoliageRemovalSubsystem::RemoveFoliageInstances(APlayerController* instigator,
	UHierarchicalInstancedStaticMeshComponent* component, const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms)
{
	return MayOnlyHide() ? Hide(component, instanceIds, outTransforms)
						 : Remove(instigator, component, instanceIds, outTransforms);
}

static TArray<FTransform> GetPlaces(
	const UHierarchicalInstancedStaticMeshComponent& component, const TArray<int32>& instanceIds, bool worldSpace)
{
	TArray<FTransform> transforms;
	transforms.Reserve(instanceIds.Num());
	for (const int32 index : instanceIds)
	{
		const bool bTransformFound = component.GetInstanceTransform(index, transforms.Emplace_GetRef(), worldSpace);
		check(bTransformFound);
	}
	return transforms;
}

bool AQPFoliageRemovalSubsystem::Remove(APlayerController* instigator, UHierarchicalInstancedStaticMeshComponent* component,
	const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms)
{
	const AInstancedFoliageActor* const ifa = Cast<AInstancedFoliageActor>(component->GetOuter());
	check(ifa);
	if (instanceIds.IsEmpty())
	{
		return false;
	}
	if (const UFoliageType* const type = GetFoliageType(component))
	{
		TArray<FTransform> transforms = GetPlaces(*component, instanceIds, true);
		TArray<FVector> locations;
		locations.Reserve(transforms.Num());
		for (const FTransform& transform : transforms)
		{
			locations.Add(transform.GetLocation());
		}
		const FIntVector cell = GetFoliageCellForIFA(ifa);
		FFoliageRemovalSaveDataForFoliageType& record = GetOrCreateSaveDataForCellForFoliageType(cell, type);
		const int32 bucketId = record.RemovalBuckets.Num();
		if (record.AddRemovedLocations(locations))
		{
			mOnFoliageBucketRemoved.Broadcast(cell, type, bucketId);
			if (IsValid(instigator) && HasAuthority())
			{
				USignalrySubsystem::Tell(
					GetGameInstance(), QPGameplayEvents::FoliageInstancesRemoved, {instigator}, FVariant(instanceIds.Num()));
			}
		}
		if (outTransforms)
		{
			*outTransforms = MoveTemp(transforms);
		}
	}
	return component->RemoveInstances(instanceIds);
}

bool AQPFoliageRemovalSubsystem::RemoveFoliageInstance(APlayerController* instigator, const FFoliageInstanceStableId& id)
{
	if (!id.IsValid())
	{
		return false;
	}
	const TArray<AInstancedFoliageActor*> foliageActors = FindFoliageActors(id.FoliageCell);
	bool isRemoved = false;
	for (const AInstancedFoliageActor* const foliage : foliageActors)
	{
		const FFoliageInfo* const info = foliage->FindInfo(id.FoliageType);
		if (UHierarchicalInstancedStaticMeshComponent* const component = info ? info->GetComponent() : nullptr)
		{
			isRemoved |= RemoveFoliageInstances(instigator, component, FindInstanceIdsForHashes(component, {id.InstanceHash}));
		}
	}
	const auto* const record = GetSaveDataForCellForFoliageType(id.FoliageCell, id.FoliageType);
	if (isRemoved || (record && record->ContainsHash(id.InstanceHash)) || (!foliageActors.IsEmpty() && !HasLevelsToCome()))
	{
		return isRemoved;
	}
	RemoveFoliageInstanceHashes(instigator, id.FoliageCell, id.FoliageType, {id.InstanceHash});
	return true;
}

void AQPFoliageRemovalSubsystem::RemoveFoliageInstanceHashes(
	APlayerController* instigator, const FIntVector& cell, const UFoliageType* type, const TSet<uint32>& hashes)
{
	// Removes these plants from the hidden plants. Otherwise, PutBackHidden would show them again.
	mHiddenInstances.RemoveAll(
		[&](const FHiddenInstance& hidden)
		{
			const bool isMeant =
				hidden.Id.FoliageCell == cell && hidden.Id.FoliageType == type && hashes.Contains(hidden.Id.InstanceHash);
			if (isMeant)
			{
				GetOrCreateSaveDataForCellForFoliageType(cell, type).AddRemovedLocation(hidden.Location);
			}
			return isMeant;
		});
	mPendingRemovalHashes.FindOrAdd(cell).HashMap.FindOrAdd(const_cast<UFoliageType*>(type)).Hashes.Append(hashes);
	TryResolveRemovalHashes(instigator, {cell});
}

void AQPFoliageRemovalSubsystem::TryResolveRemovalHashes(APlayerController* instigator, const TSet<FIntVector>& cells)
{
	for (const FIntVector& cell : cells)
	{
		const TArray<AInstancedFoliageActor*> foliageActors = FindFoliageActors(cell);
		FFoliagePendingRemovalsPerCell pending;
		if (foliageActors.IsEmpty() || !mPendingRemovalHashes.RemoveAndCopyValue(cell, pending))
		{
			continue;
		}
		for (auto& [type, removals] : pending.HashMap)
		{
			for (const AInstancedFoliageActor* const foliage : foliageActors)
			{
				const FFoliageInfo* const info = type ? foliage->FindInfo(type) : nullptr;
				if (UHierarchicalInstancedStaticMeshComponent* const component = info ? info->GetComponent() : nullptr)
				{
					Remove(instigator, component, FindInstanceIdsForHashes(component, removals.Hashes), nullptr);
				}
			}
			if (!HasLevelsToCome())
			{
				continue;
			}
			// Plants that were not found may be in another level of the cell. They are removed when it is loaded.
			const FFoliageRemovalSaveDataForFoliageType* const record = GetSaveDataForCellForFoliageType(cell, type);
			TSet<uint32> others;
			for (const uint32 hash : removals.Hashes)
			{
				if (!record || !record->ContainsHash(hash))
				{
					others.Add(hash);
				}
			}
			if (type && !others.IsEmpty())
			{
				mPendingRemovalHashes.FindOrAdd(cell).HashMap.FindOrAdd(type).Hashes = MoveTemp(others);
			}
		}
	}
}

TArray<FPickedUpInstance> AQPFoliageRemovalSubsystem::RemoveFoliageWithinRadius(APlayerController* instigator,
	const FVector& location, float radius, const TArray<TSubclassOf<UQPFoliageIdentifier>>& identifiers)
{
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> found;
	GetFoliageWithinRadius(location, radius, found);
	TArray<FPickedUpInstance> removed;
	for (const auto& [component, instanceIds] : found)
	{
		const bool isMeant =
			identifiers.ContainsByPredicate([component = component](const TSubclassOf<UQPFoliageIdentifier>& identifier)
				{ return HasIdentifier(component, identifier); });
		TArray<FTransform> places;
		if (isMeant && RemoveFoliageInstances(instigator, component, instanceIds, &places))
		{
			for (const FTransform& place : places)
			{
				removed.Add({component->GetStaticMesh(), place.GetLocation()});
			}
		}
	}
	return removed;
}

// Plants that a client hides until the server has removed them

bool AQPFoliageRemovalSubsystem::MayOnlyHide() const
{
	return GetWorld()->GetNetMode() == NM_Client;
}

bool AQPFoliageRemovalSubsystem::Hide(
	UHierarchicalInstancedStaticMeshComponent* component, const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms)
{
	// Hidden plants reappear after this time, unless the server has removed them by then.
	constexpr double SecondsToAgree = 5.;
	const TArray<FTransform> inWorld = GetPlaces(*component, instanceIds, true);
	const TArray<FTransform> inComponent = GetPlaces(*component, instanceIds, false);
	for (int32 index = 0; index < instanceIds.Num(); ++index)
	{
		mHiddenInstances.Add({GetStableInstanceId(component, inWorld[index]), component, inComponent[index],
			inWorld[index].GetLocation(), GetWorld()->GetTimeSeconds() + SecondsToAgree});
	}
	if (outTransforms)
	{
		*outTransforms = inWorld;
	}
	if (!mHiddenInstances.IsEmpty() && !GetWorldTimerManager().IsTimerActive(mHiddenTimer))
	{
		GetWorldTimerManager().SetTimer(mHiddenTimer, this, &AQPFoliageRemovalSubsystem::PutBackHidden, 0.5f, true);
	}
	return !instanceIds.IsEmpty() && component->RemoveInstances(instanceIds);
}

void AQPFoliageRemovalSubsystem::PutBackHidden()
{
	const double now = GetWorld()->GetTimeSeconds();
	mHiddenInstances.RemoveAll(
		[now](const FHiddenInstance& hidden)
		{
			if (now >= hidden.PutBackAt && hidden.Component.IsValid())
			{
				hidden.Component->AddInstance(hidden.RelativeTransform);
			}
			return now >= hidden.PutBackAt || !hidden.Component.IsValid();
		});
	if (mHiddenInstances.IsEmpty())
	{
		GetWorldTimerManager().ClearTimer(mHiddenTimer);
	}
}

// Records of removed plants

const FFoliageRemovalSaveDataForFoliageType* AQPFoliageRemovalSubsystem::GetSaveDataForCellForFoliageType(
	const FIntVector& cell, const UFoliageType* type) const
{
	const FFoliageRemovalSaveDataPerCell* const data = mSaveData.Find(cell);
	return data ? data->SaveDataMap.Find(const_cast<UFoliageType*>(type)) : nullptr;
}

FFoliageRemovalSaveDataForFoliageType& AQPFoliageRemovalSubsystem::GetOrCreateSaveDataForCellForFoliageType(
	const FIntVector& cell, const UFoliageType* type)
{
	return mSaveData.FindOrAdd(cell).SaveDataMap.FindOrAdd(const_cast<UFoliageType*>(type));
}

int32 AQPFoliageRemovalSubsystem::Stat_NumRemovedInstances() const
{
	int32 count = 0;
	for (const auto& [cell, data] : mSaveData)
	{
		for (const auto& [type, record] : data.SaveDataMap)
		{
			count += record.RemovedLocations.Num();
		}
	}
	return count;
}
