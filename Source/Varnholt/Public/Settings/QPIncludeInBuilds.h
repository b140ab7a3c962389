#pragma once

#include "UObject/Class.h"
#include "QPIncludeInBuilds.generated.h"

/** From which builds on something of the content is there. Players have public ones. */
UENUM(BlueprintType)
enum class EIncludeInBuilds : uint8
{
	IIB_Never = 0,
	IIB_Development = 1,
	IIB_PrivateBuilds = 2,
	IIB_PublicBuilds = 3
};
