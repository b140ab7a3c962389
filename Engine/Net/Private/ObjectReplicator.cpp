#include "ObjectReplicator.h"

#include "RepValue.h"
#include "UObject/StructOps.h"

// What one object says, after what the channel says about it:
//
//   packed    bits of values * 2, plus 1 if deltas follow
//   values    member (number + 1), value, member, value, ..., 0
//   packed    bits of deltas
//   deltas    the same for what structs write themselves
//
// A number takes as many bits as the class has members for. Either list is empty without its end mark.

void FObjectUpdate::AppendTo(FNetBitWriter& message)
{
	uint64 deltaBits = uint64(Deltas.GetNumBits());
	uint64 header = uint64(Values.GetNumBits()) << 1 | (deltaBits ? 1 : 0);
	message.SerializeIntPacked64(header);
	Values.AppendTo(message);
	if (deltaBits)
	{
		message.SerializeIntPacked64(deltaBits);
		Deltas.AppendTo(message);
	}
}

FObjectReplicator::FObjectReplicator(const FReplicatedObject::FRef& object) : Object(object) {}

FObjectReplicator::~FObjectReplicator() = default;

bool FObjectReplicator::Write(FObjectUpdate& update, UNetConnection* connection, ENetRelation relation)
{
	UObject* const object = GetObject();
	if (!object)
	{
		return false;
	}
	const bool isFirst = LastId == 0;
	const FRepLayout& layout = Object->Defaults->GetLayout();
	if (isFirst)
	{
		// Whoever comes late gets the present state, marked or not.
		Object->Compare(true);
		Deltas.SetNum(layout.Deltas.Num());
	}
	else if (Sent == Object->LastChange && relation == Relation && layout.Deltas.IsEmpty())
	{
		return false;
	}

	update.Values.Reset();
	update.Deltas.Reset();
	update.bMustArrive = isFirst;
	FUnderWay written{LastId + 1, Sent, Relation};
	WriteValues(update, object, relation);
	WriteDeltas(update, object, connection, relation, written);
	Sent = Object->LastChange;
	Relation = relation;
	if (!isFirst && update.Values.GetNumBits() == 0 && update.Deltas.GetNumBits() == 0)
	{
		return false;
	}
	update.Id = ++LastId;
	UnderWay.Add(MoveTemp(written));
	return true;
}

void FObjectReplicator::WriteValues(FObjectUpdate& update, UObject* object, ENetRelation relation)
{
	const FRepLayout& layout = Object->Defaults->GetLayout();
	const uint32 numMembers = uint32(layout.Members.Num());
	const bool isFirst = LastId == 0;
	const uint32 arrived = GetArrived();
	for (uint32 index = 0; index < numMembers; ++index)
	{
		const FRepMember& member = layout.Members[index];
		if (!member.IsReplicated() || member.bIsDelta || !member.IsFor(relation))
		{
			continue;
		}
		const bool isNew = isFirst || !member.IsFor(Relation);
		const bool isWanted =
			member.Condition == COND_InitialOnly ? isFirst : Object->Members[index].ChangedAt > (isNew ? 0 : Sent);
		if (!isWanted)
		{
			continue;
		}
		uint32 number = index + 1;
		update.Values.SerializeInt(number, numMembers + 1);
		uint8* const value = reinterpret_cast<uint8*>(object) + member.Offset;
		if (member.ArrayIndex == INDEX_NONE)
		{
			UE::Net::Write(layout.GetSteps(member), update.Values, value);
		}
		else
		{
			// All that may not have arrived yet goes in one piece, so that no update shows half an array.
			const TArray<uint32>& changes = Object->ArrayChanges[member.ArrayIndex];
			UE::Net::WriteElements(layout.GetSteps(member), update.Values, value, changes, isNew ? 0 : arrived);
		}
		update.bMustArrive |= member.bWritesOnce;
	}
	if (update.Values.GetNumBits() > 0)
	{
		uint32 end = 0;
		update.Values.SerializeInt(end, numMembers + 1);
	}
}

void FObjectReplicator::WriteDeltas(
	FObjectUpdate& update, UObject* object, UNetConnection* connection, ENetRelation relation, FUnderWay& written)
{
	const FRepLayout& layout = Object->Defaults->GetLayout();
	const uint32 numMembers = uint32(layout.Members.Num());
	for (int32 index = 0; index < layout.Deltas.Num(); ++index)
	{
		const FRepMember& member = layout.Members[layout.Deltas[index]];
		if (!member.IsFor(relation))
		{
			continue;
		}
		const int64 start = update.Deltas.GetNumBits();
		uint32 number = layout.Deltas[index] + 1u;
		update.Deltas.SerializeInt(number, numMembers + 1);

		TSharedPtr<INetDeltaBaseState> state;
		FNetDeltaSerializeInfo info = UE::Net::MakeDeltaInfo(update.Deltas.PackageMap, connection, object, member);
		info.Writer = &update.Deltas;
		info.OldState = Deltas[index].Latest.Get();
		info.NewState = &state;
		if (!UE::Net::SerializeDelta(info))
		{
			update.Deltas.Truncate(start);
			continue;
		}
		// A state that was changed in place cannot be taken back.
		update.bMustArrive |= state && state == Deltas[index].Latest;
		Deltas[index].Latest = state;
		written.DeltaStates.SetNum(layout.Deltas.Num());
		written.DeltaStates[index] = MoveTemp(state);
	}
	if (update.Deltas.GetNumBits() > 0)
	{
		uint32 end = 0;
		update.Deltas.SerializeInt(end, numMembers + 1);
	}
}

uint32 FObjectReplicator::GetArrived() const
{
	return UnderWay.IsEmpty() ? Sent : FMath::Min(Sent, UnderWay[0].Since);
}

void FObjectReplicator::OnArrived(uint32 updateId)
{
	if (FUnderWay* const update = UnderWay.FindByPredicate([=](const FUnderWay& other) { return other.Id == updateId; }))
	{
		update->bHasArrived = true;
	}
	// A state counts only once everything before it has arrived too.
	int32 numDone = 0;
	for (; numDone < UnderWay.Num() && UnderWay[numDone].bHasArrived; ++numDone)
	{
		FUnderWay& done = UnderWay[numDone];
		for (int32 index = 0; !done.bHasGap && index < done.DeltaStates.Num(); ++index)
		{
			if (done.DeltaStates[index])
			{
				Deltas[index].Arrived = MoveTemp(done.DeltaStates[index]);
			}
		}
	}
	UnderWay.RemoveAt(0, numDone, false);
}

void FObjectReplicator::OnLost(uint32 updateId)
{
	const int32 place = UnderWay.IndexOfByPredicate([=](const FUnderWay& other) { return other.Id == updateId; });
	if (place == INDEX_NONE)
	{
		return;
	}
	const FUnderWay& lost = UnderWay[place];
	Sent = FMath::Min(Sent, lost.Since);
	Relation = lost.RelationBefore;
	if (!lost.DeltaStates.IsEmpty())
	{
		for (FDelta& delta : Deltas)
		{
			delta.Latest = delta.Arrived;
		}
		for (int32 later = place + 1; later < UnderWay.Num(); ++later)
		{
			UnderWay[later].bHasGap = true;
		}
	}
	UnderWay.RemoveAt(place);
	OnArrived(0);
}
