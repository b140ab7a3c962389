#pragma once

#include "UObject/Object.h"

/** Fetches what it takes to make that object, or to find it: for whoever is about to make several. */
ENGINE_API void PrefetchObject(const UObject* outer, FName name);
