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
 * Makes the player look at, walk to or drive to objects, which are given by the names that players see.
 *
 * Each `Press` line has one goal and calls these functions in every frame until it is done. The last object that the player went to is
 * kept, so that "LookAt Iron Ore" means the same one afterwards.
 */
class SAMPLESCRIPTS_API FThingSeeker
{
public:
	FThingSeeker(AQPPlayerController* player, FPressClock& clock) : Clock(clock), Person(player) {}

	/** Has to be called in each frame, before the other functions of this class. */
	void Live(float deltaSeconds) { Person.Live(deltaSeconds); }
	/** Forgets the goal, so that the next command can set another one. */
	void StartOver();

	/** Logs nearby objects, named places and the marks of the compass. Returns false if the player has no character. */
	bool TellSurroundings();
	/** Turns by `right` degrees, and looks `pitch` degrees above the horizon. Without a value, the pitch stays the same. */
	void Turn(double right, const TOptional<double>& pitch);
	EPressResult LookAt(const FString& name);
	EPressResult WalkTo(const FString& name);
	/** Drives to the object with that name. Only works while the player drives a truck. */
	EPressResult DriveTo(const FString& name);

	const FSamplePerson& GetPerson() const { return Person; }
	bool HasGoal() const { return Goal.Thing.IsValid() || Goal.Box || Goal.End; }
	/** Returns true if the player asked for "End of Iron Ore" or another end that does not exist. */
	bool IsWithoutEnd() const { return Goal.IsWithoutEnd; }
	/** Returns true once the player has begun to walk or drive to the goal. */
	bool HasSetOut() const { return Progress.StuckSince.IsSet(); }
	/** Returns a text with the location of the goal and possible reasons why the player did not get there. */
	FString TellOfWay() const;
	/** Returns the actor to which the player last went. Null if the player is more than 10 m away, or if the goal was not an actor. */
	const AActor* FindLastThing() const;

private:
	/** Returns false if nothing has that name. */
	bool FindGoal(const FString& name, bool isWalking);
	FVector GetGoalPlace() const;

	/** Walks, or drives if the player sits in a truck. */
	EPressResult GoTo(const FString& name);
	EPressResult WalkToThing(const AActor& thing, const FString& name);
	/** Returns true if the player is below or above the goal. WalkTo uses ramps and stairs, but climbs no ladders. */
	bool IsOnOtherStorey() const;
	/** Returns how to get to the goal's storey, with the commands for a ladder if there is one. */
	FString TellClimb() const;
	/** Returns distance and direction of the goal. If it is on another storey, adds how to get there. */
	FString TellWayToGoal() const;
	/** Returns true if the goal is visible and near enough to build there. */
	bool SeesGoal() const;
	/** Logs what hides the goal, and what the player can do. */
	EPressResult TellOfCover(const FString& name) const;
	/** Returns the object in front of the goal. Null if there is none. */
	const AActor* FindCover() const;
	/** Looks at a goal that has no actor, such as a tree or the end of a belt. */
	EPressResult LookAtPlace(const FString& name);
	EPressResult GoOn() { return IsStuck() ? EPressResult::Impossible : EPressResult::Later; }
	/** Called when the player cannot get closer. Returns true if the object is visible and less than 6 m away. */
	bool StopBefore(const AActor& thing, const FString& name);
	/** Returns true if the player has made no progress for a while. */
	bool IsStuck();

	FPressClock& Clock;
	FSamplePerson Person;

	/** Goal of the current command: an actor, a box (floor, wall or plant), or the end of a track or belt. */
	struct FGoal
	{
		TWeakObjectPtr<const AActor> Thing;
		TOptional<FBox> Box;
		/** Location of a goal that is a box. */
		FVector Place = FVector::ZeroVector;
		TOptional<FVector> End;
		bool IsForTrunk = false;
		bool IsWithoutEnd = false;
		/** True if the command walks to the goal, false if it only looks at it. */
		bool IsForWalk = false;
		/** Value of Clock.Time at the last search for the goal. */
		TOptional<float> SearchTime;
	};
	FGoal Goal;
	struct FProgress
	{
		/** Value of Clock.Time when the goal came into view. */
		TOptional<float> SeenSince;
		/** Places that the player has passed. */
		TArray<FVector> PassedPlaces;
		/** Time at which the player last reached a new place. If that was long ago, the player is stuck. */
		TOptional<float> StuckSince;
		/** Value of Clock.RealTime since when there has been no way to the goal. */
		TOptional<float> ShutSince;
		/** Value of Clock.RealTime when the player was last told how far it is to the goal. */
		TOptional<float> ToldTime;
	};
	FProgress Progress;
	/** Last actor to which the player walked or drove. StartOver does not reset it. */
	TWeakObjectPtr<const AActor> LastThing;
};
