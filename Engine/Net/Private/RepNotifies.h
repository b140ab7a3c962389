#pragma once

#include "RepLayout.h"
#include "UObject/PropertyValue.h"
#include "UObject/WeakObjectPtr.h"

/** The notifies that an update has to run once all its values are in place, with the values from before. */
class FRepNotifies
{
public:
	/** Before a member changes. Does nothing for one without notify. */
	void Remember(UObject* object, const FRepMember& member);
	/** After that. The notify runs if the value differs, or must run in any case. */
	void Decide(UObject* object, const FRepMember& member, bool always);
	/** Runs all, those of the actor last. */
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
