#pragma once

#include "CoreTypes.h"

class FString;

/** Clipboard that keeps texts in memory, because there is no desktop. */
struct FPlatformApplicationMisc
{
	ENGINE_API static void ClipboardCopy(const TCHAR* text);
	ENGINE_API static void ClipboardPaste(FString& outText);
};
