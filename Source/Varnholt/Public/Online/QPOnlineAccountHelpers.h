#pragma once

#include "Online/CoreOnline.h"

class UGameInstance;

/** Remembers on this machine which account was used last, for the next start. Game thread. */
struct VARNHOLT_API FQPOnlineAccountHelpers
{
	/** Of the platform's own service. Invalid, with an error in the log, when there is none. */
	static UE::Online::FAccountId GetLastUsedAccountId(const UGameInstance* game);
	static void SetLastUsedAccountId(const UE::Online::FAccountId& account, const UGameInstance* game);
	/** By which saved games find their owner's folder. Each store that the game is made for remembers its own. */
	static void StoreLastLoginId(const FString& loginId);
	/** False when nobody is known, and in builds for no store: those keep all saves together. */
	static bool GetLastLoginId(FString& out_loginId);

	static bool IsEpicAccountIdString(const FString& text);
	static bool IsSteamAccountIdString(const FString& text);
};
