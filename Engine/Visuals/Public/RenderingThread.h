#pragma once

#include "CoreTypes.h"

/** Waits until the graphics device has done all it was asked for. There is none, so it only leaves a record. */
ENGINE_API void FlushRenderingCommands();
