#include "Online/QPOnlineAccountHelpers.h"

#include "Engine/GameInstance.h"
#include "HAL/PlatformMisc.h"
#include "Internationalization/Regex.h"
#include "Misc/App.h"
#include "Misc/CoreGlobals.h"
#include "Misc/HexNumber.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "OnlineBackend.h"
#include "VarnholtLog.h"

using UE::Online::FAccountId;
using UE::Online::FOnlineIdRegistryRegistry;

static const FString Store(TEXT("Zelvar Rusk Team"));
static const FString Section(TEXT("Varnholt"));

static const UOnlineBackend* GetPlatformBackend(const UGameInstance* game)
{
	const UNetlaceSubsystem* const online = UGameInstance::GetSubsystem<UNetlaceSubsystem>(game);
	return online ? online->GetNetlaceState()->GetPlatformBackend() : nullptr;
}

static FString GetKey(const UOnlineBackend* backend)
{
	return FString::Printf(TEXT("%s_LastUsedAccountId"), *backend->GetBackendName());
}

FAccountId FQPOnlineAccountHelpers::GetLastUsedAccountId(const UGameInstance* game)
{
	const UOnlineBackend* const backend = GetPlatformBackend(game);
	if (!backend)
	{
		UE_LOG(LogGame, Error,
			TEXT("Failed to retrieve the last used account id since online integration has no platform backend defined."));
		return FAccountId();
	}
	FString text;
	if (!FPlatformMisc::GetStoredValue(Store, Section, GetKey(backend), text))
	{
		UE_LOG(LogGame, Log, TEXT("Failed to retrieve the last used account id for platform %s"), *backend->GetBackendName());
		return FAccountId();
	}
	const TArray<uint8> bytes = HexToBytes(text);
	return FOnlineIdRegistryRegistry::Get().ToAccountId(backend->GetOnlineServicesType(), bytes);
}

void FQPOnlineAccountHelpers::SetLastUsedAccountId(const FAccountId& account, const UGameInstance* game)
{
	const UOnlineBackend* const backend = GetPlatformBackend(game);
	if (!backend)
	{
		UE_LOG(LogGame, Error,
			TEXT("Failed to persist the last used account since online integration has no platform backend defined."));
		return;
	}
	const TArray<uint8> bytes = FOnlineIdRegistryRegistry::Get().ToReplicationData(account);
	if (!FPlatformMisc::SetStoredValue(Store, Section, GetKey(backend), BytesToHexLower(bytes.GetData(), bytes.Num())))
	{
		UE_LOG(LogGame, Error, TEXT("Failed to persist the last used account id for platform %s"),
			*FProcessFacts::Get().CustomConfig);
	}
}

// Last login per store

static const TCHAR* const AnyStoreKey = TEXT("LastLoginId");
static const TCHAR* const EpicKey = LAUNCHER_ID_EPIC TEXT("_LastLoginId");
static const TCHAR* const SteamKey = LAUNCHER_ID_STEAM TEXT("_LastLoginId");

/** Last login ids, cached by StoreLastLoginId and GetLastLoginId. Empty before the first call. */
static FString CachedLastRegisteredEpicId;
static FString CachedLastRegisteredSteamId;

static bool IsMadeFor(const TCHAR* store)
{
	return FProcessFacts::Get().CustomConfig == store;
}

static bool Matches(const TCHAR* pattern, const FString& text)
{
	return FRegexMatcher(FRegexPattern(pattern), text).FindNext();
}

bool FQPOnlineAccountHelpers::IsEpicAccountIdString(const FString& text)
{
	return Matches(TEXT("^[0-9a-f]{32}$"), text);
}

bool FQPOnlineAccountHelpers::IsSteamAccountIdString(const FString& text)
{
	return Matches(TEXT("^[0-9]{17}$"), text);
}

void FQPOnlineAccountHelpers::StoreLastLoginId(const FString& loginId)
{
	if (IsMadeFor(TEXT("EGS")))
	{
		CachedLastRegisteredEpicId = loginId;
		FPlatformMisc::SetStoredValue(Store, Section, EpicKey, loginId);
	}
	else if (IsMadeFor(TEXT("Steam")))
	{
		FString oldId;
		if (!FPlatformMisc::GetStoredValue(Store, Section, EpicKey, oldId) &&
			FPlatformMisc::GetStoredValue(Store, Section, AnyStoreKey, oldId) && IsEpicAccountIdString(oldId))
		{
			UE_LOG(LogGame, Log, TEXT("EPIC_LASTLOGIN_KEY absent. Migrating old GENERIC_LASTLOGIN_KEY to EPIC_LASTLOGIN_KEY"));
			FPlatformMisc::SetStoredValue(Store, Section, EpicKey, oldId);
		}
		CachedLastRegisteredSteamId = loginId;
		FPlatformMisc::SetStoredValue(Store, Section, SteamKey, loginId);
	}
	FPlatformMisc::SetStoredValue(Store, Section, AnyStoreKey, loginId);
}

bool FQPOnlineAccountHelpers::GetLastLoginId(FString& out_loginId)
{
	const bool isEpic = IsMadeFor(TEXT("EGS"));
	if (!isEpic && !IsMadeFor(TEXT("Steam")))
	{
		out_loginId.Empty();
		FPlatformMisc::GetStoredValue(Store, Section, AnyStoreKey, out_loginId);
		return false;
	}
	FString& cachedId = isEpic ? CachedLastRegisteredEpicId : CachedLastRegisteredSteamId;
	if (cachedId.IsEmpty())
	{
		FString id;
		if (FPlatformMisc::GetStoredValue(Store, Section, isEpic ? EpicKey : SteamKey, id))
		{
			FPlatformMisc::SetStoredValue(Store, Section, AnyStoreKey, id);
			cachedId = id;
		}
		else if (FPlatformMisc::GetStoredValue(Store, Section, AnyStoreKey, id) &&
				 (isEpic ? IsEpicAccountIdString(id) : IsSteamAccountIdString(id)))
		{
			UE_CLOG(isEpic, LogGame, Log, TEXT("Registry CachedLastRegisteredEpicId [Copied from Generic]: %s"), *id);
			StoreLastLoginId(id);
		}
	}
	out_loginId = cachedId;
	return !cachedId.IsEmpty();
}
