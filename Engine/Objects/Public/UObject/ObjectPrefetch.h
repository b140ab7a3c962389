#pragma once

#include "UObject/Object.h"

/** Loads the data that is needed to create or find an object into the processor cache. Useful before several objects are created. */
ENGINE_API void PrefetchObject(const UObject* outer, FName name);
