#pragma once

// What replication graphs are made of: lists of actors, settings by class, and what is kept for each actor.

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"
#include "GameFramework/Actor.h"
#include "UObject/Class.h"

class UNetConnection;
class UNetReplicationGraphConnection;

using FActorRepListType = AActor*;

/** A list of actors that a node keeps or hands over. Whoever gathers from it looks at it and takes no copy. */
class FActorRepListRefView
{
public:
	int32 Num() const { return Actors.Num(); }
	bool IsEmpty() const { return Actors.IsEmpty(); }
	FActorRepListType operator[](int32 index) const { return Actors[index]; }
	const FActorRepListType* begin() const { return Actors.GetData(); }
	const FActorRepListType* end() const { return Actors.GetData() + Actors.Num(); }

	void Add(FActorRepListType actor)
	{
		Actors.Add(actor);
		if (!Places.IsEmpty() || Actors.Num() >= NumWorthRemembering)
		{
			RememberPlaces();
		}
	}
	/** Unless it is there already. */
	bool ConditionalAdd(FActorRepListType actor)
	{
		const bool isNew = !Contains(actor);
		if (isNew)
		{
			Add(actor);
		}
		return isNew;
	}
	bool Contains(FActorRepListType actor) const { return Actors.Contains(actor); }
	/** The last one takes its place. False if it was not there. */
	bool RemoveFast(FActorRepListType actor) { return RemoveAndGetPlace(actor) != INDEX_NONE; }
	/** Says also where it was, and INDEX_NONE if it was not there. */
	int32 RemoveAndGetPlace(FActorRepListType actor)
	{
		const int32 place = FindPlace(actor);
		if (place != INDEX_NONE)
		{
			if (!Places.IsEmpty())
			{
				Places.Add(Actors.Last(), place);
				Places.Remove(actor);
			}
			Actors.RemoveAtSwap(place, 1, false);
		}
		return place;
	}
	/** The others keep their order. */
	bool RemoveSlow(FActorRepListType actor)
	{
		Places.Empty();
		return Actors.RemoveSingle(actor) > 0;
	}
	/** Empties it, and keeps the memory. */
	void Reset(int32 expectedNum = 0)
	{
		Places.Reset();
		Actors.Reset(expectedNum);
	}

private:
	static constexpr int32 NumWorthRemembering = 256;

	/** From where it left off. */
	void RememberPlaces()
	{
		for (int32 place = Places.Num(); place < Actors.Num(); ++place)
		{
			Places.Add(Actors[place], place);
		}
	}
	int32 FindPlace(FActorRepListType actor)
	{
		if (Places.IsEmpty() && Actors.Num() < NumWorthRemembering)
		{
			return Actors.Find(actor);
		}
		RememberPlaces();
		const int32* const place = Places.Find(actor);
		return place ? *place : INDEX_NONE;
	}

	TArray<FActorRepListType> Actors;
	/**
	 * Where each stands, in a long list. Kept from the beginning: made when the first one goes, it would hold up that frame for all the
	 * actors of a region.
	 */
	TMap<FActorRepListType, int32> Places;
};

/** An actor as a graph is told of it. */
struct ENGINE_API FNewReplicatedActorInfo
{
	explicit FNewReplicatedActorInfo(AActor* actor);

	FActorRepListType Actor;
	/** The package of its level; none for the persistent one. */
	FName StreamingLevelName;
	UClass* Class;

	AActor* GetActor() const { return Actor; }
};

/** A value for each class that has one of its own; all below it share it. */
template <typename T>
class TClassMap
{
public:
	void Set(const UClass* type, const T& value)
	{
		Own.Add(type, value);
		Found.Empty();
	}
	/** Whether that very class has a value, or also a parent. */
	bool Contains(const UClass* type, bool includeParents) { return includeParents ? Get(type) != nullptr : Own.Contains(type); }
	/** That of the nearest class at or above this one; null if none has any. Remembered, so that it is found at once next time. */
	T* Get(const UClass* type)
	{
		if (T** const known = Found.Find(type))
		{
			return *known;
		}
		T* value = nullptr;
		for (const UClass* parent = type; parent && !value; parent = parent->GetSuperClass())
		{
			value = Own.Find(parent);
		}
		return Found.Add(type, value);
	}
	T& GetChecked(const UClass* type)
	{
		T* const value = Get(type);
		checkf(value, TEXT("%s and its parents have no settings."), *type->GetName());
		return *value;
	}
	void Reset()
	{
		Own.Empty();
		Found.Empty();
	}

private:
	TMap<const UClass*, T> Own;
	TMap<const UClass*, T*> Found;
};

/** How the actors of a class are served. */
struct ENGINE_API FClassReplicationInfo
{
	float DistancePriorityScale = 1.f;
	float StarvationPriorityScale = 1.f;
	/** In frames of the graph. */
	uint32 ReplicationPeriodFrame = 1;
	uint32 FastPath_ReplicationPeriodFrame = 1;
	/** A client that was offered the actor for the last time so long ago loses it; 0 = never. */
	uint32 ActorChannelFrameTimeout = 4;

	float GetCullDistance() const { return CullDistance; }
	float GetCullDistanceSquared() const { return CullDistanceSquared; }
	/** 0 = none. */
	void SetCullDistance(float distance)
	{
		CullDistance = distance;
		CullDistanceSquared = distance * distance;
	}
	void SetCullDistanceSquared(float squared)
	{
		CullDistance = FMath::Sqrt(squared);
		CullDistanceSquared = squared;
	}
	/** What is not as in a fresh one. */
	FString BuildDebugStringDelta() const;

private:
	float CullDistance = 0.f;
	float CullDistanceSquared = 0.f;
};

/** What a graph keeps of an actor for all connections. */
struct FGlobalActorReplicationInfo
{
	explicit FGlobalActorReplicationInfo(const FClassReplicationInfo& settings) : Settings(settings) {}

	FClassReplicationInfo Settings;
	bool bWantsToBeDormant = false;

	struct FEvents
	{
		/** The new dormancy, then the old one. */
		DECLARE_MULTICAST_DELEGATE_FourParams(
			FNotifyActorChangeDormancy, FActorRepListType, FGlobalActorReplicationInfo&, ENetDormancy, ENetDormancy);
		FNotifyActorChangeDormancy DormancyChange;
	} Events;

	const TArray<FActorRepListType>& GetDependentActors() const { return DependentActors; }

private:
	friend class FGlobalActorReplicationInfoMap;
	TArray<FActorRepListType> DependentActors;
	TArray<FActorRepListType> ParentActors;
};

/** The settings of classes, and what is kept of each actor. */
class ENGINE_API FGlobalActorReplicationInfoMap
{
public:
	void SetClassInfo(UClass* type, const FClassReplicationInfo& info) { ClassInfos.Set(type, info); }
	/** Those of the nearest parent that has some, else the plain ones. */
	const FClassReplicationInfo& GetClassInfo(UClass* type);

	/** Made on first use. */
	FGlobalActorReplicationInfo& Get(FActorRepListType actor);
	FGlobalActorReplicationInfo* Find(FActorRepListType actor) const;
	/** The actor is gone. Those that depended on it, or that it depended on, forget it. */
	void Remove(FActorRepListType actor);

	/** From now on the child goes to a client whenever its parent does, even if no node knows it. */
	void AddDependentActor(FActorRepListType parent, FActorRepListType child);
	void RemoveDependentActor(FActorRepListType parent, FActorRepListType child);

private:
	TClassMap<FClassReplicationInfo> ClassInfos;
	TMap<FActorRepListType, TUniquePtr<FGlobalActorReplicationInfo>> Infos;
};

/** What is kept of an actor for one connection. */
struct FConnectionReplicationActorInfo
{
	/** Its own rhythm in frames; 0 = that of the class. */
	uint32 ReplicationPeriodFrame = 0;
	/** Not before that frame. */
	uint32 NextReplicationFrameNum = 0;
	uint32 LastGatheredFrameNum = 0;
	/** The client has the present state, and the actor sleeps. */
	bool bDormantOnConnection = false;
	/** It sleeps and has changed: the connection offers it by itself. */
	bool bIsOffered = false;
	/** It sleeps, and waits until the player is near and the line has room. */
	bool bIsAwaited = false;
};

/** Whose eyes a connection sees with. */
struct FNetViewer
{
	UNetConnection* Connection = nullptr;
	/** The controller. */
	AActor* InViewer = nullptr;
	AActor* ViewTarget = nullptr;
	FVector ViewLocation = FVector::ZeroVector;
	FVector ViewDir = FVector::ForwardVector;
};

/** Collects the lists that nodes offer to one connection. They have to stay until the next connection gathers. */
class FGatheredReplicationActorLists
{
public:
	void AddReplicationActorList(const FActorRepListRefView& list)
	{
		if (!list.IsEmpty())
		{
			Lists.Add(&list);
		}
	}
	const TArray<const FActorRepListRefView*>& GetLists() const { return Lists; }
	void Reset() { Lists.Reset(); }

private:
	TArray<const FActorRepListRefView*> Lists;
};

/** What a node is asked with. */
struct FConnectionGatherActorListParameters
{
	const TArray<FNetViewer>& Viewers;
	UNetReplicationGraphConnection& ConnectionManager;
	const uint32 ReplicationFrameNum;
	FGatheredReplicationActorLists& OutGatheredReplicationLists;
};
