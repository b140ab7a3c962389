#pragma once

#include "CoreTypes.h"

class UObjectBase;

/** Tells all FObjectDeleteListeners. Costs nothing worth mentioning while there are none. */
void NotifyObjectDeleted(const UObjectBase* object, int32 uniqueId);
