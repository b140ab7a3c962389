#include "Engine/Level.h"

#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"
#include "UObject/ReferenceCollector.h"

ULevel::ULevel(const FObjectInitializer& initializer) : Super(initializer) {}

AWorldSettings* ULevel::GetWorldSettings(bool) const
{
	return WorldSettings;
}

bool ULevel::IsPersistentLevel() const
{
	return OwningWorld && OwningWorld->PersistentLevel == this;
}

void ULevel::AddActor(AActor* actor)
{
	check(actor->GetOuter() == this && actor->LevelIndex == INDEX_NONE);
	actor->LevelIndex = Actors.Add(actor);
}

void ULevel::RemoveActor(AActor* actor)
{
	if (actor->LevelIndex != INDEX_NONE)
	{
		Actors[actor->LevelIndex] = nullptr;
		actor->LevelIndex = INDEX_NONE;
		++NumGaps;
	}
}

void ULevel::CompactActors()
{
	// Removing the nulls moves all actors behind them, so this is only done when there are many nulls.
	if (NumGaps <= 64 + Actors.Num() / 8)
	{
		return;
	}
	int32 kept = 0;
	for (AActor* const actor : Actors)
	{
		if (actor)
		{
			actor->LevelIndex = kept;
			Actors[kept++] = actor;
		}
	}
	Actors.SetNum(kept);
	NumGaps = 0;
}

void ULevel::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	collector.AddReferencedObjects(static_cast<ULevel*>(self)->Actors);
	Super::AddReferencedObjects(self, collector);
}
