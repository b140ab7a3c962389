#pragma once

#include "CoreTypes.h"

/**
 * Logs configuration that has no effect: sections and keys that no class reads, and paths that lead nowhere. Suggests the
 * most similar valid name for each. Loads nothing.
 *
 * Called by programs after all modules were loaded.
 */
ENGINE_API void CheckConfiguration();
