#pragma once

#include "HAL/PlatformUserId.h"
#include "Online/CoreOnline.h"

class IOnlineExternalUI;

/**
 * Online service that this platform uses. It does not connect to any server. Players are identified by the name on the command line
 * ("-Login=NAME"). If there is none, they are identified by the name of the computer's user.
 */
class ENGINE_API IOnlineSubsystem
{
public:
	/** Returns null if there is no online service. */
	static IOnlineSubsystem* Get();
	/** Tests set this variable to true to simulate a platform without an online service. */
	static bool bIsAbsent;

	UE::Online::FAccountId GetAccountId(FPlatformUserId user) const;
	FString GetNickname(FPlatformUserId user) const;
	/** Returns the object that shows web pages to the player. */
	IOnlineExternalUI* GetExternalUIInterface() const;
};
