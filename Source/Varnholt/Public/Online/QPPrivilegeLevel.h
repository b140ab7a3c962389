#pragma once

#include "UObject/ObjectMacros.h"
#include "QPPrivilegeLevel.generated.h"

/**
 * Defines which requests a caller can send to a dedicated server, and how a player has joined. Whether a player has admin rights in the
 * game does not depend on this level, but on AQPGameSession::IsPlayerAdmin.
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
