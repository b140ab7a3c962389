#pragma once

#include "UObject/ObjectMacros.h"
#include "QPPrivilegeLevel.generated.h"

/** What somebody may do on a dedicated server. */
UENUM(BlueprintType)
enum class EPrivilegeLevel : uint8
{
	/** Not on a dedicated server at all. */
	None,
	NotAuthenticated,
	Client,
	Administrator,
	InitialAdmin,
	APIToken
};
