#include "AkGameplayStatics.h"
#include "Engine/Engine.h"
#include "Engine/NetDriver.h"
#include "Engine/Player.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/GameNetworkManager.h"
#include "Materials/MaterialParameterCollection.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/Parse.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPOptionsSettings.h"
#include "VarnholtLog.h"

// Sound options. An option "RTPC.Name" sets the parameter "Name" of all sounds.

static const TCHAR* const AudioPrefix = TEXT("RTPC.");

static void SetSoundParameter(const FString& name, float value)
{
	UAkGameplayStatics::SetGlobalRTPCValue(nullptr, value, 0, name);
}

void UQPGameUserSettings::SetupAudioSettingBindings()
{
	ForEachSetting(
		[this](const UQPUserSettingApplyType& setting)
		{
			if (setting.GetId().StartsWith(AudioPrefix))
			{
				SetupAudioOption(setting.GetId());
			}
		});
}

void UQPGameUserSettings::SetupAudioOption(const FString& id)
{
	mAudioOptions.AddUnique(id);
	FOptionUpdated handler;
	handler.BindUFunction(this, TEXT("UpdateAudioOption"));
	SubscribeToDynamicOptionUpdate(id, handler);
	UpdateAudioOption(id);
}

void UQPGameUserSettings::UpdateAudioOption(FString cvar)
{
	const FVariant value = GetOptionValue(cvar);
	float strength = 0.f;
	switch (value.GetType())
	{
	case EVariantTypes::Bool:
		strength = value.GetValue<bool>() ? 1.f : 0.f;
		break;
	case EVariantTypes::Float:
		strength = value.GetValue<float>();
		break;
	case EVariantTypes::Int32:
		strength = float(value.GetValue<int32>());
		break;
	default:
		UE_LOG(LogUserSetting, Error,
			TEXT("RTPC option '%s' has unsupported Type '%d'. Only Float, Int32 and Bool option types are supported for RTPC "
				 "options."),
			*cvar, int32(value.GetType()));
		return;
	}
	cvar.RemoveFromStart(AudioPrefix);
	SetSoundParameter(cvar, strength);
}

void UQPGameUserSettings::OnArachnophobiaModeUpdated(FString cvar)
{
	const bool isOn = GetBool(*cvar);
	OnArachnophobiaModeChangedDelegate.Broadcast(isOn);
	SetSoundParameter(TEXT("RTPC_ArachnophobiaMode"), isOn ? 1.f : 0.f);
}

// Network quality. The chosen quality preset sets the bandwidth limits in the configuration of several classes.

namespace
{
	struct FNetworkTarget
	{
		const TCHAR* Description;
		TArray<const TCHAR*> Keys;
		TArray<const TCHAR*> Sections;
		const FString& File;
	};

	const FNetworkTarget* FindNetworkTarget(const FString& key)
	{
		static const FNetworkTarget targets[] = {{TEXT("Player"), {TEXT("ConfiguredInternetSpeed"), TEXT("ConfiguredLanSpeed")},
													 {TEXT("/Script/Engine.Player")}, GEngineIni},
			// Sets the values for the network drivers of all online services, and for Engine.NetDriver, which is used without a service.
			{TEXT("NetDriver"), {TEXT("MaxClientRate"), TEXT("MaxInternetClientRate")},
				{TEXT("/Script/OnlineSubsystemUtils.IpNetDriver"), TEXT("/Script/SocketSubsystemEOS.NetDriverEOSBase"),
					TEXT("/Script/SteamSockets.SteamSocketsNetDriver"), TEXT("/Script/Engine.NetDriver")},
				GEngineIni},
			{TEXT("GameNetworkManager"), {TEXT("TotalNetBandwidth"), TEXT("MaxDynamicBandwidth"), TEXT("MinDynamicBandwidth")},
				{TEXT("/Script/Engine.GameNetworkManager")}, GGameIni}};
		for (const FNetworkTarget& target : targets)
		{
			if (target.Keys.ContainsByPredicate([&key](const TCHAR* known) { return key == known; }))
			{
				return &target;
			}
		}
		return nullptr;
	}
}

void UQPGameUserSettings::OnNetworkQualityUpdated(FString)
{
	RefreshNetworkQualityValues();
}

void UQPGameUserSettings::RefreshNetworkQualityValues()
{
	TArray<FString> lines;
	GConfig->GetSection(*FString::Printf(TEXT("NetworkQuality@%d"), GetInt(TEXT("QP.NetworkQuality"))), lines, GScalabilityIni);
	if (lines.IsEmpty())
	{
		return;
	}
	for (const FString& line : lines)
	{
		FString key;
		FString text;
		const FNetworkTarget* const target = line.Split(TEXT("="), &key, &text) ? FindNetworkTarget(key) : nullptr;
		if (!target)
		{
			UE_LOG(LogConfig, Warning, TEXT("Couldn't udpate network quality value: (%s)"), *line);
			continue;
		}
		const int32 value = FCString::Atoi(*text);
		for (const TCHAR* const section : target->Sections)
		{
			GConfig->SetInt(section, *key, value, target->File);
		}
		UE_LOG(LogConfig, Verbose, TEXT("Set %s value %s - %d"), target->Description, *key, value);
	}
	GetMutableDefault<UPlayer>()->ReloadConfig();
	GetMutableDefault<UNetDriver>()->ReloadConfig();
	GetMutableDefault<AGameNetworkManager>()->ReloadConfig();
}

// Languages

void UQPGameUserSettings::SetPrimaryLanguage(const FString& language)
{
	mPrimaryLanguage = language;
	ResetLanguageToPrimary();
}

void UQPGameUserSettings::ResetLanguageToPrimary()
{
	if (!mPrimaryLanguage.IsEmpty() &&
		!mPrimaryLanguage.Equals(UQPBlueprintFunctionLibrary::GetLanguage(), ESearchCase::IgnoreCase))
	{
		UQPBlueprintFunctionLibrary::ChangeLanguage(mPrimaryLanguage);
	}
}

void UQPGameUserSettings::QuickSwitchLanguage()
{
	const bool isSecondary = mSecondaryLanguage.Equals(UQPBlueprintFunctionLibrary::GetLanguage(), ESearchCase::IgnoreCase);
	if (!GetBoolOptionValue(TEXT("QP.EnableQuickSwitchLanguage")) || mSecondaryLanguage.IsEmpty())
	{
		return;
	}
	if (isSecondary)
	{
		ResetLanguageToPrimary();
	}
	else
	{
		if (mPrimaryLanguage.IsEmpty())
		{
			// The player has never chosen a language, so the game still uses the language of the system.
			mPrimaryLanguage = UQPBlueprintFunctionLibrary::GetLanguage();
		}
		UQPBlueprintFunctionLibrary::ChangeLanguage(mSecondaryLanguage);
	}
}

// Colors of building previews

UMaterialParameterCollection* UQPGameUserSettings::GetHologramMaterialCollectionAsset() const
{
	return UQPOptionsSettings::Get()->mHologramColourParameterCollection.LoadSynchronous();
}

void UQPGameUserSettings::ApplyHologramColoursToCollectionParameterInstance(UObject* worldContext)
{
	UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	const UMaterialParameterCollection* const collection = world ? GetHologramMaterialCollectionAsset() : nullptr;
	UMaterialParameterCollectionInstance* const parameters =
		collection ? world->GetParameterCollectionInstance(collection) : nullptr;
	if (parameters)
	{
		const auto set = [parameters](const TCHAR* name, const FVector& colour)
		{ parameters->SetVectorParameterValue(name, FLinearColor(float(colour.X), float(colour.Y), float(colour.Z), 1.f)); };
		set(TEXT("HologramBuildColour"), mBuildHologramColour);
		set(TEXT("DismantleHologramColour"), mDismantleHologramColour);
		set(TEXT("InvalidPlacementHologramColour"), mInvalidPlacementHologramColour);
		set(TEXT("HologramSoftClearance"), mSoftClearanceHologramColour);
	}
}

// Keys that the player has assigned

void UQPGameUserSettings::AddPlayerMappedKey(const FQPCustomInputActionMapping& mapping)
{
	FQPCustomInputActionMapping* const known = mPlayerMappedKeys.FindByPredicate(
		[&mapping](const FQPCustomInputActionMapping& candidate) { return candidate.ActionName == mapping.ActionName; });
	(known ? *known : mPlayerMappedKeys.AddDefaulted_GetRef()) = mapping;
}

bool UQPGameUserSettings::GetPlayerMappedKey(FName actionName, FQPCustomInputActionMapping& out_mapping) const
{
	const FQPCustomInputActionMapping* const known = mPlayerMappedKeys.FindByPredicate(
		[actionName](const FQPCustomInputActionMapping& candidate) { return candidate.ActionName == actionName; });
	if (known)
	{
		out_mapping = *known;
	}
	return known != nullptr;
}

// Online play and first launch

void UQPGameUserSettings::SetPreferredNetlaceMode(ENetlaceMode mode)
{
	mPreferredNetlaceMode = mode;
	SaveSettings();
	OnNetlaceModeUpdated();
}

bool UQPGameUserSettings::ShouldShowFirstLaunchPopUpScreen() const
{
	static const bool isForced = FParse::Param(FCommandLine::Get(), TEXT("ShowFirstLaunchPopup"));
	return isForced || !mDismissedFirstLaunchPopupScreen;
}

void UQPGameUserSettings::MarkFirstLaunchPopUpScreenAccepted()
{
	mDismissedFirstLaunchPopupScreen = true;
	SaveSettings();
}
