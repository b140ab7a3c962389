#pragma once

#include "Containers/String.h"

/** Version that server and client compare before they communicate. */
struct FNetworkVersion
{
	/** Version of the project. Programs with different versions refuse each other. */
	ENGINE_API static void SetProjectVersion(const TCHAR* version);
	ENGINE_API static FString GetProjectVersion();
};
