#pragma once

#include "CoreTypes.h"

/** How edges are smoothed. The numbers are the values of "r.AntiAliasingMethod". */
enum EAntiAliasingMethod
{
	AAM_None,
	AAM_FXAA,
	AAM_TemporalAA,
	AAM_MSAA,
	AAM_TSR,
	AAM_MAX
};

/** "None" to "TSR"; "Invalid" for a number that is none of them. */
ENGINE_API const TCHAR* GetShortAntiAliasingName(EAntiAliasingMethod method);
