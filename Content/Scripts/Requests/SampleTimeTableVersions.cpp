#include "SampleTimeTableVersions.h"

#include "Engine/World.h"
#include "Items/QPItemDescriptor.h"
#include "Railways/QPTrainStationIdentifier.h"

using FStops = TArray<FTimeTableStop>;
using FKnownStops = TArray<FSampleStop>;

static bool AreSame(const FTimeTableStop& one, const FTimeTableStop& other)
{
	const FTrainDockingRuleSet& rules = one.DockingRuleSet;
	const FTrainDockingRuleSet& others = other.DockingRuleSet;
	return one.Station == other.Station && rules.DockingDefinition == others.DockingDefinition &&
		   rules.DockForDuration == others.DockForDuration && rules.IsDurationAndRule == others.IsDurationAndRule &&
		   rules.IgnoreFullLoadUnloadIfTransferBlockedByFilters == others.IgnoreFullLoadUnloadIfTransferBlockedByFilters &&
		   rules.LoadFilterDescriptors == others.LoadFilterDescriptors &&
		   rules.UnloadFilterDescriptors == others.UnloadFilterDescriptors;
}

static bool AreSame(const FStops& some, const FKnownStops& others)
{
	bool areSame = some.Num() == others.Num();
	for (int32 index = 0; areSame && index < some.Num(); ++index)
	{
		areSame = AreSame(some[index], others[index].Stop);
	}
	return areSame;
}

static int32 FindIndex(const FKnownStops& stops, int32 id)
{
	return stops.IndexOfByPredicate([id](const FSampleStop& stop) { return stop.Id == id; });
}

static bool Has(const FKnownStops& stops, int32 id)
{
	return FindIndex(stops, id) != INDEX_NONE;
}

/** Returns the IDs of stops that are in another order than before, in their new order. */
static TArray<int32> FindMoved(const FKnownStops& before, const FKnownStops& after)
{
	const auto getCommon = [](const FKnownStops& stops, const FKnownStops& others)
	{
		TArray<int32> ids;
		for (const FSampleStop& stop : stops)
		{
			if (Has(others, stop.Id))
			{
				ids.Add(stop.Id);
			}
		}
		return ids;
	};
	const TArray<int32> old = getCommon(before, after);
	const TArray<int32> now = getCommon(after, before);
	int32 begin = 0;
	int32 end = now.Num();
	while (begin < end && now[begin] == old[begin])
	{
		++begin;
	}
	while (begin < end && now[end - 1] == old[end - 1])
	{
		--end;
	}
	return TArray<int32>(now.GetData() + begin, end - begin);
}

/** Applies the difference between two rule sets to `changed`. */
static void ApplyRules(const FTrainDockingRuleSet& before, const FTrainDockingRuleSet& after, FTrainDockingRuleSet& changed)
{
	using FRules = FTrainDockingRuleSet;
	const auto apply = [&](auto FRules::*rule) { changed.*rule = after.*rule == before.*rule ? changed.*rule : after.*rule; };
	apply(&FRules::DockingDefinition);
	apply(&FRules::DockForDuration);
	apply(&FRules::IsDurationAndRule);
	apply(&FRules::IgnoreFullLoadUnloadIfTransferBlockedByFilters);
	for (const auto goods : {&FRules::LoadFilterDescriptors, &FRules::UnloadFilterDescriptors})
	{
		(changed.*goods)
			.RemoveAll([&](const TSubclassOf<UQPItemDescriptor>& item)
				{ return (before.*goods).Contains(item) && !(after.*goods).Contains(item); });
		for (const TSubclassOf<UQPItemDescriptor>& item : after.*goods)
		{
			if (!(before.*goods).Contains(item))
			{
				(changed.*goods).AddUnique(item);
			}
		}
	}
}

/** Returns the index in `after` of the stop that the train is heading to. If that stop was removed, returns the one that followed. */
static int32 FindNext(const FKnownStops& before, int32 next, const FKnownStops& after)
{
	for (int32 step = 0; step < before.Num(); ++step)
	{
		const int32 index = FindIndex(after, before[(next + step) % before.Num()].Id);
		if (index != INDEX_NONE)
		{
			return index;
		}
	}
	return 0;
}

USampleTimeTableVersions& USampleTimeTableVersions::Get(AQPRailroadTimeTable& timeTable)
{
	USampleTimeTableVersions* versions = timeTable.FindComponentByClass<USampleTimeTableVersions>();
	if (!versions)
	{
		versions = NewObject<USampleTimeTableVersions>(&timeTable);
		versions->RegisterComponent();
	}
	return *versions;
}

bool USampleTimeTableVersions::IsTooLong(const FStops& stops)
{
	int32 numEntries = stops.Num();
	for (const FTimeTableStop& stop : stops)
	{
		numEntries += stop.DockingRuleSet.LoadFilterDescriptors.Num() + stop.DockingRuleSet.UnloadFilterDescriptors.Num();
	}
	return numEntries > MaxEntries || stops.Num() > GetDefault<AQPRailroadTimeTable>()->GetMaxNumStops() + 1;
}

void USampleTimeTableVersions::Update()
{
	const auto isGone = [](const FSampleStop& stop) { return !IsValid(stop.Stop.Station.Get()); };
	for (TArray<FSampleStops>* const lists : {&Versions, &Requests})
	{
		for (FSampleStops& list : *lists)
		{
			list.Stops.RemoveAll(isGone);
		}
	}
	const FStops current =
		GetTimeTable().GetStops().FilterByPredicate([](const FTimeTableStop& stop) { return IsValid(stop.Station.Get()); });
	const FKnownStops known = Versions.IsEmpty() ? FKnownStops() : Versions.Last().Stops;
	if (Versions.IsEmpty() || !AreSame(current, known))
	{
		AddVersion(Identify(current, known));
	}
}

void USampleTimeTableVersions::AddVersion(const FKnownStops& stops)
{
	// Enough for the changes of several players within a few seconds.
	constexpr int32 MaxVersions = 20;
	if (!Versions.IsEmpty())
	{
		Versions.Last().EndTime = GetWorld()->GetTimeSeconds();
	}
	Versions.RemoveAt(0, FMath::Max(Versions.Num() + 1 - MaxVersions, 0));
	Versions.Add({stops});
}

USampleTimeTableVersions::FKnownStops USampleTimeTableVersions::Identify(const FStops& stops, const FKnownStops& known)
{
	FKnownStops identified;
	for (const FTimeTableStop& stop : stops)
	{
		identified.Add({stop});
	}
	TArray<bool> isFound;
	isFound.Init(false, known.Num());
	const auto identify = [&](int32 index, int32 place)
	{
		identified[index].Id = known[place].Id;
		isFound[place] = true;
	};
	int32 begin = 0;
	int32 end = stops.Num();
	int32 knownEnd = known.Num();
	while (begin < FMath::Min(end, knownEnd) && AreSame(stops[begin], known[begin].Stop))
	{
		identify(begin, begin);
		++begin;
	}
	while (begin < FMath::Min(end, knownEnd) && AreSame(stops[end - 1], known[knownEnd - 1].Stop))
	{
		identify(--end, --knownEnd);
	}
	// The stops between are new, have moved, or have other rules. Looks for moved ones first.
	for (const bool hasSameRules : {true, false})
	{
		for (int32 index = begin; index < end; ++index)
		{
			for (int32 place = begin; place < knownEnd && identified[index].Id == 0; ++place)
			{
				const FTimeTableStop& other = known[place].Stop;
				if (!isFound[place] && (hasSameRules ? AreSame(stops[index], other) : stops[index].Station == other.Station))
				{
					identify(index, place);
				}
			}
		}
	}
	for (FSampleStop& stop : identified)
	{
		stop.Id = stop.Id == 0 ? ++LastId : stop.Id;
	}
	return identified;
}

void USampleTimeTableVersions::Apply(const FKnownStops& before, const FKnownStops& after)
{
	const FKnownStops current = Versions.Last().Stops;
	FKnownStops changed =
		current.FilterByPredicate([&](const FSampleStop& stop) { return !Has(before, stop.Id) || Has(after, stop.Id); });
	for (const FSampleStop& stop : after)
	{
		const int32 old = FindIndex(before, stop.Id);
		const int32 index = FindIndex(changed, stop.Id);
		if (old != INDEX_NONE && index != INDEX_NONE)
		{
			ApplyRules(before[old].Stop.DockingRuleSet, stop.Stop.DockingRuleSet, changed[index].Stop.DockingRuleSet);
		}
	}
	// Moved stops exchange their places among each other.
	const TArray<int32> moved = FindMoved(before, after).FilterByPredicate([&changed](int32 id) { return Has(changed, id); });
	const FKnownStops unmoved = changed;
	int32 numMoved = 0;
	for (FSampleStop& stop : changed)
	{
		if (moved.Contains(stop.Id))
		{
			stop = unmoved[FindIndex(unmoved, moved[numMoved++])];
		}
	}
	// A new stop is inserted before the stop that follows it. The last one comes first, so that the stops behind are there.
	for (int32 index = after.Num() - 1; index >= 0; --index)
	{
		if (!Has(before, after[index].Id))
		{
			const int32 following = index + 1 < after.Num() ? FindIndex(changed, after[index + 1].Id) : INDEX_NONE;
			changed.Insert(after[index], following == INDEX_NONE ? changed.Num() : following);
		}
	}

	FStops stops;
	for (const FSampleStop& stop : changed)
	{
		stops.Add(stop.Stop);
	}
	const int32 next = FindNext(current, GetTimeTable().GetCurrentStop(), changed);
	if (!IsTooLong(stops) && GetTimeTable().SetStops(stops))
	{
		GetTimeTable().SetCurrentStop(next);
		AddVersion(changed);
	}
}

void USampleTimeTableVersions::Change(const FStops& seen, const FStops& wanted)
{
	Update();
	const FKnownStops* before = nullptr;
	for (const FSampleStops& version : Versions)
	{
		before = AreSame(seen, version.Stops) ? &version.Stops : before;
	}
	// If the train was joined to another one, its timetable never had these stops.
	const FKnownStops known = before ? *before : Identify(seen, Versions.Last().Stops);
	Apply(known, Identify(wanted, known));
}

/** Returns how many changes a player has to make for this difference. */
static int32 CountChanges(const FKnownStops& before, const FKnownStops& after)
{
	const int32 numMoved = FindMoved(before, after).Num();
	int32 count = numMoved == 2 ? 1 : numMoved;
	for (const FSampleStop& stop : before)
	{
		count += Has(after, stop.Id) ? 0 : 1;
	}
	for (const FSampleStop& stop : after)
	{
		const int32 old = FindIndex(before, stop.Id);
		const bool isNew = old == INDEX_NONE;
		// Players add stops at the end, with the default rules.
		const FTimeTableStop expected = isNew ? FTimeTableStop{stop.Stop.Station} : before[old].Stop;
		count += int32(isNew) + int32(isNew && stop.Id != after.Last().Id) + int32(!AreSame(stop.Stop, expected));
	}
	return count;
}

void USampleTimeTableVersions::ChangeUnknown(const FStops& wanted, const UObject* sender)
{
	// Longest time in which a new version reaches the player, and the player's answer the server.
	constexpr double MaxDelay = 3.;
	/** Usual limit for this time. */
	constexpr double UsualDelay = 1.;
	Update();
	const double now = GetWorld()->GetTimeSeconds();
	Requests.RemoveAll([=](const FSampleStops& request) { return now - request.EndTime > MaxDelay; });
	const FSampleStops* const last =
		Requests.FindByPredicate([sender](const FSampleStops& request) { return request.Sender == sender; });
	FKnownStops before;
	FKnownStops after;
	int32 best = TNumericLimits<int32>::Max();
	const auto consider = [&](const FSampleStops& version)
	{
		const FKnownStops changed = Identify(wanted, version.Stops);
		// Versions with which the player has made a single change are the most probable, above all recent ones since the player's last request.
		// Among these, prefers the version with which the most stops remain. Otherwise another player's new stop could be lost.
		const int32 numChanges = FMath::Max(CountChanges(version.Stops, changed), 1);
		const bool isOld = now - version.EndTime > UsualDelay || (last && version.EndTime <= last->EndTime);
		const int32 rating = (2 * numChanges + int32(isOld)) * 1000 + version.Stops.Num() - changed.Num();
		if (rating < best)
		{
			best = rating;
			before = version.Stops;
			after = changed;
		}
	};
	for (int32 index = Versions.Num() - 1; index >= 0 && now - Versions[index].EndTime <= MaxDelay; --index)
	{
		consider(Versions[index]);
	}
	if (last)
	{
		consider(*last);
	}
	Apply(before, after);
	Requests.RemoveAll([sender](const FSampleStops& request) { return request.Sender == sender; });
	Requests.Add({after, now, sender});
}
