#pragma once

#include "UObject/ReferenceCollector.h"
#include "UObject/StructLayout.h"

/**
 * One collection: finds what can be reached, clears references to what is dead, and frees the rest.
 *
 * Lives on the stack of the game thread while no registered reader works.
 */
class FObjectCollector final : public FReferenceCollector
{
public:
	explicit FObjectCollector(EObjectFlags keepFlags);

	/** Everything from the roots on. What is left over was put on the list of the dying. */
	void Run();

	/** Frees what died, until the time is up. True when nothing is left. */
	static bool Purge(double endTime);

	void KeepObject(UObject* object) override { Reach(object); }

	// What WalkReferences asks for.
	void Visit(UObject*& object);
	bool VisitKey(UObject*& object);
	void Report(const FReferencePlace& place, void* value);

private:
	void HandleObjectReference(UObject*& object) override { VisitKey(object); }

	void MarkRoots();
	void MarkStandalone();
	/** Follows references until there are no more. */
	void Follow();
	void Scan(UObject* object);
	void Reach(UObject* object);
	void Settle(UObject*& object);
	void Bury();

	/** One bit for each slot, set when the object was reached. */
	TArray<uint64> Reached;
	/** Reached, but their own references were not looked at yet. */
	TArray<UObject*> Waiting;

	/** References whose objects are on their way into the cache. */
	static constexpr int32 NumPending = 16;
	UObject** Pending[NumPending] = {};
	uint32 NextPending = 0;

	EObjectFlags KeepFlags;
};
