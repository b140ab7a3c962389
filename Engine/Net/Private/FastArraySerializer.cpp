#include "Net/Serialization/FastArraySerializer.h"

void FFastArraySerializer::MarkItemDirty(FFastArraySerializerItem& item)
{
	MarkArrayDirty();
	++item.ReplicationKey;
	item.MostRecentArrayReplicationKey = ArrayReplicationKey;
}

TArray<int32> FFastArraySerializer::FindRemoved(const FItemState& old, int32 numNew) const
{
	TArray<int32> removed;
	if (old.IDs.Num() + numNew != State->IDs.Num())
	{
		const TSet<int32> present(State->IDs);
		for (const int32 id : old.IDs)
		{
			if (!present.Contains(id))
			{
				removed.Add(id);
			}
		}
	}
	return removed;
}
