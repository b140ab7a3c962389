#pragma once

#include "CoreTypes.h"

struct FEngineBuildSettings
{
	static ENGINE_API bool IsInternalBuild();
	static ENGINE_API bool IsSourceDistribution();
};
