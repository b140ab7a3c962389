#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** Grows whenever texts may read differently: a table came or went, or the culture changed. Texts keep their words until then. */
inline TAtomic<uint32> GTextRevision{1};
