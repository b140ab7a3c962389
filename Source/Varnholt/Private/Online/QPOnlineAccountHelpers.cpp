#include "Online/QPOnlineAccountHelpers.h"

#include "Engine/GameInstance.h"
#include "HAL/PlatformMisc.h"
#include "Misc/App.h"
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

void FQPOnlineAccountHelpers::StoreLastLoginId(const FString& loginId)
{
	FPlatformMisc::SetStoredValue(Store, Section, TEXT("LastLoginId"), loginId);
}
