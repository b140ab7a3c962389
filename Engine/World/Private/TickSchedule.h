#pragma once

#include "Engine/EngineBaseTypes.h"

/**
 * The enabled tick functions of a world. Each group has a dense list, in the order in which they were added.
 *
 * Disabled functions are in no list and cost nothing. Functions may be added and removed while a group runs. A new one is first called the
 * next time that its group runs.
 */
class FTickSchedule
{
public:
	/** Called when the world is gone. The schedule is deleted when its last function is unregistered. */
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
		/** Time of the next tick. Stored here, so that functions that are not due are skipped without reading their memory. */
		double DueTime;
	};
	struct FGroup
	{
		TArray<FEntry> Entries;
		int32 NumGaps = 0;
		/** Functions of earlier groups that wait for a function of this group. */
		TArray<FTickFunction*> Postponed;
	};

	void Insert(FTickFunction& function);
	void Remove(FTickFunction& function);
	void Compact(FGroup& group);
	/** Runs the function. If it has to wait for a later group, returns that group, otherwise TG_MAX. */
	ETickingGroup Run(FTickFunction& function, ETickingGroup group);

	FGroup Groups[TG_MAX];
	int32 NumRegistered = 0;
	bool bReleased = false;
	/** Sum of all frame times in seconds. Stops during a pause. */
	double Clock = 0;
	double ClockBefore = 0;
	uint64 Frame = 0;
	float DeltaTime = 0.f;
	ELevelTick TickType = LEVELTICK_All;
};
