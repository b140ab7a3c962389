#pragma once

#include "UObject/ReferenceFollower.h"

/**
 * One garbage collection: finds all reachable objects, clears references to dead objects, and frees the rest.
 *
 * Created on the stack of the game thread while no thread holds an FGCScopeGuard.
 */
class FObjectCollector
{
public:
	explicit FObjectCollector(EObjectFlags keepFlags);

	/** Finds everything that is reachable from the roots, and adds all other objects to the list of dying objects. */
	void Run();

	/** Frees dying objects until the time is up. Returns true if none is left. */
	static bool Purge(double endTime);

private:
	static void ReachRoots(FReferenceFollower& follower, int32 part, int32 numParts);
	void ReachStandalone();
	/** Runs on all threads, unless there is little to do. */
	void Follow();
	void Bury();

	/** First member, because the transient package is created on first use, and that must not happen during the collection. */
	const UObject* const TransientPackage;
	FReachedObjects Reached;
	/** Follower of the game thread. */
	FReferenceFollower Follower;
	const EObjectFlags KeepFlags;
};
