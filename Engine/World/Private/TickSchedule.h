#pragma once

#include "Engine/EngineBaseTypes.h"

/**
 * The enabled tick functions of a world. Each group has a dense list, in the order in which they were added.
 *
 * Disabled functions are in no list, so they take no time. Functions can be added and removed while a group runs. A function that is added
 * to the running group is first called in the next frame.
 */
class FTickSchedule
{
public:
	/** Called when the world is destroyed. The schedule then deletes itself as soon as no tick function is registered any more. */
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
		/** Functions of earlier groups that were postponed to this group, because they have to run after one of its functions. */
		TArray<FTickFunction*> Postponed;
	};

	void Insert(FTickFunction& function);
	void Remove(FTickFunction& function);
	void Compact(FGroup& group);
	/** Runs the function, or moves it to a later group if it has to wait. Returns that group, or TG_MAX. */
	ETickingGroup Run(FTickFunction& function, ETickingGroup group);

	FGroup Groups[TG_MAX];
	int32 NumRegistered = 0;
	bool bReleased = false;
	/** Sum of all frame times in seconds. Does not increase while the game is paused. */
	double Clock = 0;
	double ClockBefore = 0;
	uint64 Frame = 0;
	float DeltaTime = 0.f;
	ELevelTick TickType = LEVELTICK_All;
};
