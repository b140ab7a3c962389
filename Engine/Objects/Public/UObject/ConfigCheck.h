#pragma once

#include "CoreTypes.h"

/**
 * Tells in the log what the configuration says and nobody will read: sections and keys that no class has, and paths that lead
 * nowhere. Each with the nearest name that would mean something. Loads nothing.
 *
 * For programs, once all modules are there.
 */
ENGINE_API void CheckConfiguration();
