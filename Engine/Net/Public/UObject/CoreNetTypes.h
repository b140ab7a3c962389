#pragma once

#include "CoreTypes.h"
#include "UObject/ObjectMacros.h"
#include "CoreNetTypes.generated.h"

/** To whom, or when, a replicated member goes. Messages hold the numbers. */
UENUM()
enum ELifetimeCondition : int
{
	COND_None,
	/** Once, with the first state of its object. */
	COND_InitialOnly,
	COND_OwnerOnly,
	COND_SkipOwner,
	/** Connections on which the actor is a simulated proxy. */
	COND_SimulatedOnly,
	COND_Max
};

enum ELifetimeRepNotifyCondition : int
{
	/** When the received value differs from the local one. */
	REPNOTIFY_OnChanged,
	/** On every receipt. */
	REPNOTIFY_Always
};
