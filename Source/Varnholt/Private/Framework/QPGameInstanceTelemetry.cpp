#include "DJSONObject.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPLocalPlayer.h"
#include "HAL/PlatformMisc.h"
#include "Interfaces/IPluginManager.h"
#include "Internationalization/Internationalization.h"
#include "LocalUserInfo.h"
#include "Metrovane.h"
#include "Misc/App.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PackageName.h"
#include "Modules/ModuleManager.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "OnlineUserInfo.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

static FString FindAccount(const UGameInstance& game)
{
	const UNetlaceSubsystem* const online = game.GetSubsystem<UNetlaceSubsystem>();
	const ULocalUserInfo* const user = online ? online->GetNetlaceState()->GetFirstUserInfo() : nullptr;
	const UOnlineUserBackendLink* const link = user ? user->GetPlatformLink() : nullptr;
	return link && link->GetAccountId().IsValid() ? UE::Online::FOnlineIdRegistryRegistry::Get().ToString(link->GetAccountId())
												  : FString();
}

void UQPGameInstance::InitGameAnalytics()
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!settings || !settings->GetBoolOptionValue(TEXT("QP.SendGameplayData")))
	{
		UE_LOG(LogGame, Log, TEXT("Telemetry, disabled, service not started."));
		return;
	}
	UE_LOG(LogGame, Log, TEXT("Telemetry, starting service."));
	FString user;
	FString platform;
	if (Cast<UQPLocalPlayer>(GetFirstGamePlayer()))
	{
		user = FindAccount(*this);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("Telemetry, no local player found."));
	}
	const FString launcher = GLauncherArtifact;
	if (launcher != LAUNCHER_ID_EPIC && launcher != LAUNCHER_ID_STEAM)
	{
		UE_LOG(LogGame, Warning, TEXT("Telemetry, invalid launcher id."));
	}
	else if (user.IsEmpty())
	{
		UE_LOG(LogGame, Warning, TEXT("Telemetry, invalid player id for %s."),
			launcher == LAUNCHER_ID_EPIC ? TEXT("epic") : TEXT("steam"));
	}
	else
	{
		platform = launcher;
	}
	InitTelemetry(TEXT("Quellmoor"), FString::Printf(TEXT("%u"), FProcessFacts::Get().Changelist), platform, user);
}

bool UQPGameInstance::InitTelemetry(
	const FString& product, const FString& version, const FString& platform, const FString& userId)
{
	mTelemetryInstanceObject = UMetrovane::CreateTelemetry(this);
	if (!mTelemetryInstanceObject)
	{
		UE_LOG(LogGame, Warning, TEXT("Telemetry instance could not be created."));
		return false;
	}
	if (platform.IsEmpty() && userId.IsEmpty() && mTelemetryInstanceObject->Start(product, version))
	{
		UE_LOG(LogGame, Log, TEXT("Telemetry instance started without a platform."));
		return true;
	}
	if (!platform.IsEmpty() && !userId.IsEmpty() && mTelemetryInstanceObject->SetOnlinePlatformIdentifier(platform) &&
		mTelemetryInstanceObject->SetOnlinePlatformUserID(userId) && mTelemetryInstanceObject->Start(product, version))
	{
		UE_LOG(LogGame, Log, TEXT("Telemetry instance started with a valid platform '%s'."), *platform);
		return true;
	}
	ShutdownTelemetry();
	return false;
}

void UQPGameInstance::ShutdownTelemetry()
{
	if (mTelemetryInstanceObject)
	{
		mTelemetryInstanceObject = nullptr;
		UE_LOG(LogGame, Log, TEXT("Telemetry instance was shut down successfully."));
	}
}

UMetrovane* UQPGameInstance::GetTelemetryInstanceFromWorld(const UWorld* world)
{
	const UQPGameInstance* const instance = world ? Cast<UQPGameInstance>(world->GetGameInstance()) : nullptr;
	return instance ? instance->mTelemetryInstanceObject.Get() : nullptr;
}

bool UQPGameInstance::IsModLoaderLoaded() const
{
	return !mModLoaderModule.IsNone() && FModuleManager::Get().IsModuleLoaded(mModLoaderModule);
}

void UQPGameInstance::SubmitModTelemetry() const
{
	if (mTelemetryInstanceObject)
	{
		mTelemetryInstanceObject->SetStateBoolean(TEXT("using_mods"), IsModLoaderLoaded());
	}
}

void UQPGameInstance::SubmitNetModeTelemetry(UWorld* world)
{
	if (UMetrovane* const telemetry = GetTelemetryInstanceFromWorld(world))
	{
		static const TMap<ENetMode, const TCHAR*> names = {{NM_Standalone, TEXT("standalone")},
			{NM_DedicatedServer, TEXT("dedicated server")}, {NM_ListenServer, TEXT("listen server")},
			{NM_Client, TEXT("client")}};
		const TCHAR* const* const name = names.Find(world->GetNetMode());
		telemetry->SetStateString(TEXT("mp_state"), name ? *name : TEXT("NULL"));
	}
}

void UQPGameInstance::SubmitGameStartTelemetry() const
{
	UDJSONObject* const event = mTelemetryInstanceObject ? UDJSONObject::CreateJSONObject(GetWorld()) : nullptr;
	if (event)
	{
		const FInternationalization& languages = FInternationalization::Get();
		const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
		const FIntPoint screen = settings ? settings->GetScreenResolution() : FIntPoint::ZeroValue;
		event->AddStringField(TEXT("os_language"), languages.GetDefaultLanguage()->GetName());
		event->AddStringField(TEXT("game_language"), languages.GetCurrentLanguage()->GetName());
		event->AddStringField(TEXT("cpu"), FPlatformMisc::GetCPUBrand());
		event->AddStringField(TEXT("gpu"), FPlatformMisc::GetPrimaryGPUBrand());
		event->AddStringField(
			TEXT("screen_res"), settings ? FString::Printf(TEXT("%ix%i"), screen.X, screen.Y) : FString(TEXT("NULL")));
		mTelemetryInstanceObject->SubmitJSONObject(TEXT("game_start"), event);
	}
}

bool UQPGameInstance::FindModPackages()
{
	TArray<FString> roots;
	FPackageName::QueryRootContentPaths(roots);
	roots.RemoveAll(
		[](const FString& root) { return root == TEXT("/Engine/") || root == TEXT("/Game/") || root == TEXT("/Paper2D/"); });
	ModPackages.Empty();
	for (const FString& root : roots)
	{
		FQPModPackage& package = ModPackages.AddDefaulted_GetRef();
		package.ModPath = FName(*root);
		for (const TSharedRef<IPlugin>& plugin : IPluginManager::Get().GetEnabledPlugins())
		{
			if (plugin->GetMountedAssetPath() == root)
			{
				UE_LOG(LogTemp, Log, TEXT("Modname %s"), *root);
				package.Author = plugin->GetDescriptor().CreatedBy;
				package.Version = plugin->GetDescriptor().VersionName;
				package.Description = plugin->GetDescriptor().Description;
			}
		}
	}
	return !ModPackages.IsEmpty();
}
