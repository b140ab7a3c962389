#pragma once

#include "CoreTypes.h"

class FString;

/** The clipboard. There is no desktop behind it: texts stay in memory. */
struct FPlatformApplicationMisc
{
	ENGINE_API static void ClipboardCopy(const TCHAR* text);
	ENGINE_API static void ClipboardPaste(FString& outText);
};
