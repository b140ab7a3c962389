#pragma once

#include "RepLayout.h"
#include "UObject/PropertyValue.h"
#include "UObject/WeakObjectPtr.h"

/** Notifies of one received update, together with the previous values. They run after all values of the update were set. */
class FRepNotifies
{
public:
	/** Stores the previous value. Called before a member changes. Does nothing if the member has no notify. */
	void Remember(UObject* object, const FRepMember& member);
	/** Removes the stored notify if the new value equals the previous one, unless `always` is set. Called after the change. */
	void Decide(UObject* object, const FRepMember& member, bool always);
	/** Runs all notifies. Those of components and other subobjects come first, those of `actor` last. */
	void Call(const UObject* actor);

private:
	struct FNotify
	{
		FWeakObjectPtr Object;
		const FRepMember* Member;
		TUniquePtr<FPropertyValue> Previous;
	};
	TArray<FNotify> Notifies;
};
