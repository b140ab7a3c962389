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
	void Add(const FOverlapKey& key, const FOverlapInfo& info)
	{
		Indices.Add(key, Pairs.Num());
		Infos.Add(info);
		Pairs.Add({key});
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
