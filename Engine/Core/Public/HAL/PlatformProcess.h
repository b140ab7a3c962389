#pragma once

#include "CoreTypes.h"

class FString;

/** Functions of the operating system for this process and its user. */
struct FPlatformProcess
{
	/** Blocks the thread in real time, even if a test has stopped the clocks. For background threads that regularly check a condition. */
	ENGINE_API static void Sleep(float seconds);

	/** Returns the full path of the running program. */
	ENGINE_API static FString ExecutablePath();
	ENGINE_API static FString ExecutableName(bool removeExtension = true);
	ENGINE_API static FString UserName();
	ENGINE_API static FString ComputerName();

	/** Ends in "/". */
	ENGINE_API static FString UserSettingsDir();
	/** Returns the user's folder for documents. Ends in "/". */
	ENGINE_API static FString UserDir();
};
