#pragma once

#include "CoreTypes.h"

/** Method of anti-aliasing. The numbers are the values of "r.AntiAliasingMethod". */
enum EAntiAliasingMethod
{
	AAM_None,
	AAM_FXAA,
	AAM_TemporalAA,
	AAM_MSAA,
	AAM_TSR,
	AAM_MAX
};

/** Returns "None" to "TSR", or "Invalid" for an unknown number. */
ENGINE_API const TCHAR* GetShortAntiAliasingName(EAntiAliasingMethod method);
