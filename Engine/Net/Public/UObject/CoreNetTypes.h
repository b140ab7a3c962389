#pragma once

#include "CoreTypes.h"
#include "UObject/ObjectMacros.h"
#include "CoreNetTypes.generated.h"

/** Decides to whom, or when, a replicated member is sent. */
UENUM()
enum ELifetimeCondition : int
{
	COND_None,
	/** The member is sent only once, with the first state of its object. */
	COND_InitialOnly,
	COND_OwnerOnly,
	COND_SkipOwner,
	/** The member is sent only to connections on which the actor is a simulated proxy. */
	COND_SimulatedOnly,
	COND_Max
};

enum ELifetimeRepNotifyCondition : int
{
	/** Runs the notify if the received value differs from the local one. */
	REPNOTIFY_OnChanged,
	/** Runs the notify whenever a value is received. */
	REPNOTIFY_Always
};
