#pragma once

#include "Components/PrimitiveComponent.h"
#include "Containers/Map.h"

/** A component's body: one of its instances, or INDEX_NONE for all that a component without instances has. */
struct FOverlapKey
{
	UPrimitiveComponent* Component = nullptr;
	int32 Item = INDEX_NONE;

	bool operator==(const FOverlapKey& other) const { return Component == other.Component && Item == other.Item; }
	friend uint32 GetTypeHash(const FOverlapKey& key) { return HashCombine(PointerHash(key.Component), uint32(key.Item)); }
};

/**
 * What one component overlaps now.
 *
 * Finding, adding and removing take the same time however many there are. Pairs end before their components do.
 */
class FOverlapList
{
public:
	struct FPair
	{
		FOverlapKey Key;
		/** The actors that the pair counts for, or null. Components may change hands, and go after their actors. */
		const AActor* Owner = nullptr;
		const AActor* OtherOwner = nullptr;
		/** How many bodies of this component touch the other one: those of instances are listed by the other side. */
		int32 NumBodies = 1;
		/** The listeners of this side know that it began, and will hear that it ends. */
		bool bIsTold = false;
	};

	/** In the order of the pairs. */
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
	/** The last takes its place. */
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
	/** The body at a place has got another number. */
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

/** Which actors of a world overlap, by how many pairs of their bodies. */
class FActorOverlaps
{
public:
	bool Contains(const AActor* a, const AActor* b) const { return Pairs.Contains(FKey(a, b)); }
	void Add(const AActor* a, const AActor* b) { ++Pairs.FindOrAdd(FKey(a, b)).NumBodies; }
	/** Who of them is to hear that it has ended: none while other bodies still touch. */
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
	/** True when the listener is to hear of the beginning: it has not yet, and the two still overlap. */
	bool Tell(const AActor* listener, const AActor* other)
	{
		FPair* const pair = Pairs.Find(FKey(listener, other));
		return pair && !Exchange(pair->bIsTold[listener > other], true);
	}

private:
	/** Two actors, whichever of them asks. */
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
		/** The lower and the higher one. */
		bool bIsTold[2] = {};
	};
	TMap<FKey, FPair> Pairs;
};
