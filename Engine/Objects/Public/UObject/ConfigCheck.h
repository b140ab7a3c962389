#pragma once

#include "CoreTypes.h"

/**
 * Logs parts of the configuration that have no effect: sections and keys that no class reads, and paths at which there is no object.
 * Suggests the most similar valid name for each. Does not load any content.
 *
 * Called by the program after all modules were loaded.
 */
ENGINE_API void CheckConfiguration();
