#pragma once

#include "UObject/ObjectMacros.h"
#include "QPPrivilegeLevel.generated.h"

/**
 * Defines what a caller can request from a dedicated server, and how a player joined. What players are allowed to do is decided by
 * AQPGameSession::IsPlayerAdmin instead.
 */
UENUM(BlueprintType)
enum class EPrivilegeLevel : uint8
{
	/** Not connected to a dedicated server. */
	None,
	NotAuthenticated,
	Client,
	Administrator,
	InitialAdmin,
	APIToken
};
