#pragma once

#include "UObject/Class.h"
#include "QPIncludeInBuilds.generated.h"

/**
 * Most public kind of game build that still contains a piece of content, for example a schematic. The builds that players get are public
 * builds.
 */
UENUM(BlueprintType)
enum class EIncludeInBuilds : uint8
{
	IIB_Never = 0,
	IIB_Development = 1,
	IIB_PrivateBuilds = 2,
	IIB_PublicBuilds = 3
};
