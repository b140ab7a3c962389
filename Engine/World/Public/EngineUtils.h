#pragma once

// Iterators over the actors of a world

#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"

enum class EActorIteratorFlags
{
	AllActors = 0,
	/** Leaves out actors that are being destroyed. */
	SkipPendingKill = 1,
	/** Has no effect, because the level list of a world only contains active levels. */
	OnlyActiveLevels = 2
};
ENUM_CLASS_FLAGS(EActorIteratorFlags)

/** Finds the next actor for the iterators below. */
class ENGINE_API FActorWalk
{
public:
	FActorWalk(const UWorld* world, const UClass* type, EActorIteratorFlags flags);
	void Next();

	AActor* Current = nullptr;

private:
	const UWorld* World;
	const UClass* Type;
	EActorIteratorFlags Flags;
	int32 LevelIndex = 0;
	int32 ActorIndex = INDEX_NONE;
};

/**
 * Iterates over the actors of a class and its subclasses, level by level.
 *
 * Actors can be spawned and destroyed during the iteration. New actors are visited, destroyed ones are not. Skips the world settings of all
 * levels but the persistent one.
 */
template <typename T>
class TActorIterator
{
public:
	explicit TActorIterator(const UWorld* world, TSubclassOf<T> type = T::StaticClass(),
		EActorIteratorFlags flags = EActorIteratorFlags::OnlyActiveLevels | EActorIteratorFlags::SkipPendingKill)
		: Walk(world, type.Get(), flags)
	{
	}

	T* operator*() const { return static_cast<T*>(Walk.Current); }
	T* operator->() const { return static_cast<T*>(Walk.Current); }
	explicit operator bool() const { return Walk.Current != nullptr; }
	TActorIterator& operator++()
	{
		Walk.Next();
		return *this;
	}

private:
	FActorWalk Walk;
};

using FActorIterator = TActorIterator<AActor>;

/** Use: `for (AQPThing* thing : TActorRange<AQPThing>(world))` */
template <typename T>
class TActorRange
{
public:
	explicit TActorRange(const UWorld* world, TSubclassOf<T> type = T::StaticClass(),
		EActorIteratorFlags flags = EActorIteratorFlags::OnlyActiveLevels | EActorIteratorFlags::SkipPendingKill)
		: First(world, type, flags)
	{
	}

	struct FEnd
	{
	};
	struct FStep
	{
		TActorIterator<T> At;
		T* operator*() const { return *At; }
		void operator++() { ++At; }
		bool operator!=(FEnd) const { return bool(At); }
	};
	FStep begin() const { return {First}; }
	FEnd end() const { return {}; }

private:
	TActorIterator<T> First;
};
