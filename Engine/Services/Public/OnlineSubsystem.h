#pragma once

#include "HAL/PlatformUserId.h"
#include "Online/CoreOnline.h"

class IOnlineExternalUI;

/**
 * Online service of this platform. It identifies a person by the name on the command line ("-Login=NAME"), otherwise by the
 * user of this computer, and makes no connections.
 */
class ENGINE_API IOnlineSubsystem
{
public:
	/** May be null. */
	static IOnlineSubsystem* Get();
	/** For tests: true if there is no online service. */
	static bool bIsAbsent;

	/** Returns the account of a local user. */
	UE::Online::FAccountId GetAccountId(FPlatformUserId user) const;
	FString GetNickname(FPlatformUserId user) const;
	/** May be null. */
	IOnlineExternalUI* GetExternalUIInterface() const;
};
