#include "Settings/QPGameUserSettings.h"

#include "Camera/PlayerCameraManager.h"
#include "Character/QPCameraModifierLimitFOV.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/CoreDelegates.h"
#include "Settings/QPFactorySettings.h"
#include "Settings/QPOptionsLibrary.h"
#include "VarnholtLog.h"

static const TCHAR* const FirstPersonFOVOption = TEXT("QP.FirstPersonFOVModifier");

UQPGameUserSettings* UQPGameUserSettings::GetQPGameUserSettings()
{
	return GEngine ? Cast<UQPGameUserSettings>(GEngine->GetGameUserSettings()) : nullptr;
}

void UQPGameUserSettings::LoadSettings(bool)
{
	Super::LoadSettings(false);
	if (!HasInitialized())
	{
		FCoreDelegates::OnPreExit.AddUObject(this, &ThisClass::OnExitToDesktop);
		FCoreUObjectDelegates::PreLoadMap.AddWeakLambda(this, [this](const FString&) { OnExitToMainMenu(); });
		InitUserSettings();
	}
}

void UQPGameUserSettings::InitUserSettings()
{
	UE_LOG(LogUserSetting, Log, TEXT("Initializing user settings"));
	PreSetup();
	UQPOptionsLibrary::GatherUserSettings(this, mUserSettings);
	InitSavedValues();
	ResetLanguageToPrimary();
	SubscribeToOptionUpdate(FirstPersonFOVOption, FOnOptionUpdated::CreateWeakLambda(this,
													  [this](const FString&, const FVariant&)
													  {
														  for (const FWorldContext& context : GEngine->GetWorldContexts())
														  {
															  UpdateFOVScalingForWorld(context.World());
														  }
													  }));
	mOnUserSettingsInitialized.Broadcast();
}

void UQPGameUserSettings::PreSetup()
{
	const auto forget = [this](const TCHAR* id, int32 value)
	{
		if (mIntValues.Contains(id) && mIntValues[id] == value)
		{
			mIntValues.Remove(id);
		}
	};
	forget(TEXT("QP.VideoQuality"), 4);
	forget(TEXT("sg.GlobalIlluminationQuality"), 0);
	mIntValues.Remove(TEXT("ZRT.EnableSSR"));
}

void UQPGameUserSettings::InitSavedValues()
{
	const auto restore = [this](const FString& id, const FVariant& value)
	{
		UQPUserSettingApplyType* const setting = FindUserSetting(id);
		// The file is the player's to edit.
		if (setting && (setting->GetAppliedValue().IsEmpty() || setting->GetAppliedValue().GetType() == value.GetType()))
		{
			setting->ForceSetValue(value, true);
			setting->MarkDirty();
		}
	};
	for (const TPair<FString, int32>& saved : mIntValues)
	{
		const UQPUserSettingApplyType* const setting = FindUserSetting(saved.Key);
		const bool isBool = setting && setting->GetAppliedValue().GetType() == EVariantTypes::Bool;
		restore(saved.Key, isBool ? FVariant(saved.Value != 0) : FVariant(saved.Value));
	}
	for (const TPair<FString, float>& saved : mFloatValues)
	{
		restore(saved.Key, FVariant(saved.Value));
	}
}

void UQPGameUserSettings::SaveSettings()
{
	TakeValuesToSave();
	Super::SaveSettings();
}

bool UQPGameUserSettings::TakeValuesToSave()
{
	if (!HasInitialized())
	{
		return false;
	}
	TMap<FString, int32> ints;
	TMap<FString, float> floats;
	ForEachSetting(
		[&](const UQPUserSettingApplyType& setting)
		{
			const FVariant value = setting.GetValueToSave();
			switch (value.GetType())
			{
			case EVariantTypes::Bool:
				ints.Add(setting.GetId(), value.GetValue<bool>());
				break;
			case EVariantTypes::Int32:
				ints.Add(setting.GetId(), value.GetValue<int32>());
				break;
			case EVariantTypes::Float:
				floats.Add(setting.GetId(), value.GetValue<float>());
				break;
			default:
				break;
			}
		});
	const bool isChanged = !ints.OrderIndependentCompareEqual(mIntValues) || !floats.OrderIndependentCompareEqual(mFloatValues);
	mIntValues = MoveTemp(ints);
	mFloatValues = MoveTemp(floats);
	return isChanged;
}

void UQPGameUserSettings::ApplySettings(bool checkForCommandLineOverrides)
{
	if (HasInitialized())
	{
		ApplyNonResolutionSettings();
		IQPOptionInterfaceImpl::ApplyChanges();
		ApplyResolutionSettings(checkForCommandLineOverrides);
		SaveSettings();
	}
}

void UQPGameUserSettings::SetPreferredNetlaceMode(ENetlaceMode mode)
{
	mPreferredNetlaceMode = mode;
	SaveSettings();
	OnNetlaceModeChangedDelegate.Broadcast(mode);
}

void UQPGameUserSettings::ToggleFullscreenMode()
{
	constexpr int32 WholeScreen = 0;
	constexpr int32 Window = 2;
	FullscreenMode = FullscreenMode == Window ? WholeScreen : Window;
	ApplyResolutionSettings(true);
	ConfirmVideoMode();
}

bool UQPGameUserSettings::IsInMainMenu() const
{
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		const UWorld* const world = context.World();
		const AQPGameMode* const gameMode = world ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
		if (gameMode && !gameMode->IsMainMenuGameMode())
		{
			return false;
		}
	}
	return true;
}

void UQPGameUserSettings::GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const
{
	out_userSettings.Empty(mUserSettings.Num());
	for (const TPair<FString, TObjectPtr<UQPUserSettingApplyType>>& setting : mUserSettings)
	{
		out_userSettings.Add(setting.Value);
	}
}

UQPUserSettingApplyType* UQPGameUserSettings::FindUserSetting(const FString& id) const
{
	return mUserSettings.FindRef(id);
}

void UQPGameUserSettings::OnExitToMainMenu()
{
	ForEachSetting([](UQPUserSettingApplyType& setting) { setting.OnPreSessionRestart(); });
	if (TakeValuesToSave())
	{
		Super::SaveSettings();
	}
}

void UQPGameUserSettings::OnExitToDesktop()
{
	OnExitToMainMenu();
	ForEachSetting([](UQPUserSettingApplyType& setting) { setting.OnPreRestartGame(); });
	ResetLanguageToPrimary();
}

void UQPGameUserSettings::GetOptionsDebugData(TArray<FString>& out_debugData) const
{
	ForEachSetting(
		[&](const UQPUserSettingApplyType& setting)
		{
			const int32* const savedInt = mIntValues.Find(setting.GetId());
			const float* const savedFloat = mFloatValues.Find(setting.GetId());
			if (setting.GetValueToSave().IsEmpty() && !setting.HasPendingChanges() && setting.IsDefaultValueApplied() &&
				!savedInt && !savedFloat)
			{
				return;
			}
			setting.GetDebugData(out_debugData);
			out_debugData.Last() += savedInt ? FString::Printf(TEXT(" | Saved int value: %d"), *savedInt) : FString();
			out_debugData.Last() += savedFloat ? FString::Printf(TEXT(" | Saved float value: %f"), *savedFloat) : FString();
		});
}

void UQPGameUserSettings::DumpDynamicOptionsSettings() const
{
	TArray<FString> lines;
	GetOptionsDebugData(lines);
	for (const FString& line : lines)
	{
		UE_LOG(LogGame, Log, TEXT("%s"), *line);
	}
}

void UQPGameUserSettings::CVarSinkHandler()
{
	// Before the first use there is nothing to bring up to date.
	UQPGameUserSettings* const settings = GEngine ? Cast<UQPGameUserSettings>(GEngine->GameUserSettings.Get()) : nullptr;
	bool isChanged = false;
	if (settings)
	{
		settings->ForEachSetting(
			[&isChanged](UQPUserSettingApplyType& setting) { isChanged |= setting.CheckCvarValueForUpdates(); });
	}
	if (isChanged)
	{
		settings->SaveSettings();
	}
}

// The player's own keys.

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

// Languages.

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
		UQPBlueprintFunctionLibrary::ChangeLanguage(mSecondaryLanguage);
	}
}

void UQPGameUserSettings::UpdateFOVScalingForWorld(UWorld* world) const
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	UMaterialParameterCollectionInstance* const parameters =
		world && settings ? world->GetParameterCollectionInstance(settings->mPaniniProjectionCollection) : nullptr;
	if (!parameters)
	{
		return;
	}
	float scaling = GetFloatOptionValue(FirstPersonFOVOption);
	for (const APlayerController* const player : TActorRange<APlayerController>(world))
	{
		if (player->IsLocalController() && player->PlayerCameraManager)
		{
			player->PlayerCameraManager->ForEachCameraModifier(
				[&scaling](const UCameraModifier* modifier)
				{
					const UQPCameraModifierLimitFOV* const limit = Cast<UQPCameraModifierLimitFOV>(modifier);
					scaling = limit ? limit->ModifyFOVScaling(scaling) : scaling;
					return true;
				});
		}
	}
	parameters->SetScalarParameterValue(TEXT("Scale"), scaling);
}
