#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/Actor.h"
#include "MapLoader.h"
#include "TimerManager.h"
#include "UObject/Package.h"
#include "WorldPartition/WorldPartition.h"

bool ULevelStreaming::IsLevelVisible() const
{
	return LoadedLevel && LoadedLevel->bIsVisible;
}

FName ULevelStreaming::GetWorldAssetPackageFName() const
{
	return FName(*WorldAsset.ToSoftObjectPath().GetLongPackageName());
}

UWorld* ULevelStreaming::GetWorld() const
{
	return GetTypedOuter<UWorld>();
}

void UWorld::AddStreamingLevel(ULevelStreaming* level)
{
	StreamingLevels.AddUnique(level);
}

void UWorld::UpdateLevelStreaming()
{
	// Iterates by index, because events may add levels to the list.
	for (int32 index = 0; index < StreamingLevels.Num(); ++index)
	{
		if (ULevelStreaming* const streaming = StreamingLevels[index])
		{
			UpdateStreamingLevel(*streaming);
		}
	}
	if (UWorldPartition* const partition = GetWorldPartition())
	{
		partition->UpdateStreaming();
	}
}

void UWorld::UpdateStreamingLevel(ULevelStreaming& streaming)
{
	const bool wantsVisible = streaming.ShouldBeVisible() && !streaming.bIsRequestingUnloadAndRemoval;
	const bool wantsLoaded = wantsVisible || (streaming.ShouldBeLoaded() && !streaming.bIsRequestingUnloadAndRemoval);
	if (wantsLoaded && !streaming.LoadedLevel && streaming.State != ELevelStreamingState::FailedToLoad)
	{
		UWorld* const source = MakeWorldFromMap(streaming.GetWorldAssetPackageFName());
		streaming.LoadedLevel = source ? source->PersistentLevel : nullptr;
		streaming.State = source ? ELevelStreamingState::LoadedNotVisible : ELevelStreamingState::FailedToLoad;
		UE_CLOG(!source, LogStreaming, Error, TEXT("There is no level %s"), *streaming.GetWorldAssetPackageFName().ToString());
	}
	if (!streaming.LoadedLevel)
	{
		return;
	}
	if (wantsVisible && !streaming.LoadedLevel->bIsVisible)
	{
		AddToWorld(streaming.LoadedLevel, streaming.LevelTransform);
		streaming.State = ELevelStreamingState::LoadedVisible;
	}
	else if (!wantsVisible && streaming.LoadedLevel->bIsVisible)
	{
		RemoveFromWorld(streaming.LoadedLevel);
		streaming.State = ELevelStreamingState::LoadedNotVisible;
	}
	if (!wantsLoaded)
	{
		DiscardLevel(streaming.LoadedLevel);
		streaming.LoadedLevel = nullptr;
		streaming.State = ELevelStreamingState::Unloaded;
	}
}

void UWorld::BlockTillLevelStreamingCompleted()
{
	UpdateLevelStreaming();
}

void UWorld::AddToWorld(ULevel* level, const FTransform& transform)
{
	if (Levels.Contains(level))
	{
		return;
	}
	const bool isNew = !level->bWasInWorld;
	level->bWasInWorld = true;
	level->OwningWorld = this;
	Levels.Add(level);
	for (int32 index = 0; index < level->Actors.Num(); ++index)
	{
		AActor* const actor = level->Actors[index];
		if (actor && isNew && !actor->GetAttachParentActor())
		{
			actor->SetActorTransform(actor->GetTransform() * transform);
		}
		if (actor)
		{
			actor->RegisterAllComponents();
		}
	}
	level->bIsVisible = true;
	if (bInitializesSpawnedActors)
	{
		InitializeActors(level);
	}
	FWorldDelegates::LevelAddedToWorldPreBeginPlay.Broadcast(level, this);
	if (bBegunPlay)
	{
		BeginPlayForLevel(level);
	}
	FWorldDelegates::LevelAddedToWorld.Broadcast(level, this);
}

void UWorld::RemoveFromWorld(ULevel* level)
{
	if (!Levels.Contains(level) || level == PersistentLevel)
	{
		return;
	}
	FWorldDelegates::PreLevelRemovedFromWorld.Broadcast(level, this);
	EndPlayForLevel(level, EEndPlayReason::RemovedFromWorld);
	TimerManager->ClearTimersWhere([level](const UObject* object) { return object->IsIn(level); });
	for (int32 index = 0; index < level->Actors.Num(); ++index)
	{
		if (AActor* const actor = level->Actors[index])
		{
			actor->UnregisterAllComponents();
		}
	}
	Levels.Remove(level);
	level->bIsVisible = false;
	FWorldDelegates::LevelRemovedFromWorld.Broadcast(level, this);
}

void UWorld::DiscardLevel(ULevel* level)
{
	for (AActor* actor : level->Actors)
	{
		if (actor)
		{
			actor->DestroyComponents();
			actor->MarkAsGarbage();
		}
	}
	level->MarkAsGarbage();
	if (UWorld* const source = level->GetTypedOuter<UWorld>())
	{
		source->MarkAsGarbage();
		source->GetPackage()->MarkAsGarbage();
	}
}
