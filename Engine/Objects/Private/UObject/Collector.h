#pragma once

#include "UObject/ReferenceFollower.h"

/**
 * One garbage collection. Finds all reachable objects, sets references to dead objects to null, and frees the unreachable objects.
 *
 * Created on the stack of the game thread while no thread holds an FGCScopeGuard.
 */
class FObjectCollector
{
public:
	explicit FObjectCollector(EObjectFlags keepFlags);

	/** Finds all objects that are reachable from the roots. All other objects are added to the list of objects to destroy. */
	void Run();

	/** Frees unreachable objects until `endTime`. Returns true if none is left. */
	static bool Purge(double endTime);

private:
	static void ReachRoots(FReferenceFollower& follower, int32 part, int32 numParts);
	void ReachStandalone();
	/** Follows the references of all reached objects. Uses all threads, unless there are only few objects. */
	void Follow();
	void Bury();

	/** Declared before Reached, because GetTransientPackage may create this package, and Reached needs the final number of objects. */
	const UObject* const TransientPackage;
	FReachedObjects Reached;
	/** Follows references on the game thread. Other threads have their own FReferenceFollower. */
	FReferenceFollower Follower;
	const EObjectFlags KeepFlags;
};
