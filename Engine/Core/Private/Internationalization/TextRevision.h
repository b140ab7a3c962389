#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** Increased when texts may have changed: a table was added or removed, or the culture changed. Built strings are kept until then. */
inline TAtomic<uint32> GTextRevision{1};
