#pragma once

#include "HAL/PlatformUserId.h"
#include "Online/CoreOnline.h"

class IOnlineExternalUI;

/**
 * The online service of this platform. The one here knows each person by the name that the host was given ("-Login=NAME"), or else as
 * the user of this one machine, and reaches nobody else.
 */
class ENGINE_API IOnlineSubsystem
{
public:
	/** May be null. */
	static IOnlineSubsystem* Get();
	/** For tests: there is none. */
	static bool bIsAbsent;

	/** Who plays as that user of the platform. */
	UE::Online::FAccountId GetAccountId(FPlatformUserId user) const;
	FString GetNickname(FPlatformUserId user) const;
	/** May be null. */
	IOnlineExternalUI* GetExternalUIInterface() const;
};
