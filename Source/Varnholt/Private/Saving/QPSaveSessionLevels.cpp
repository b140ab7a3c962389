#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"
#include "HAL/PlatformTime.h"
#include "Saving/QPSaveSession.h"
#include "Saving/SaveErrors.h"
#include "VarnholtLog.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"

// Kinds of levels, and their records

bool UQPSaveSession::IsLODLevel(const ULevel* level)
{
	const UWorld* const world = level->GetWorld();
	if (world && world->IsPartitionedWorld())
	{
		const UWorldPartitionRuntimeCell* const cell = level->GetWorldPartitionRuntimeCell();
		return cell && cell->GetIsHLOD();
	}
	return level->GetFullName().Contains(TEXT("_LOD"));
}

bool UQPSaveSession::IsAlwaysLoadedLevel(const ULevel* level)
{
	const UWorld* const world = level->GetWorld();
	return world && !level->IsPersistentLevel() &&
		   world->GetStreamingLevels().ContainsByPredicate([level](const TObjectPtr<ULevelStreaming>& streaming)
			   { return streaming && streaming->GetLoadedLevel() == level && streaming->ShouldBeAlwaysLoaded(); });
}

FPerStreamingLevelSaveData& UQPSaveSession::GetLevelSaveData(const ULevel* level)
{
	if (!IsValid(level))
	{
		mFallbackLevelSaveData = FPerStreamingLevelSaveData();
		mFallbackLevelSaveData.IsRuntimeData = true;
		return mFallbackLevelSaveData;
	}
	const UWorld* const world = level->GetWorld();
	const bool isPersistent = world && (level->IsPersistentLevel() || IsAlwaysLoadedLevel(level));
	if (!world || !world->IsPartitionedWorld())
	{
		return GetLevelSaveData(level->GetFullName(), isPersistent);
	}
	const UWorldPartitionRuntimeCell* const cell = level->GetWorldPartitionRuntimeCell();
	return GetLevelSaveData(cell ? cell->GetName() : level->GetOuter()->GetName(), isPersistent);
}

FPerStreamingLevelSaveData& UQPSaveSession::GetLevelSaveData(const FString& key, bool isPersistentLevelData)
{
	TUniquePtr<FPerStreamingLevelSaveData>& record = mWorldSaveData.PerLevelDataMap.FindOrAdd(key);
	if (!record)
	{
		record = MakeUnique<FPerStreamingLevelSaveData>();
		record->IsPersistentLevelData = isPersistentLevelData;
	}
	return *record;
}

void UQPSaveSession::GetStearmingLevelDataMap(TMap<FString, FPerStreamingLevelSaveData*>& out_map) const
{
	for (const auto& [key, record] : mWorldSaveData.PerLevelDataMap)
	{
		out_map.Add(key, record.Get());
	}
}

// Added and removed levels

void UQPSaveSession::OnLevelAddedToWorld(ULevel* level, UWorld* world)
{
	if (world != GetWorld() || !level)
	{
		return;
	}
	const double startTime = FPlatformTime::Seconds();
	UE_LOG(LogSave, Log, TEXT("Adding level to world with name: %s"), *level->GetFullName());
	if (IsLODLevel(level))
	{
		UE_LOG(LogSave, Log, TEXT("Skipping level deserilization, added level is a LOD level."));
		return;
	}
	if (level->bSaveMarker)
	{
		UE_LOG(LogSave, Log, TEXT("Skipping Deserialization of level (%s) as it was never fully destroyed and is up to date."),
			*level->GetFullName());
		// The actors of this level still have their latest state. The recorded state is older and must not be applied.
		GetLevelSaveData(level).HasUnappliedState = false;
		return;
	}
	UE_LOG(LogSave, Log, TEXT("Preparing save actors for Level: (%s)"), *level->GetFullName());
	PrepareLevelActors(level);
	if (!level->IsPersistentLevel() && !IsAlwaysLoadedLevel(level))
	{
		UE_LOG(LogSave, Log, TEXT("Load Sublevel Data (%s)"), *level->GetFullName());
		DeserializeStreamingLevelState(level);
		UE_LOG(LogSave, Log, TEXT("Load Sublevel Data: Took %.03f seconds"), FPlatformTime::Seconds() - startTime);
	}
}

void UQPSaveSession::PrepareLevelActors(ULevel* level)
{
	if (!Cast<AQPWorldSettings>(level->GetWorldSettings(false)))
	{
		return;
	}
	for (AActor* const actor : GatherSaveActors(level))
	{
		if (actor->HasAnyFlags(RF_WasLoaded))
		{
			actor->OnDestroyed.AddUniqueDynamic(this, &UQPSaveSession::OnLevelPlacedActorDestroyed);
		}
	}
}

void UQPSaveSession::DeserializeStreamingLevelState(ULevel* level)
{
	FSaveErrors::SetCurrentLoadLevel(level);
	FPerStreamingLevelSaveData& record = GetLevelSaveData(level);
	const TArray<UObject*> objects = ReadObjects(record.TOCBlob64, record.DataBlob64, record.SaveVersion);
	LoadDestroyActors(level);
	TryResolveLegacyDestroyedActors(level);
	PostLoadObjects(objects);
	record.HasUnappliedState = false;
	level->bSaveMarker = true;
	for (UObject* const object : objects)
	{
		AActor* const actor = Cast<AActor>(object);
		if (IsValid(actor))
		{
			actor->DeferredBeginPlay();
		}
	}
	FObjectReferenceDisc::ClearRedirects();
	FSaveErrors::DumpSaveErrors();
}

void UQPSaveSession::OnLevelRemovedFromWorld(ULevel* level, UWorld* world)
{
	if (world == GetWorld() && level && !IsLODLevel(level) && !level->IsPersistentLevel() && !IsAlwaysLoadedLevel(level))
	{
		SaveLevelState(level, true);
	}
}

// Placed actors that were destroyed permanently

void UQPSaveSession::OnLevelPlacedActorDestroyed(AActor* actor)
{
	check(actor && actor->GetLevel());
	FPerStreamingLevelSaveData& record = GetLevelSaveData(actor->GetLevel());
	if (record.IsRuntimeData)
	{
		return;
	}
	record.DestroyedActors.Add(FObjectReferenceDisc(actor));
	mOnLevelPlacedActorDestroyed.ExecuteIfBound(actor);
}

/** Destroys an actor that was already destroyed when the game was saved. */
static void DestroyAgain(AActor* actor)
{
	// Only placed actors are recorded as destroyed. An edited save may name others, for example subsystems, which the game needs.
	if (actor->HasAnyFlags(RF_WasLoaded) && !actor->IsA<AQPWorldSettings>())
	{
		actor->Destroy();
		return;
	}
	UE_LOG(LogSave, Warning, TEXT("The save is damaged: it lists %s as destroyed, which was not placed in the map"),
		*actor->GetName());
}

void UQPSaveSession::LoadDestroyActors(ULevel* level)
{
	if (!level || IsLODLevel(level))
	{
		return;
	}
	// The list is emptied first, because each destroyed actor adds itself again.
	const TArray<FObjectReferenceDisc> references = MoveTemp(GetLevelSaveData(level).DestroyedActors);
	GetLevelSaveData(level).DestroyedActors.Reset();
	UE_LOG(LogSave, Verbose, TEXT("Loading Destroyed Actors Count: %i"), references.Num());
	for (int32 index = 0; index < references.Num(); ++index)
	{
		const FObjectReferenceDisc& reference = references[index];
		AActor* const actor = Cast<AActor>(reference.Resolve(GetWorld()));
		if (IsValid(actor))
		{
			UE_LOG(LogSave, Verbose, TEXT("Loading (destroying) Destroyed Actor: %s"), *actor->GetName());
			DestroyAgain(actor);
		}
		else if (!actor && !reference.IsNullptr())
		{
			UE_LOG(LogSave, Warning, TEXT("Failed to find destroyed actor (%s) with idx [%i] when loading game (NOT EXPECTED)"),
				*reference.ToString(), index);
			mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors.AddUnique(reference);
		}
	}
}

void UQPSaveSession::LoadLegacyDestroyedActors()
{
	for (const FObjectReferenceDisc& reference : mLegacyDestroyedActors)
	{
		AActor* const actor = Cast<AActor>(reference.Resolve(GetWorld()));
		if (IsValid(actor))
		{
			DestroyAgain(actor);
		}
		else if (!reference.IsNullptr())
		{
			UE_LOG(LogSave, Warning, TEXT("Failed to find Legacy destroyed actor (%s)"), *reference.ToString());
			mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors.Add(reference);
		}
	}
	mLegacyDestroyedActors.Empty();
}

int32 UQPSaveSession::TryResolveLegacyDestroyedActors(ULevel* level)
{
	TArray<FObjectReferenceDisc>& unresolved = mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors;
	if (unresolved.IsEmpty())
	{
		return 0;
	}
	UE_LOG(LogSave, Log, TEXT(">> Attempting To Resolve missing actors while streaming in level."));
	UE_LOG(LogSave, Log, TEXT(">> Missing LegacyDestroyedActors Count: %i"), unresolved.Num());
	GSuppressSaveReferenceErrors = true;
	TArray<FString> destroyed;
	unresolved.RemoveAll(
		[&](FObjectReferenceDisc& reference)
		{
			AActor* const actor = reference.TryResolveActorWithNewLevel(GetWorld(), level);
			if (actor)
			{
				destroyed.Add(actor->GetName());
				DestroyAgain(actor);
			}
			return actor != nullptr;
		});
	GSuppressSaveReferenceErrors = false;
	if (!destroyed.IsEmpty())
	{
		UE_LOG(LogSave, Log, TEXT("******* SUCCESSFULLY REDIRECTED LEVEL TO DESTROY (%i) ACTOR(S) *********"), destroyed.Num());
		for (const FString& name : destroyed)
		{
			UE_LOG(LogSave, Log, TEXT("****DESTROYED**** %s"), *name);
		}
	}
	return destroyed.Num();
}

void UQPSaveSession::DumpUnresolvedDestroyedActors() const
{
	const TArray<FObjectReferenceDisc>& unresolved = mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors;
	UE_LOG(LogSave, Log, TEXT("===== Total Unresolved References: %i ====="), unresolved.Num());
	for (const FObjectReferenceDisc& reference : unresolved)
	{
		UE_LOG(LogSave, Log, TEXT("%s"), reference.IsNullptr() ? TEXT("NULLPTR") : *reference.ToString());
	}
}
