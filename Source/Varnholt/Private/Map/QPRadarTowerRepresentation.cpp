#include "Map/QPRadarTowerRepresentation.h"

#include "Items/QPItemDescriptor.h"

bool FScanObjectPairArray::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize<FScanObjectPair, FScanObjectPairArray>(Items, info, *this);
}

void UQPRadarTowerRepresentation::SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info)
{
	Super::SerializeLooks(archive, info);
	if (info.Reader)
	{
		if (info.Reader->ReadBit())
		{
			mFoundActors.NetDeltaSerialize(info);
		}
		return;
	}
	const int64 start = info.Writer->GetNumBits();
	info.Writer->WriteBit(1);
	if (!mFoundActors.NetDeltaSerialize(info))
	{
		info.Writer->Truncate(start);
		info.Writer->WriteBit(0);
	}
}

void UQPRadarTowerRepresentation::UpdateScannedActors(const TMap<TSubclassOf<UQPItemDescriptor>, int32>& counts)
{
	TMap<TSubclassOf<UQPItemDescriptor>, int32> missing = counts;
	if (mFoundActors.Items.RemoveAll([&counts](const FScanObjectPair& found) { return !counts.Contains(found.ItemDescriptor); }) >
		0)
	{
		mFoundActors.MarkArrayDirty();
	}
	for (FScanObjectPair& found : mFoundActors.Items)
	{
		const int32 count = counts[found.ItemDescriptor];
		missing.Remove(found.ItemDescriptor);
		if (Exchange(found.NumActorsFound, count) != count)
		{
			mFoundActors.MarkItemDirty(found);
		}
	}
	for (const auto& [kind, count] : missing)
	{
		FScanObjectPair& found = mFoundActors.Items.AddDefaulted_GetRef();
		found.ItemDescriptor = kind;
		found.NumActorsFound = count;
		mFoundActors.MarkArrayDirty();
	}
}

void UQPRadarTowerRepresentation::GetFound(EScannableActorType type, TArray<TSubclassOf<UQPItemDescriptor>>& out_kinds) const
{
	for (const FScanObjectPair& found : mFoundActors.Items)
	{
		if (UQPItemDescriptor::GetScannableActorType(found.ItemDescriptor) == type)
		{
			out_kinds.Add(found.ItemDescriptor);
		}
	}
}

void UQPRadarTowerRepresentation::GetFoundFauna(TArray<TSubclassOf<UQPItemDescriptor>>& out_fauna) const
{
	GetFound(EScannableActorType::RTWOT_Fauna, out_fauna);
}

void UQPRadarTowerRepresentation::GetFoundFlora(TArray<TSubclassOf<UQPItemDescriptor>>& out_flora) const
{
	GetFound(EScannableActorType::RTWOT_Flora, out_flora);
}

void UQPRadarTowerRepresentation::GetFoundWeakSignals(TArray<FScanObjectPair>& out_weakSignals) const
{
	out_weakSignals.Append(mFoundActors.Items.FilterByPredicate([](const FScanObjectPair& found)
		{ return UQPItemDescriptor::GetScannableActorType(found.ItemDescriptor) == EScannableActorType::RTWOT_WeakSignal; }));
}
