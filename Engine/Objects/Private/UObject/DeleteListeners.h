#pragma once

#include "CoreTypes.h"

class UObjectBase;

/** Notifies all FObjectDeleteListeners. Very fast if there are none. */
void NotifyObjectDeleted(const UObjectBase* object, int32 uniqueId);
