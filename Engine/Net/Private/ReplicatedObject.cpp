#include "GameFramework/Actor.h"
#include "NetGUIDCache.h"
#include "ObjectReplicator.h"
#include "PushMarks.h"
#include "RepValue.h"
#include "ServedActor.h"

namespace
{
	TMap<FNetObjectKey, FReplicatedObject*>& GetReplicatedObjects()
	{
		static auto* const objects = new TMap<FNetObjectKey, FReplicatedObject*>;
		return *objects;
	}

	/** Returns true if the object was loaded with the map. The server may have changed its values since then. */
	bool CameWithMap(const UObject* object)
	{
		const UObject* part = object;
		while (part && !part->HasAnyFlags(RF_WasLoaded) && !part->IsA<AActor>())
		{
			part = part->GetOuter();
		}
		return part && part->HasAnyFlags(RF_WasLoaded);
	}

	/** Returns an object with the initial values of `object`, which are the same on server and clients. */
	UObject* GetStart(const UObject* object)
	{
		UObject* const archetype = object->GetArchetype();
		return archetype->GetClass() == object->GetClass() ? archetype : object->GetClass()->GetDefaultObject();
	}
}

FReplicatedObject::FRef FReplicatedObject::Get(UObject* object)
{
	FReplicatedObject*& known = GetReplicatedObjects().FindOrAdd({FWeakObjectPtr(object)});
	if (known)
	{
		return known->AsShared();
	}
	const FRef made(new FReplicatedObject(object));
	known = &*made;
	return made;
}

FReplicatedObject::FReplicatedObject(UObject* object)
	: Object(object), Slot(FObjectTable::GetIndex(object)), Defaults(FRepDefaults::Get(GetStart(object)))
{
	const FRepLayout& layout = Defaults->GetLayout();
	bPollsDeltas = layout.bPollsDeltas;
	ArrayChanges.SetNum(layout.NumArrays);
	Size = layout.Members.Num() * sizeof(FMember);
	Reserve(Size);
	LastChange = CameWithMap(object) || GetStart(object) != object->GetArchetype();
	for (int32 index = 0; index < layout.Members.Num(); ++index)
	{
		GetMember(index) = {LastChange, 0};
	}
	FPushMarks::Begin(object);
}

FReplicatedObject::~FReplicatedObject()
{
	FPushMarks::End(Object);
	GetReplicatedObjects().Remove({Object});
	const TArray<FRepMember>& members = Defaults->GetLayout().Members;
	for (int32 index = 0; index < members.Num(); ++index)
	{
		if (const uint32 place = GetMember(index).Place)
		{
			members[index].Property->DestroyValue(Memory + place);
		}
	}
	FMemory::Free(Memory);
}

void FReplicatedObject::AddReferencedObjects(FReferenceCollector& collector)
{
	const FRepLayout& layout = Defaults->GetLayout();
	for (const uint16 index : layout.Referencers)
	{
		if (const uint32 place = GetMember(index).Place)
		{
			UE::Net::ReportReferences(layout.GetSteps(layout.Members[index]), Memory + place, collector);
		}
	}
}

bool FReplicatedObject::IsMarked() const
{
	return FPushMarks::IsAnySet(Slot);
}

bool FReplicatedObject::NeedsLooking() const
{
	return bPollsDeltas || !Defaults->GetLayout().Polled.IsEmpty();
}

void FReplicatedObject::SetOwner(FServedActor* owner)
{
	FPushMarks::SetOwner(Slot, owner);
}

void FReplicatedObject::ResetOwner(const FServedActor* owner)
{
	if (FPushMarks::GetOwner(Slot) == owner)
	{
		FPushMarks::SetOwner(Slot, nullptr);
	}
}

bool FReplicatedObject::Compare(bool all, bool withoutMarks)
{
	const FRepLayout& layout = Defaults->GetLayout();
	uint64 marks = FPushMarks::Take(Slot);
	const bool polls = all || (withoutMarks && !layout.Polled.IsEmpty());
	if (!polls && !marks)
	{
		return false;
	}
	const UObject* const alive = GetObject();
	if (!alive)
	{
		return false;
	}
	const uint8* const object = reinterpret_cast<const uint8*>(alive);
	const uint32 now = LastChange + 1;
	LastChange += (marks & layout.DeltaMarks) != 0;
	for (int32 next = 0; polls && next < layout.Polled.Num(); ++next)
	{
		CompareMember(layout.Polled[next], object, now);
	}
	for (int32 next = 0; (marks || all) && next < layout.PushBased.Num(); ++next)
	{
		const uint16 index = layout.PushBased[next];
		if (all || (marks >> FMath::Min<int32>(index, FPushMarks::LastBit) & 1))
		{
			CompareMember(index, object, now);
		}
	}
	return LastChange == now;
}

void FReplicatedObject::CompareMember(uint16 index, const uint8* object, uint32 now)
{
	const FRepLayout& layout = Defaults->GetLayout();
	const FRepMember& member = layout.Members[index];
	const FRepSteps steps = layout.GetSteps(member);
	const uint32 place = GetMember(index).Place;
	const uint8* const value = object + member.Offset;
	if (LIKELY(UE::Net::IsKnown(steps, value, place ? Memory + place : Defaults->GetValue(member))))
	{
		return;
	}

	uint8* const known = place ? Memory + place : MakeOwn(index, member);
	FMember& state = GetMember(index);
	if (member.ArrayIndex == INDEX_NONE)
	{
		UE::Net::Keep(steps, value, known);
	}
	else
	{
		TArray<uint32>& changes = ArrayChanges[member.ArrayIndex];
		if (!place)
		{
			changes.Init(state.ChangedAt, FScriptArrayHelper(static_cast<const FArrayProperty*>(member.Property), known).Num());
		}
		UE::Net::KeepElements(steps, value, known, changes, now);
	}
	state.ChangedAt = now;
	LastChange = now;
}

void FReplicatedObject::FindUnmarked(bool isDormant, TFunctionRef<void(const FProperty&)> report) const
{
	const FRepLayout& layout = Defaults->GetLayout();
	const uint8* const object = reinterpret_cast<const uint8*>(GetObject());
	const uint64 marks = FPushMarks::Get(Slot);
	const auto compare = [&](const TArray<uint16>& members)
	{
		for (const uint16 index : members)
		{
			const FRepMember& member = layout.Members[index];
			const uint32 place = GetMember(index).Place;
			const uint8* const known = place ? Memory + place : Defaults->GetValue(member);
			const bool isMarked = marks >> FMath::Min<int32>(index, FPushMarks::LastBit) & 1;
			if (!isMarked && !UE::Net::IsKnown(layout.GetSteps(member), object + member.Offset, known))
			{
				report(*member.Property);
			}
		}
	};
	if (object)
	{
		compare(layout.PushBased);
	}
	if (object && isDormant)
	{
		compare(layout.Polled);
	}
}

uint8* FReplicatedObject::MakeOwn(int32 index, const FRepMember& member)
{
	const uint32 place = UE::Net::Align(Size, member.Property);
	Size = place + member.Property->ElementSize;
	Reserve(Size);
	GetMember(index).Place = place;
	uint8* const known = Memory + place;
	FMemory::Memzero(known, member.Property->ElementSize);
	member.Property->InitializeValue(known);
	member.Property->CopySingleValue(known, Defaults->GetValue(member));
	FServedActor* const owner = FPushMarks::GetOwner(Slot);
	if (member.bKeepsReferences && !Exchange(bKeepsReferences, true) && owner)
	{
		owner->Referencers.Add(this);
	}
	return known;
}

void FReplicatedObject::Reserve(uint32 size)
{
	if (size > Capacity)
	{
		Capacity = FMath::Max(size, Capacity + Capacity / 2);
		Memory = static_cast<uint8*>(FMemory::Realloc(Memory, Capacity, UE::Net::KnownAlignment));
	}
}
