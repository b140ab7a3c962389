#include "Engine/Level.h"

#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"
#include "UObject/ReferenceCollector.h"

ULevel::ULevel(const FObjectInitializer& initializer) : Super(initializer) {}

AWorldSettings* ULevel::GetWorldSettings(bool) const
{
	return WorldSettings;
}

int32 ULevel::GetNumber(const AActor& actor) const
{
	return actor.LevelIndex < NumMapActors ? actor.LevelIndex : actor.GetFName().GetNumber();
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
	int32 kept = NumMapActors;
	for (int32 index = NumMapActors; index < Actors.Num(); ++index)
	{
		if (AActor* const actor = Actors[index])
		{
			actor->LevelIndex = kept;
			Actors[kept++] = actor;
		}
	}
	Actors.SetNum(kept);
	NumGaps = 0;
}

FName ULevel::MakeActorName(const UClass* type)
{
	int32& number = LastNumbers.FindOrAdd(type->GetFName(), 0);
	FName name;
	do
	{
		name = FName(type->GetFName(), ++number);
	} while (StaticFindObjectFast(nullptr, this, name));
	return name;
}

void ULevel::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	collector.AddReferencedObjects(static_cast<ULevel*>(self)->Actors);
	Super::AddReferencedObjects(self, collector);
}
