#include "EngineUtils.h"

#include "GameFramework/WorldSettings.h"

FActorWalk::FActorWalk(const UWorld* world, const UClass* type, EActorIteratorFlags flags)
	: World(world), Type(type), Flags(flags)
{
	Next();
}

void FActorWalk::Next()
{
	Current = nullptr;
	if (!World || !Type)
	{
		return;
	}
	const bool isForSettings = Type->IsChildOf(AWorldSettings::StaticClass());
	for (; LevelIndex < World->GetNumLevels(); ++LevelIndex, ActorIndex = INDEX_NONE)
	{
		const ULevel* const level = World->GetLevel(LevelIndex);
		while (++ActorIndex < level->Actors.Num())
		{
			AActor* const actor = level->Actors[ActorIndex];
			if (!actor || !actor->GetClass()->IsChildOf(Type))
			{
				continue;
			}
			const bool isDying = EnumHasAnyFlags(Flags, EActorIteratorFlags::SkipPendingKill) && actor->IsPendingKillPending();
			const bool isOthersSettings = LevelIndex > 0 && (isForSettings || level->WorldSettings == actor);
			if (!isDying && !isOthersSettings)
			{
				Current = actor;
				return;
			}
		}
	}
}
