#include "Tickable.h"

#include "Engine/World.h"

namespace
{
	struct FTickables
	{
		/**
		 * Objects can be added and removed while the loop over them runs. Removed objects are replaced with null, and the nulls are removed
		 * after the loop.
		 */
		TArray<FTickableGameObject*> Objects;
		int32 Depth = 0;
		bool bHasGaps = false;
	};

	FTickables& Get()
	{
		static FTickables* const tickables = new FTickables;
		return *tickables;
	}
}

FTickableGameObject::FTickableGameObject()
{
	Get().Objects.Add(this);
}

FTickableGameObject::FTickableGameObject(const FTickableGameObject&) : FTickableGameObject() {}

FTickableGameObject::~FTickableGameObject()
{
	FTickables& all = Get();
	all.Objects[all.Objects.Find(this)] = nullptr;
	all.bHasGaps = true;
}

void FTickableGameObject::TickObjects(UWorld* world, float deltaSeconds, bool paused)
{
	FTickables& all = Get();
	++all.Depth;
	for (int32 index = 0, count = all.Objects.Num(); index < count; ++index)
	{
		FTickableGameObject* const object = all.Objects[index];
		// Skips objects that the garbage collector has begun to destroy, because their outer may no longer exist.
		const UObject* const collectable = dynamic_cast<UObject*>(object);
		if (!object || (collectable && collectable->HasAnyFlags(RF_BeginDestroyed)))
		{
			continue;
		}
		const ETickableTickType type = object->GetTickableTickType();
		const UWorld* const own = object->GetTickableGameObjectWorld();
		const bool isDue = type == ETickableTickType::Always || (type == ETickableTickType::Conditional && object->IsTickable());
		if (isDue && (own ? own == world : world->IsGameWorld()) && (!paused || object->IsTickableWhenPaused()))
		{
			object->Tick(deltaSeconds);
		}
	}
	if (--all.Depth == 0 && all.bHasGaps)
	{
		all.Objects.Remove(nullptr);
		all.bHasGaps = false;
	}
}
