#pragma once

#include "Components/PrimitiveComponent.h"
#include "Containers/Map.h"

/** A component and one of its instances. For components without instances, the item is INDEX_NONE and means all bodies of the component. */
struct FOverlapKey
{
	UPrimitiveComponent* Component = nullptr;
	int32 Item = INDEX_NONE;

	bool operator==(const FOverlapKey& other) const { return Component == other.Component && Item == other.Item; }
	friend uint32 GetTypeHash(const FOverlapKey& key) { return HashCombine(PointerHash(key.Component), uint32(key.Item)); }
};

/**
 * Current overlaps of a component. Finding, adding and removing an overlap take constant time.
 *
 * The pointers are always valid, because components end their overlaps before they are destroyed.
 */
class FOverlapList
{
public:
	struct FPair
	{
		FOverlapKey Key;
		/** Owners of the two components when the overlap began. Stored, because a component's owner can change. May be null. */
		const AActor* Owner = nullptr;
		const AActor* OtherOwner = nullptr;
		/** Number of this component's instances that overlap the other component. Always 1 for a component without instances. */
		int32 NumBodies = 1;
		/** True if this component's listeners were notified of the start. They then also have to be notified of the end. */
		bool bIsTold = false;
	};

	/** Returns the overlaps in the same order as GetPairs. */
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
	/** Stores the new instance index `item` in the overlap at `index`. */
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
	/** Tells which of the two actors have to be notified that their overlap has ended. */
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
	/** Returns true if `listener` has to be notified that an overlap has begun, and marks it as notified. */
	bool Tell(const AActor* listener, const AActor* other)
	{
		FPair* const pair = Pairs.Find(FKey(listener, other));
		return pair && !Exchange(pair->bIsTold[listener > other], true);
	}

private:
	/** Key for a pair of actors. The order of the constructor's parameters does not matter. */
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
		/**
		 * True if listeners were notified that the overlap has begun. [0] is for listeners of FKey::Lower, [1] for listeners of
		 * FKey::Higher.
		 */
		bool bIsTold[2] = {};
	};
	TMap<FKey, FPair> Pairs;
};
