#pragma once

// Basic types of replication graphs: lists of actors, settings by class, and the data that is stored for each actor

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"
#include "GameFramework/Actor.h"
#include "UObject/Class.h"

class UNetConnection;
class UNetReplicationGraphConnection;

using FActorRepListType = AActor*;

/** List of actors in a replication graph. Always passed by reference, never copied. */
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
	/** Adds the actor if the list does not contain it yet. Returns true if it was added. */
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
	/** Removes an actor, and moves the last actor to its index. Returns false if the actor was not in the list. */
	bool RemoveFast(FActorRepListType actor) { return RemoveAndGetPlace(actor) != INDEX_NONE; }
	/** Works like RemoveFast, but returns the index that the actor had, or INDEX_NONE. */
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
	/** Keeps the order of the other actors. */
	bool RemoveSlow(FActorRepListType actor)
	{
		Places.Empty();
		return Actors.RemoveSingle(actor) > 0;
	}
	/** Keeps the memory. */
	void Reset(int32 expectedNum = 0)
	{
		Places.Reset();
		Actors.Reset(expectedNum);
	}

private:
	static constexpr int32 NumWorthRemembering = 256;

	/** Adds the missing actors to the map `Places`, which contains the index of each actor. */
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
	/** Index of each actor in Actors. Used only for long lists. Filled step by step, to keep frames short. */
	TMap<FActorRepListType, int32> Places;
};

/** Describes an actor that is added to a graph or removed from it. */
struct ENGINE_API FNewReplicatedActorInfo
{
	explicit FNewReplicatedActorInfo(AActor* actor);

	FActorRepListType Actor;
	/** Package of the actor's level. NAME_None for the persistent level. */
	FName StreamingLevelName;
	UClass* Class;

	AActor* GetActor() const { return Actor; }
};

/** Stores values for classes. A class without a value uses that of its nearest parent. */
template <typename T>
class TClassMap
{
public:
	void Set(const UClass* type, const T& value)
	{
		Own.Add(type, value);
		Found.Empty();
	}
	/** Returns true if this class has a value of its own. With `includeParents`, the value of a parent counts too. */
	bool Contains(const UClass* type, bool includeParents) { return includeParents ? Get(type) != nullptr : Own.Contains(type); }
	/** Returns the value of the class or of its nearest parent, null if there is none. The result is cached. */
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

/** Replication settings for the actors of a class. */
struct ENGINE_API FClassReplicationInfo
{
	float DistancePriorityScale = 1.f;
	float StarvationPriorityScale = 1.f;
	/** Minimum number of net passes between updates of an actor. 1 means that every pass can update it. */
	uint32 ReplicationPeriodFrame = 1;
	uint32 FastPath_ReplicationPeriodFrame = 1;
	/** Number of net passes after which a client loses an actor that the graph no longer selects. 0 means never. */
	uint32 ActorChannelFrameTimeout = 4;

	float GetCullDistance() const { return CullDistance; }
	float GetCullDistanceSquared() const { return CullDistanceSquared; }
	/** 0 = no limit. */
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
	/** Returns the settings that differ from the defaults, as text. */
	FString BuildDebugStringDelta() const;

private:
	float CullDistance = 0.f;
	float CullDistanceSquared = 0.f;
};

/** Data that a replication graph stores once for each actor, not for each client. */
struct FGlobalActorReplicationInfo
{
	explicit FGlobalActorReplicationInfo(const FClassReplicationInfo& settings) : Settings(settings) {}

	FClassReplicationInfo Settings;
	bool bWantsToBeDormant = false;

	struct FEvents
	{
		/** The last two parameters are the new and the old dormancy. */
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

/** Stores the replication settings of classes, and the replication data of each actor. */
class ENGINE_API FGlobalActorReplicationInfoMap
{
public:
	void SetClassInfo(UClass* type, const FClassReplicationInfo& info) { ClassInfos.Set(type, info); }
	/** Returns the settings of the class or of its nearest parent, otherwise the defaults. */
	const FClassReplicationInfo& GetClassInfo(UClass* type);

	/** Created on first use. */
	FGlobalActorReplicationInfo& Get(FActorRepListType actor);
	FGlobalActorReplicationInfo* Find(FActorRepListType actor) const;
	/** Removes an actor, and its links to the actors that it depends on or that depend on it. */
	void Remove(FActorRepListType actor);

	/** Offers the child to a client whenever the parent is offered, even if no node contains the child. */
	void AddDependentActor(FActorRepListType parent, FActorRepListType child);
	void RemoveDependentActor(FActorRepListType parent, FActorRepListType child);

private:
	TClassMap<FClassReplicationInfo> ClassInfos;
	TMap<FActorRepListType, TUniquePtr<FGlobalActorReplicationInfo>> Infos;
};

/** Data that a graph stores for an actor on one connection. */
struct FConnectionReplicationActorInfo
{
	/** Number of net passes between updates on this connection. 0 means the value of the actor's class. */
	uint32 ReplicationPeriodFrame = 0;
	/** First frame in which the next update can be sent. */
	uint32 NextReplicationFrameNum = 0;
	uint32 LastGatheredFrameNum = 0;
	/** True if the actor is dormant and the client has its current state. */
	bool bDormantOnConnection = false;
	/** True while the connection's OfferedActors contains this dormant actor, because the client lacks its latest changes. */
	bool bIsOffered = false;
	/** True if the client does not have this dormant actor yet. It is sent when the player is near. */
	bool bIsAwaited = false;
};

/** Point of view of a connection's player. */
struct FNetViewer
{
	UNetConnection* Connection = nullptr;
	/** The player's controller. */
	AActor* InViewer = nullptr;
	AActor* ViewTarget = nullptr;
	FVector ViewLocation = FVector::ZeroVector;
	FVector ViewDir = FVector::ForwardVector;
};

/** Actor lists that the nodes offer to one connection. Not copied, so nodes must keep them until the next connection is handled. */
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

/** Arguments of UReplicationGraphNode::GatherActorListsForConnection. */
struct FConnectionGatherActorListParameters
{
	const TArray<FNetViewer>& Viewers;
	UNetReplicationGraphConnection& ConnectionManager;
	const uint32 ReplicationFrameNum;
	FGatheredReplicationActorLists& OutGatheredReplicationLists;
};
