#pragma once

#include "CoreTypes.h"

/** Method of anti-aliasing. The numbers are the possible values of the console variable "r.AntiAliasingMethod". */
enum EAntiAliasingMethod
{
	AAM_None,
	AAM_FXAA,
	AAM_TemporalAA,
	AAM_MSAA,
	AAM_TSR,
	AAM_MAX
};

/** Returns a short name of the method, such as "TSR". Returns "Invalid" for a number that is not in the enum. */
ENGINE_API const TCHAR* GetShortAntiAliasingName(EAntiAliasingMethod method);
