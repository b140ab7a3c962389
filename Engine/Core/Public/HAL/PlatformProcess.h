#pragma once

#include "CoreTypes.h"

class FString;

/** This process as the system sees it. */
struct FPlatformProcess
{
	/** Really sleeps: for background threads that look at something again and again. */
	ENGINE_API static void Sleep(float seconds);

	/** Where the running program lies. */
	ENGINE_API static FString ExecutablePath();
	/** The name of the running program, without its folder. */
	ENGINE_API static FString ExecutableName(bool removeExtension = true);
	ENGINE_API static FString UserName();
	ENGINE_API static FString ComputerName();

	/** Where programs keep settings of this user, and where the user keeps documents. Both end in "/". */
	ENGINE_API static FString UserSettingsDir();
	ENGINE_API static FString UserDir();
};
