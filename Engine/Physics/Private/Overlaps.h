#pragma once

#include "Components/PrimitiveComponent.h"
#include "Containers/Map.h"

/** A component and one of its instances. INDEX_NONE stands for all bodies of a component without instances. */
struct FOverlapKey
{
	UPrimitiveComponent* Component = nullptr;
	int32 Item = INDEX_NONE;

	bool operator==(const FOverlapKey& other) const { return Component == other.Component && Item == other.Item; }
	friend uint32 GetTypeHash(const FOverlapKey& key) { return HashCombine(PointerHash(key.Component), uint32(key.Item)); }
};

/**
 * Current overlaps of a component.
 *
 * Find, add and remove take constant time. Pairs are removed before their components are destroyed.
 */
class FOverlapList
{
public:
	struct FPair
	{
		FOverlapKey Key;
		/** Actors for which the pair is counted, or null. Stored here, because a component may get another owner or outlive it. */
		const AActor* Owner = nullptr;
		const AActor* OtherOwner = nullptr;
		/**
		 * Number of this component's bodies that overlap the other component. Overlaps of single instances are stored in the other
		 * component.
		 */
		int32 NumBodies = 1;
		/** True if this component's listeners were told that the overlap has begun. They have to be told when it ends. */
		bool bIsTold = false;
	};

	/** In the same order as the pairs. */
	const TArray<FOverlapInfo>& GetInfos() const { return Infos; }
	const TArray<FPair>& GetPairs() const { return Pairs; }

	int32 Find(const FOverlapKey& key) const
	{
		const int32* const index = Indices.Find(key);
		return index ? *index : INDEX_NONE;
	}
	FPair& operator[](int32 index) { return Pairs[index]; }
	FPair& Add(const FOverlapKey& key, const FOverlapInfo& info)
	{
		Indices.Add(key, Pairs.Num());
		Infos.Add(info);
		return Pairs.Add_GetRef({key});
	}
	/** Removes a pair. The last pair takes its index. */
	void RemoveAt(int32 index)
	{
		Indices.Remove(Pairs[index].Key);
		Pairs.RemoveAtSwap(index, 1, false);
		Infos.RemoveAtSwap(index, 1, false);
		if (Pairs.IsValidIndex(index))
		{
			Indices[Pairs[index].Key] = index;
		}
	}
	/** Changes the item of a pair, because an instance got another index. */
	void SetItem(int32 index, int32 item)
	{
		Indices.Remove(Pairs[index].Key);
		Pairs[index].Key.Item = item;
		Infos[index].OverlapInfo.Item = item;
		Indices.Add(Pairs[index].Key, index);
	}

private:
	TArray<FOverlapInfo> Infos;
	TArray<FPair> Pairs;
	TMap<FOverlapKey, int32> Indices;
};

/** Pairs of overlapping actors in a world, with the number of their overlapping bodies. */
class FActorOverlaps
{
public:
	bool Contains(const AActor* a, const AActor* b) const { return Pairs.Contains(FKey(a, b)); }
	void Add(const AActor* a, const AActor* b) { ++Pairs.FindOrAdd(FKey(a, b)).NumBodies; }
	/** The actors to which the end of an overlap has to be reported. None while other bodies still overlap. */
	struct FListeners
	{
		bool First = false;
		bool Second = false;
	};
	FListeners Remove(const AActor* a, const AActor* b)
	{
		const FKey key(a, b);
		FPair& pair = Pairs[key];
		if (--pair.NumBodies > 0)
		{
			return {};
		}
		const FListeners told = {pair.bIsTold[a > b], pair.bIsTold[a < b]};
		Pairs.Remove(key);
		return told;
	}
	/** Returns true if the beginning has to be reported to the listener: the actors still overlap, and it was not reported before. */
	bool Tell(const AActor* listener, const AActor* other)
	{
		FPair* const pair = Pairs.Find(FKey(listener, other));
		return pair && !Exchange(pair->bIsTold[listener > other], true);
	}

private:
	/** Two actors in any order. */
	struct FKey
	{
		const AActor* Lower;
		const AActor* Higher;

		FKey(const AActor* a, const AActor* b) : Lower(a < b ? a : b), Higher(a < b ? b : a) {}
		bool operator==(const FKey& other) const { return Lower == other.Lower && Higher == other.Higher; }
		friend uint32 GetTypeHash(const FKey& key) { return HashCombine(PointerHash(key.Lower), PointerHash(key.Higher)); }
	};
	struct FPair
	{
		int32 NumBodies = 0;
		/** True if the listeners of the lower ([0]) and the higher ([1]) actor of the key were notified that the overlap has begun. */
		bool bIsTold[2] = {};
	};
	TMap<FKey, FPair> Pairs;
};
