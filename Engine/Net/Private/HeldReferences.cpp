#include "HeldReferences.h"

namespace
{
	constexpr int32 MissingTriedAtOnce = 16;

	/**
	 * Returns the address of a stored reference. Null if the reference no longer exists, because the array that contained it has become
	 * shorter.
	 */
	uint8* Find(UObject* object, const FRepLayout& layout, const FRepPlace& place, const FRepStep*& outStep)
	{
		const FRepMember& member = layout.Members[place.Member];
		const FRepSteps steps = layout.GetSteps(member);
		const FRepStep* const target = steps.GetData() + (place.Step - member.FirstStep);
		uint8* value = reinterpret_cast<uint8*>(object) + member.Offset;
		int32 depth = 0;
		for (const FRepStep* step = steps.GetData(); step != target;)
		{
			if (target > step + step->NumInner)
			{
				step += 1 + step->NumInner;
				continue;
			}
			const FScriptArrayHelper array(static_cast<const FArrayProperty*>(step->Property), value + step->Offset);
			const int32 element = place.Elements[depth++];
			if (!array.IsValidIndex(element))
			{
				return nullptr;
			}
			value = array.GetRawPtr(element);
			++step;
		}
		outStep = target;
		return value + target->Offset;
	}

	/** Returns the object that a reference points to, even if the object is being destroyed. */
	const UObject* GetTarget(const FRepStep& step, const uint8* value)
	{
		return step.Kind == ERepStep::WeakObject ? reinterpret_cast<const FWeakObjectPtr*>(value)->Get(true)
												 : *reinterpret_cast<UObject* const*>(value);
	}

	bool IsAllowed(const FRepStep& step, const UObject* object)
	{
		return step.Kind == ERepStep::Interface
				   ? object->ImplementsInterface(static_cast<const FInterfaceProperty*>(step.Property)->InterfaceClass)
				   : static_cast<const FObjectPropertyBase*>(step.Property)->IsAllowed(object);
	}

	void SetTarget(const FRepStep& step, uint8* value, UObject* object)
	{
		if (step.Kind == ERepStep::Interface)
		{
			static_cast<const FInterfaceProperty*>(step.Property)->SetObjectPropertyValue(value, object);
		}
		else
		{
			static_cast<const FObjectPropertyBase*>(step.Property)->SetObjectPropertyValue(value, object);
		}
	}
}

bool FHeldReferences::Replace(
	UObject* object, const TSharedRef<const FRepLayout>& layout, const FRepReader& reader, FNetGUIDCache& cache)
{
	const FNetObjectKey key{FWeakObjectPtr(object)};
	FHolder* holder = Holders.Find(key);
	TArray<FRepPlace> places;
	for (const FRepPlace& place : reader.GetPlaces())
	{
		if (cache.CanLeave(place.Target))
		{
			places.Add(place);
		}
	}
	if (!holder && places.IsEmpty())
	{
		return false;
	}
	if (!holder)
	{
		DropDead();
		holder = &Holders.Emplace(key, FHolder{layout, {}});
	}

	const int32 numNew = places.Num();
	bool wasEmptied = false;
	for (const FRepPlace& old : holder->Places)
	{
		if (old.Member == reader.GetMember() && reader.HasRead(old))
		{
			wasEmptied |= old.bWasEmptied;
		}
		else if (old.Member == reader.GetMember())
		{
			places.Add(old);
		}
	}
	holder->Places.RemoveAll([&](const FRepPlace& old) { return old.Member == reader.GetMember(); });
	holder->Places.Append(places);
	for (int32 index = 0; index < numNew; ++index)
	{
		AddHolder(places[index].Target, key.Object);
		if (!cache.Resolve(places[index].Target))
		{
			Expected.Add(places[index].Target);
		}
	}
	if (holder->Places.IsEmpty())
	{
		Holders.Remove(key);
	}
	return wasEmptied;
}

void FHeldReferences::AddHolder(FNetworkGUID target, const FWeakObjectPtr& holder)
{
	TArray<FWeakObjectPtr>& holders = HoldersOf.FindOrAdd(target);
	if (holders.Num() == holders.Max())
	{
		DropFormer(target, holders);
	}
	holders.Add(holder);
}

void FHeldReferences::DropFormer(FNetworkGUID target, TArray<FWeakObjectPtr>& holders) const
{
	TSet<FNetObjectKey> seen;
	holders.RemoveAllSwap(
		[&](const FWeakObjectPtr& object)
		{
			bool wasSeen = false;
			seen.Add({object}, &wasSeen);
			return wasSeen || !IsHolder(object, target);
		},
		false);
}

bool FHeldReferences::IsHolder(const FWeakObjectPtr& object, FNetworkGUID target) const
{
	const FHolder* const holder = Holders.Find({object});
	return holder && holder->Places.ContainsByPredicate([&](const FRepPlace& place) { return place.Target == target; });
}

void FHeldReferences::DropDead()
{
	if (Holders.Num() < NumBeforeDrop)
	{
		return;
	}
	for (auto holder = Holders.CreateIterator(); holder; ++holder)
	{
		if (!holder.Key().Object.IsValid())
		{
			holder.RemoveCurrent();
		}
	}
	for (auto target = HoldersOf.CreateIterator(); target; ++target)
	{
		DropFormer(target.Key(), target.Value());
		if (target.Value().IsEmpty())
		{
			target.RemoveCurrent();
		}
	}
	NumBeforeDrop = FMath::Max(1024, Holders.Num() * 2);
}

void FHeldReferences::Heal(FNetGUIDCache& cache)
{
	for (int32 tried = FMath::Min(MissingTriedAtOnce, Missing.GetMaxIndex()); tried > 0; --tried, ++NextMissing)
	{
		NextMissing = NextMissing < Missing.GetMaxIndex() ? NextMissing : 0;
		const FSetElementId id = FSetElementId::FromInteger(NextMissing);
		if (Missing.IsValidId(id) && cache.Resolve(Missing[id]))
		{
			Expected.Add(Missing[id]);
			Missing.Remove(id);
		}
	}
	if (Expected.IsEmpty())
	{
		return;
	}

	// Fills in all references before the first notify runs, because one notify may read several references.
	TSet<FNetObjectKey> holders;
	for (auto target = Expected.CreateIterator(); target; ++target)
	{
		const TArray<FWeakObjectPtr>* const waiting = HoldersOf.Find(*target);
		if (!waiting || !cache.Resolve(*target))
		{
			if (waiting && cache.IsMissing(*target))
			{
				Missing.Add(*target);
			}
			target.RemoveCurrent();
			continue;
		}
		for (const FWeakObjectPtr& holder : *waiting)
		{
			holders.Add({holder});
		}
	}
	FRepNotifies notifies;
	for (const FNetObjectKey& key : holders)
	{
		if (FHolder* const holder = Holders.Find(key))
		{
			FillIn(key, *holder, cache, notifies);
		}
	}
	Expected.Reset();
	notifies.Call(nullptr);
}

void FHeldReferences::FillIn(const FNetObjectKey& key, FHolder& holder, FNetGUIDCache& cache, FRepNotifies& notifies)
{
	UObject* const object = key.Object.Get();
	if (!object)
	{
		return;
	}
	int32 lastMember = INDEX_NONE;
	for (FRepPlace& place : holder.Places)
	{
		const FRepStep* step = nullptr;
		uint8* const value = Expected.Contains(place.Target) ? Find(object, *holder.Layout, place, step) : nullptr;
		UObject* const target = value ? cache.Resolve(place.Target) : nullptr;
		// Skips references that the client itself has set to a valid object in the meantime.
		if (!target || IsValid(GetTarget(*step, value)) || !IsAllowed(*step, target))
		{
			continue;
		}
		const FRepMember& member = holder.Layout->Members[place.Member];
		if (lastMember != place.Member)
		{
			notifies.Remember(object, member);
			lastMember = place.Member;
		}
		SetTarget(*step, value, target);
		place.bWasEmptied = false;
	}
}

void FHeldReferences::Empty(FNetworkGUID target, const UObject* object)
{
	const TArray<FWeakObjectPtr>* const holders = HoldersOf.Find(target);
	for (int32 index = 0; holders && index < holders->Num(); ++index)
	{
		FHolder* const holder = Holders.Find({(*holders)[index]});
		UObject* const owner = (*holders)[index].Get();
		for (int32 at = 0; holder && owner && at < holder->Places.Num(); ++at)
		{
			FRepPlace& place = holder->Places[at];
			const FRepStep* step = nullptr;
			uint8* const value = place.Target == target ? Find(owner, *holder->Layout, place, step) : nullptr;
			if (value && GetTarget(*step, value) == object)
			{
				SetTarget(*step, value, nullptr);
				place.bWasEmptied = true;
			}
		}
	}
}
