#include "ObjectReplicator.h"

#include "RepValue.h"
#include "UObject/StructOps.h"

// Format of the values of one object, after its GUID:
//
//   packed    bits of values * 2, plus 1 if deltas follow
//   values    member index + 1, value, member index + 1, value, ..., 0
//   packed    bits of deltas
//   deltas    the same for structs with their own delta serializer
//
// A member index takes as many bits as the class has members for. An empty list has no 0 at its end.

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
	UObject* const object = HasNews(relation) ? GetObject() : nullptr;
	if (!object)
	{
		return false;
	}
	const bool isFirst = LastId == 0;
	if (isFirst)
	{
		// The first update contains the whole object. So all members are compared, even if they were not marked as changed.
		Object->Compare(true);
	}
	if (!Transfers)
	{
		Transfers = MakeUnique<FTransfers>();
		Transfers->Deltas.SetNum(Object->Defaults->GetLayout().Deltas.Num());
	}

	update.Values.Reset();
	update.Deltas.Reset();
	update.bMustArrive = isFirst;
	FUnderWay written{LastId + 1, Sent, Relation};
	if (isFirst || Sent != Object->LastChange || relation != Relation)
	{
		WriteValues(update, object, relation);
	}
	WriteDeltas(update, object, connection, relation, written);
	bAsksAgain = update.Deltas.GetNumBits() > 0;
	Sent = Object->LastChange;
	Relation = relation;
	if (!isFirst && update.Values.GetNumBits() == 0 && update.Deltas.GetNumBits() == 0)
	{
		Settle();
		return false;
	}
	update.Id = ++LastId;
	Transfers->UnderWay.Add(MoveTemp(written));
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
		// Members for simulated proxies describe one movement, so their unconfirmed changes are repeated. Otherwise, a client that missed
		// an update could receive the new location of a crouching character before its new height.
		const bool isRepeated = member.Condition == COND_SimulatedOnly && !member.bWritesOnce;
		const uint32 known = isNew ? 0 : isRepeated ? arrived : Sent;
		const bool isWanted = member.Condition == COND_InitialOnly ? isFirst : Object->GetMember(int32(index)).ChangedAt > known;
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
			// Writes all unconfirmed changes again. Otherwise, a lost update could leave the client's array only partly updated.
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
		TSharedPtr<INetDeltaBaseState>& latest = Transfers->Deltas[index].Latest;
		const int64 start = update.Deltas.GetNumBits();
		uint32 number = layout.Deltas[index] + 1u;
		update.Deltas.SerializeInt(number, numMembers + 1);

		TSharedPtr<INetDeltaBaseState> state;
		FNetDeltaSerializeInfo info = UE::Net::MakeDeltaInfo(update.Deltas.PackageMap, connection, object, member);
		info.Writer = &update.Deltas;
		info.OldState = latest.Get();
		info.NewState = &state;
		if (!UE::Net::SerializeDelta(info))
		{
			update.Deltas.Truncate(start);
			continue;
		}
		// If the serializer returns the previous state object, it has overwritten that state. A lost update could not be written again.
		update.bMustArrive |= state && state == latest;
		latest = state;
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
	return Transfers->UnderWay.IsEmpty() ? Sent : FMath::Min(Sent, Transfers->UnderWay[0].Since);
}

void FObjectReplicator::OnArrived(uint32 updateId)
{
	if (Transfers)
	{
		const auto isMeant = [=](const FUnderWay& update) { return update.Id == updateId; };
		if (FUnderWay* const update = Transfers->UnderWay.FindByPredicate(isMeant))
		{
			update->bHasArrived = true;
			Settle();
		}
	}
}

void FObjectReplicator::OnLost(uint32 updateId)
{
	TArray<FUnderWay>* const underWay = Transfers ? &Transfers->UnderWay : nullptr;
	const int32 place =
		underWay ? underWay->IndexOfByPredicate([=](const FUnderWay& update) { return update.Id == updateId; }) : INDEX_NONE;
	if (place == INDEX_NONE)
	{
		return;
	}
	const FUnderWay& lost = (*underWay)[place];
	Sent = FMath::Min(Sent, lost.Since);
	Relation = lost.RelationBefore;
	if (!lost.DeltaStates.IsEmpty())
	{
		bAsksAgain = true;
		for (FDelta& delta : Transfers->Deltas)
		{
			delta.Latest = delta.Arrived;
		}
		for (int32 later = place + 1; later < underWay->Num(); ++later)
		{
			(*underWay)[later].bHasGap = true;
		}
	}
	underWay->RemoveAt(place);
	Settle();
}

void FObjectReplicator::Settle()
{
	// Stops at the first update that has not arrived yet, because the delta states of later updates build on it.
	TArray<FUnderWay>& underWay = Transfers->UnderWay;
	int32 numDone = 0;
	for (; numDone < underWay.Num() && underWay[numDone].bHasArrived; ++numDone)
	{
		FUnderWay& done = underWay[numDone];
		for (int32 index = 0; !done.bHasGap && index < done.DeltaStates.Num(); ++index)
		{
			if (done.DeltaStates[index])
			{
				Transfers->Deltas[index].Arrived = MoveTemp(done.DeltaStates[index]);
			}
		}
	}
	underWay.RemoveAt(0, numDone, false);
	if (underWay.IsEmpty() && Transfers->Deltas.IsEmpty())
	{
		Transfers.Reset();
	}
}
