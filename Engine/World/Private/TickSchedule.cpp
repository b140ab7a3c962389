#include "TickSchedule.h"

#include "UObject/Object.h"

void FTickSchedule::Release()
{
	bReleased = true;
	if (NumRegistered == 0)
	{
		delete this;
	}
}

void FTickSchedule::Register(FTickFunction& function)
{
	++NumRegistered;
	function.Schedule = this;
	function.LastTickTime = Clock;
	if (function.IsTickFunctionEnabled())
	{
		Insert(function);
	}
}

void FTickSchedule::Unregister(FTickFunction& function)
{
	Remove(function);
	function.Schedule = nullptr;
	if (--NumRegistered == 0 && bReleased)
	{
		delete this;
	}
}

void FTickSchedule::SetEnabled(FTickFunction& function, bool enabled)
{
	if (enabled && function.Slot == INDEX_NONE)
	{
		function.LastTickTime = Clock;
		Insert(function);
	}
	else if (!enabled)
	{
		Remove(function);
	}
}

void FTickSchedule::Insert(FTickFunction& function)
{
	function.ScheduledGroup = function.TickGroup;
	function.Slot = Groups[function.ScheduledGroup].Entries.Add({&function, 0});
}

void FTickSchedule::Remove(FTickFunction& function)
{
	if (function.Slot != INDEX_NONE)
	{
		FGroup& group = Groups[function.ScheduledGroup];
		group.Entries[function.Slot].Function = nullptr;
		++group.NumGaps;
		function.Slot = INDEX_NONE;
		for (FGroup& other : Groups)
		{
			if (!other.Postponed.IsEmpty())
			{
				other.Postponed.Remove(&function);
			}
		}
	}
}

void FTickSchedule::Compact(FGroup& group)
{
	int32 kept = 0;
	for (const FEntry& entry : group.Entries)
	{
		if (entry.Function)
		{
			entry.Function->Slot = kept;
			group.Entries[kept++] = entry;
		}
	}
	group.Entries.SetNum(kept, false);
	group.NumGaps = 0;
}

void FTickSchedule::BeginFrame(float deltaTime, ELevelTick tickType)
{
	++Frame;
	DeltaTime = deltaTime;
	TickType = tickType;
	ClockBefore = Clock;
	if (tickType != LEVELTICK_PauseTick)
	{
		Clock += deltaTime;
	}
}

void FTickSchedule::RunGroup(ETickingGroup id)
{
	FGroup& group = Groups[id];
	if (group.NumGaps > 0)
	{
		Compact(group);
	}
	const int32 count = group.Entries.Num();
	for (int32 index = 0; index < count; ++index)
	{
		// Loads a later tick function into the processor's cache, because these objects are not next to each other in memory.
		constexpr int32 Ahead = 8;
		if (index + Ahead < count)
		{
			__builtin_prefetch(group.Entries[index + Ahead].Function, 1);
		}
		const FEntry entry = group.Entries[index];
		if (entry.Function && entry.DueTime <= Clock)
		{
			Run(*entry.Function, id);
		}
	}
	while (!group.Postponed.IsEmpty())
	{
		FTickFunction* const function = group.Postponed[0];
		group.Postponed.RemoveAt(0, 1, false);
		Run(*function, id);
	}
}

ETickingGroup FTickSchedule::Run(FTickFunction& function, ETickingGroup group)
{
	if (function.LastTickFrame == Frame || (TickType == LEVELTICK_PauseTick && !function.bTickEvenWhenPaused))
	{
		return TG_MAX;
	}
	// LastTickFrame is set before the prerequisites run. Otherwise, two functions that wait for each other would call each other endlessly.
	const uint64 lastFrame = Exchange(function.LastTickFrame, Frame);
	const int32 ownGroup = function.ScheduledGroup;
	const int32 slot = function.Slot;
	for (int32 index = 0; index < function.Prerequisites.Num(); ++index)
	{
		const FTickFunction::FPrerequisite prerequisite = function.Prerequisites[index];
		if (!prerequisite.Owner.IsValid())
		{
			function.Prerequisites.RemoveAt(index--);
			continue;
		}
		FTickFunction& other = *prerequisite.Function;
		if (other.Schedule != this || other.Slot == INDEX_NONE || other.LastTickFrame == Frame)
		{
			continue;
		}
		ETickingGroup waitFor = ETickingGroup(other.ScheduledGroup);
		if (waitFor <= group)
		{
			const bool isDue = Groups[waitFor].Entries[other.Slot].DueTime <= Clock;
			waitFor = isDue ? Run(other, group) : TG_MAX;
			// Running `other` may have destroyed `function`.
			if (Groups[ownGroup].Entries[slot].Function != &function)
			{
				return TG_MAX;
			}
		}
		if (waitFor != TG_MAX)
		{
			function.LastTickFrame = lastFrame;
			Groups[waitFor].Postponed.Add(&function);
			return waitFor;
		}
	}

	// Updates `function` before the call of ExecuteTick, because ExecuteTick may destroy `function`.
	const bool missedFrames = function.LastTickTime < ClockBefore && TickType != LEVELTICK_PauseTick;
	const float deltaTime = missedFrames ? float(Clock - function.LastTickTime) : DeltaTime;
	function.LastTickTime = Clock;
	double& dueTime = Groups[ownGroup].Entries[slot].DueTime;
	if (function.TickInterval > 0.f)
	{
		// A late tick does not delay later ticks. After a delay of a whole interval or more, counts from now instead.
		const double late = Clock - dueTime;
		dueTime = Clock + function.TickInterval - (late < function.TickInterval ? late : 0);
	}
	else
	{
		dueTime = 0;
	}
	function.ExecuteTick(deltaTime, TickType, ENamedThreads::GameThread, FGraphEventRef());
	return TG_MAX;
}
