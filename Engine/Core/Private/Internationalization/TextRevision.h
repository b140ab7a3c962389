#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/**
 * Incremented when displayed texts may have changed: a string table was added or removed, or the culture changed. Built strings are cached
 * until this value changes.
 */
inline TAtomic<uint32> GTextRevision{1};
