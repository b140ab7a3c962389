#pragma once

#include "CoreTypes.h"

/** How the engine was built. */
struct FEngineBuildSettings
{
	static ENGINE_API bool IsInternalBuild();
	static ENGINE_API bool IsSourceDistribution();
};
