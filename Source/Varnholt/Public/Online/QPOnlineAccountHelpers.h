#pragma once

#include "Online/CoreOnline.h"

/** Remembers on this machine which account was used last, for the next start. Game thread. */
struct VARNHOLT_API FQPOnlineAccountHelpers
{
	/** Of the platform's own service. Invalid, with an error in the log, when there is none. */
	static UE::Online::FAccountId GetLastUsedAccountId(const UObject* worldContext);
	static void SetLastUsedAccountId(const UE::Online::FAccountId& account, const UObject* worldContext);
	/** By which saved games find their owner's folder. */
	static void StoreLastLoginId(const FString& loginId);
};
