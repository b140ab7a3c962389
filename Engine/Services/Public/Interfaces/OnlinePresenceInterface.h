#pragma once

#include "Containers/Map.h"
#include "Misc/Variant.h"

/** What somebody's friends see. */
struct FOnlineUserPresenceStatus
{
	FString StatusStr;
	TMap<FString, FVariant> Properties;
};

/** Whether and how somebody is online. */
struct FOnlineUserPresence
{
	FOnlineUserPresenceStatus Status;
	bool bIsOnline = false;
	bool bIsPlaying = false;
};
