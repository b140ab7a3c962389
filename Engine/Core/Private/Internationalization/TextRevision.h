#pragma once

#include "CoreTypes.h"

#include <atomic>

/** Grows whenever texts may read differently: a table came or went, or the culture changed. Texts keep their words until then. */
inline std::atomic<uint32> GTextRevision{1};
