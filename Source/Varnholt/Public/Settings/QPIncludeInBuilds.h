#pragma once

#include "UObject/Class.h"
#include "QPIncludeInBuilds.generated.h"

/** The most public kind of build that contains a piece of content. Players have public builds. */
UENUM(BlueprintType)
enum class EIncludeInBuilds : uint8
{
	IIB_Never = 0,
	IIB_Development = 1,
	IIB_PrivateBuilds = 2,
	IIB_PublicBuilds = 3
};
