#pragma once

#include "Containers/String.h"

/** Version that server and client compare before they communicate. */
struct FNetworkVersion
{
	/** Version of the project. Server and client can only connect if they have the same version. */
	ENGINE_API static void SetProjectVersion(const TCHAR* version);
	ENGINE_API static FString GetProjectVersion();
};
