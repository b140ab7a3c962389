#pragma once

#include "UObject/ObjectMacros.h"
#include "QPPrivilegeLevel.generated.h"

/** What tools may ask a dedicated server, and as what players came in: what these may do, AQPGameSession::IsPlayerAdmin says. */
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
