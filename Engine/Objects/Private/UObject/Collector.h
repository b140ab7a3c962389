#pragma once

#include "UObject/ReferenceFollower.h"

/**
 * One collection: finds what can be reached, clears references to what is dead, and frees the rest.
 *
 * Lives on the stack of the game thread while no registered reader works.
 */
class FObjectCollector
{
public:
	explicit FObjectCollector(EObjectFlags keepFlags);

	/** Everything from the roots on. What is left over was put on the list of the dying. */
	void Run();

	/** Frees what died, until the time is up. True when nothing is left. */
	static bool Purge(double endTime);

private:
	static void ReachRoots(FReferenceFollower& follower, int32 part, int32 numParts);
	void ReachStandalone();
	/** On all threads, unless there is little to do. */
	void Follow();
	void Bury();

	/** Asked for first of all: it is made on the first question, which must not come in the middle. */
	const UObject* const TransientPackage;
	FReachedObjects Reached;
	/** The follower of the game thread. */
	FReferenceFollower Follower;
	const EObjectFlags KeepFlags;
};
