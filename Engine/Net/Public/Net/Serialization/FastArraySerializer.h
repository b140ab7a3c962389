#pragma once

#include "Containers/ArrayView.h"
#include "UObject/CoreNet.h"
#include "UObject/ObjectMacros.h"
#include "FastArraySerializer.generated.h"

/**
 * Base of items that are replicated one by one. A copy of an item counts as a new item. An item that is moved in memory stays the same
 * item.
 */
USTRUCT()
struct FFastArraySerializerItem
{
	GENERATED_BODY()

	FFastArraySerializerItem() = default;
	FFastArraySerializerItem(const FFastArraySerializerItem&) {}
	FFastArraySerializerItem(FFastArraySerializerItem&&) = default;
	FFastArraySerializerItem& operator=(FFastArraySerializerItem&&) = default;
	FFastArraySerializerItem& operator=(const FFastArraySerializerItem&)
	{
		ReplicationID = ReplicationKey = MostRecentArrayReplicationKey = INDEX_NONE;
		return *this;
	}

	/** Id of the item, the same on server and clients. Assigned when the server replicates the item for the first time. */
	UPROPERTY(NotReplicated, Transient)
	int32 ReplicationID = INDEX_NONE;
	/** Incremented with each change of the item. */
	UPROPERTY(NotReplicated, Transient)
	int32 ReplicationKey = INDEX_NONE;
	/** Value of the array's ArrayReplicationKey when the item last changed. */
	UPROPERTY(NotReplicated, Transient)
	int32 MostRecentArrayReplicationKey = INDEX_NONE;
};

/**
 * Base of a struct that holds one array of items. Only new, changed and removed items are sent.
 *
 *	USTRUCT()
 *	struct FThings : public FFastArraySerializer
 *	{
 *		GENERATED_BODY()
 *		UPROPERTY()
 *		TArray<FThing> Items;
 *		bool NetDeltaSerialize(FNetDeltaSerializeInfo& info) { return FastArrayDeltaSerialize<FThing, FThings>(Items, info, *this); }
 *	};
 *
 * The struct also needs the trait WithNetDeltaSerializer. The order of the items may differ between server and clients.
 */
USTRUCT()
struct ENGINE_API FFastArraySerializer
{
	GENERATED_BODY()

	/** Has to be called after an item was changed. */
	void MarkItemDirty(FFastArraySerializerItem& item);
	/** Has to be called after items were added or removed. New items need no MarkItemDirty. */
	void MarkArrayDirty() { ++ArrayReplicationKey; }

	/**
	 * Called on clients once per update, after all items were set. Derived structs declare functions with the same names to get these
	 * calls.
	 */
	void PostReplicatedAdd(const TArrayView<int32>& addedIndices, int32 finalSize) {}
	void PostReplicatedChange(const TArrayView<int32>& changedIndices, int32 finalSize) {}

	template <typename Type, typename SerializerType>
	static bool FastArrayDeltaSerialize(TArray<Type>& items, FNetDeltaSerializeInfo& info, SerializerType& array);

	int32 ArrayReplicationKey = 0;

private:
	/** Describes which items an array contained at a certain time. All connections that have received these items share the object. */
	class FItemState final : public INetDeltaBaseState
	{
	public:
		bool IsStateEqual(INetDeltaBaseState* other) override { return static_cast<FItemState*>(other)->ArrayKey == ArrayKey; }

		int32 ArrayKey;
		/** Highest item id when this state was created. Items with a higher id were added later. */
		int32 LastID;
		TArray<int32> IDs;
	};

	template <typename Type>
	bool WriteItems(TArray<Type>& items, FNetDeltaSerializeInfo& info);
	template <typename Type, typename SerializerType>
	static void ReadItems(TArray<Type>& items, FNetDeltaSerializeInfo& info, SerializerType& array);
	/** Returns the ids of items that were removed since `old` was created. `numNew` is the number of items added since then. */
	TArray<int32> FindRemoved(const FItemState& old, int32 numNew) const;

	/** Highest id that was assigned or received. */
	int32 LastID = 0;
	TSharedPtr<FItemState> State;
};

template <typename Type, typename SerializerType>
bool FFastArraySerializer::FastArrayDeltaSerialize(TArray<Type>& items, FNetDeltaSerializeInfo& info, SerializerType& array)
{
	if (info.Writer)
	{
		return array.WriteItems(items, info);
	}
	if (info.Reader)
	{
		ReadItems(items, info, array);
		return true;
	}
	return false;
}

template <typename Type>
bool FFastArraySerializer::WriteItems(TArray<Type>& items, FNetDeltaSerializeInfo& info)
{
	const FItemState* const old = static_cast<const FItemState*>(info.OldState);
	if (old ? old->ArrayKey == ArrayReplicationKey : items.IsEmpty())
	{
		return false;
	}
	if (!State || State->ArrayKey != ArrayReplicationKey)
	{
		State = MakeShared<FItemState>();
		State->ArrayKey = ArrayReplicationKey;
		State->IDs.Reserve(items.Num());
		for (Type& item : items)
		{
			if (item.ReplicationID == INDEX_NONE)
			{
				item.ReplicationID = ++LastID;
				item.MostRecentArrayReplicationKey = ArrayReplicationKey;
			}
			State->IDs.Add(item.ReplicationID);
		}
		State->LastID = LastID;
	}
	*info.NewState = State;

	TArray<Type*> changed;
	int32 numNew = 0;
	for (Type& item : items)
	{
		numNew += old && item.ReplicationID > old->LastID;
		if (!old || item.MostRecentArrayReplicationKey > old->ArrayKey)
		{
			changed.Add(&item);
		}
	}
	TArray<int32> removed = old ? FindRemoved(*old, numNew) : TArray<int32>();
	if (old && removed.IsEmpty() && changed.IsEmpty())
	{
		return false;
	}

	*info.Writer << removed;
	uint32 count = uint32(changed.Num());
	info.Writer->SerializeIntPacked(count);
	for (Type* item : changed)
	{
		uint32 id = uint32(item->ReplicationID);
		info.Writer->SerializeIntPacked(id);
		Type::StaticStruct()->NetSerializeItem(*info.Writer, info.Map, item);
	}
	return true;
}

template <typename Type, typename SerializerType>
void FFastArraySerializer::ReadItems(TArray<Type>& items, FNetDeltaSerializeInfo& info, SerializerType& array)
{
	TArray<int32> removed;
	*info.Reader << removed;
	if (!removed.IsEmpty())
	{
		const TSet<int32> ids(removed);
		items.RemoveAllSwap([&](const Type& item) { return ids.Contains(item.ReplicationID); });
	}

	// Index of each item by id. Filled only if existing items have changed.
	TMap<int32, int32> places;
	TArray<int32> added, changed;
	uint32 count = 0;
	info.Reader->SerializeIntPacked(count);
	const int32 numBefore = items.Num();
	for (; count > 0 && !info.Reader->IsError(); --count)
	{
		uint32 number = 0;
		info.Reader->SerializeIntPacked(number);
		const int32 id = int32(number);
		const bool needsSearch = id <= array.LastID && places.IsEmpty();
		for (int32 index = 0; needsSearch && index < numBefore; ++index)
		{
			places.Add(items[index].ReplicationID, index);
		}
		const int32* const known = places.Find(id);
		const int32 place = known ? *known : items.AddDefaulted();
		(known ? changed : added).Add(place);
		items[place].ReplicationID = id;
		Type::StaticStruct()->NetSerializeItem(*info.Reader, info.Map, &items[place]);
		array.LastID = FMath::Max(array.LastID, id);
	}
	if (info.Reader->IsError())
	{
		return;
	}
	if (!added.IsEmpty())
	{
		array.PostReplicatedAdd(added, items.Num());
	}
	if (!changed.IsEmpty())
	{
		array.PostReplicatedChange(changed, items.Num());
	}
}
