#pragma once

#include "Online/CoreOnline.h"

class UGameInstance;

/** Stores on this computer which account was used last, for the next start. Game thread only. */
struct VARNHOLT_API FQPOnlineAccountHelpers
{
	/**
	 * Returns the account last used with the platform's own service. If there is no such service, logs an error and returns an invalid id.
	 */
	static UE::Online::FAccountId GetLastUsedAccountId(const UGameInstance* game);
	static void SetLastUsedAccountId(const UE::Online::FAccountId& account, const UGameInstance* game);
	/** Stores the login ID, which determines the folder for saves. Builds for different online shops store separate IDs. */
	static void StoreLastLoginId(const FString& loginId);
	/** Returns false if no login is known. Always false in builds without an online store, which use one save folder. */
	static bool GetLastLoginId(FString& out_loginId);

	static bool IsEpicAccountIdString(const FString& text);
	static bool IsSteamAccountIdString(const FString& text);
};
