#pragma once

#include "Containers/String.h"

/** What server and client compare before they talk. */
struct FNetworkVersion
{
	/** The project's own part: programs with different texts refuse each other. */
	ENGINE_API static void SetProjectVersion(const TCHAR* version);
	ENGINE_API static FString GetProjectVersion();
};
