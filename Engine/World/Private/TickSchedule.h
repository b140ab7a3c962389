#pragma once

#include "Engine/EngineBaseTypes.h"

/**
 * The tick functions of one world that are switched on: a dense list for each group, in the order in which they came.
 *
 * Whoever is switched off stands in no list and costs nothing. Functions may come and go while a group runs: new ones run first with
 * the next group that is theirs.
 */
class FTickSchedule
{
public:
	/** Its world is gone. The schedule stays until the last function has left it. */
	void Release();

	void Register(FTickFunction& function);
	void Unregister(FTickFunction& function);
	void SetEnabled(FTickFunction& function, bool enabled);

	void BeginFrame(float deltaTime, ELevelTick tickType);
	void RunGroup(ETickingGroup group);

private:
	struct FEntry
	{
		FTickFunction* Function;
		/** Kept here, so that functions that wait are passed over without being touched. */
		double DueTime;
	};
	struct FGroup
	{
		TArray<FEntry> Entries;
		int32 NumGaps = 0;
		/** Functions of earlier groups that wait for one of this group. */
		TArray<FTickFunction*> Postponed;
	};

	void Insert(FTickFunction& function);
	void Remove(FTickFunction& function);
	void Compact(FGroup& group);
	/** Runs it, or says for which later group it has to wait; TG_MAX when it does not wait. */
	ETickingGroup Run(FTickFunction& function, ETickingGroup group);

	FGroup Groups[TG_MAX];
	int32 NumRegistered = 0;
	bool bReleased = false;
	/** Sum of all frames; stands still in a pause. */
	double Clock = 0;
	double ClockBefore = 0;
	uint64 Frame = 0;
	float DeltaTime = 0.f;
	ELevelTick TickType = LEVELTICK_All;
};
