#pragma once

#include "CoreTypes.h"

/**
 * Waits until the graphics device has finished all work. This program uses no graphics device, so the call is only recorded (see
 * VisualRecords.h).
 */
ENGINE_API void FlushRenderingCommands();
