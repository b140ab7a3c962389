#pragma once

#include "UObject/Object.h"

/** Loads the memory that is needed to create or find an object into the cache. Useful before creating several objects. */
ENGINE_API void PrefetchObject(const UObject* outer, FName name);
