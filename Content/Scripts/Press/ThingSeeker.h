#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Box.h"
#include "Math/Vector.h"
#include "Misc/Optional.h"
#include "NamedThings.h"
#include "PressLine.h"
#include "SamplePerson.h"
#include "UObject/WeakObjectPtr.h"

/**
 * Looks at things, walks and drives there, by the names that players read.
 *
 * Each line has one goal, which it is asked for in every frame. Where the player went last is remembered beyond that: whoever goes to
 * "Iron Ore 2" means the same one afterwards.
 */
class FThingSeeker
{
public:
	FThingSeeker(AQPPlayerController* player, FPressClock& clock) : Clock(clock), Person(player) {}

	/** Once a frame, before anything else. */
	void Live(float deltaSeconds) { Person.Live(deltaSeconds); }
	/** Another line begins. */
	void StartOver();

	/** What is near. Those names count from here, also after the next steps. */
	void TellSurroundings();
	/** By so many degrees to the right. The pitch is that from level. */
	void Turn(double right, const TOptional<double>& pitch);
	EPressResult LookAt(const FString& name);
	EPressResult WalkTo(const FString& name);
	/** At the wheel. */
	EPressResult DriveTo(const FString& name);

	const FSamplePerson& GetPerson() const { return Person; }
	bool HasGoal() const { return Goal.Thing.IsValid() || Goal.Box || Goal.End; }
	/** There is such a thing, and nothing to join at it. */
	bool IsWithoutEnd() const { return Goal.IsWithoutEnd; }
	/** What is impossible from then on stays so. */
	bool HasSetOut() const { return Progress.StuckSince.IsSet(); }
	/** For whoever has found no way there: where it is, and what may be the cause. */
	FString TellOfWay() const;
	/** To which the player went last, if they are still there. Null for what has no actor. */
	const AActor* FindLastThing() const { return IsNearLastGoal() ? LastWay.Thing.Get() : nullptr; }

private:
	/** False while there is nothing of that name. */
	bool FindGoal(const FString& name, bool isWalking);
	FVector GetGoalPlace() const;
	/** Whoever has gone on since means something else. */
	bool IsNearLastGoal() const;

	/** On foot or at the wheel. */
	EPressResult GoTo(const FString& name);
	EPressResult WalkToThing(const AActor& thing, const FString& name);
	/** At what has no actor. */
	EPressResult LookAtPlace(const FString& name);
	EPressResult GoOn() { return IsStuck() ? EPressResult::Impossible : EPressResult::Later; }
	/** Where it is in full view some steps ahead, one can at least build there, or take it down. */
	bool StopBefore(const AActor& thing, const FString& name);
	/** Has walked for a while, and is still there. */
	bool IsStuck();
	/** True while the player jumps over a belt. */
	bool Leap();

	FPressClock& Clock;
	FSamplePerson Person;

	/** Where this line leads: to a thing, to all of what has no actor, or to the end of a track or the like. */
	struct FGoal
	{
		TWeakObjectPtr<const AActor> Thing;
		TOptional<FBox> Box;
		TOptional<FVector> End;
		bool IsForTrunk = false;
		bool IsWithoutEnd = false;
	};
	FGoal Goal;
	struct FProgress
	{
		/** The time from which on the goal is in view. */
		TOptional<float> SeenSince;
		/** Where the player was on the way there, and since when they have come to no other place. */
		TArray<FVector> PassedPlaces;
		TOptional<float> StuckSince;
		/** Over belts that shut them in. */
		int32 NumLeaps = 0;
		TOptional<float> LeapSince;
	};
	FProgress Progress;

	/** Where the player went last, also on an earlier line. */
	struct FLastWay
	{
		/** Null for what has no actor. */
		TWeakObjectPtr<const AActor> Thing;
		FBox Box = FBox(ForceInit);
		/** By what name, without its number, and from where those were counted. */
		FString Kind;
		FVector CountedFrom = FVector::ZeroVector;
	};
	FLastWay LastWay;
	/** What the player last read of, and where they stood then. */
	TArray<FNamedThings::FListed> Listed;
	TOptional<FVector> ListedFrom;
};
