#pragma once

#include "CoreTypes.h"

/** Waits for the graphics device. There is none, so the call is only recorded. */
ENGINE_API void FlushRenderingCommands();
