#include "Settings/QPGameUserSettings.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/InputSettings.h"
#include "HAL/IConsoleManager.h"
#include "Misc/App.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "Modules/ModuleManager.h"
#include "SceneUtils.h"
#include "Settings/QPOptionsLibrary.h"
#include "Settings/QPOptionsSettings.h"
#include "Settings/QPUserSetting.h"
#include "VarnholtLog.h"

UQPGameUserSettings* UQPGameUserSettings::GetQPGameUserSettings()
{
	return GEngine ? Cast<UQPGameUserSettings>(GEngine->GetGameUserSettings()) : nullptr;
}

int32 UQPGameUserSettings::GetInt(const TCHAR* id, int32 otherwise) const
{
	return GetOptionValue(id).GetValueOr<int32>(otherwise);
}

bool UQPGameUserSettings::GetBool(const TCHAR* id) const
{
	return GetOptionValue(id).GetValueOr<bool>(false);
}

void UQPGameUserSettings::SetCvarValue(const TCHAR* cvar, int32 value)
{
	if (IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(cvar))
	{
		variable->Set(value, ECVF_SetByMask);
	}
}

UWorld* UQPGameUserSettings::GetGameWorld()
{
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		if (context.World() && context.World()->IsGameWorld())
		{
			return context.World();
		}
	}
	return nullptr;
}

// Initialization

void UQPGameUserSettings::LoadSettings(bool)
{
	Super::LoadSettings(false);
	if (IsRunningCommandlet())
	{
		return;
	}
	if (!HasInitialized())
	{
		FCoreDelegates::OnPreExit.RemoveAll(this);
		FCoreDelegates::OnPreExit.AddUObject(this, &ThisClass::OnExitToDesktop);
		FCoreUObjectDelegates::PreLoadMap.RemoveAll(this);
		FCoreUObjectDelegates::PreLoadMap.AddWeakLambda(this, [this](const FString&) { OnExitToMainMenu(); });
	}
	TryInitUserSettings();
}

void UQPGameUserSettings::TryInitUserSettings()
{
	// Only the module of an upscaler can tell whether the upscaler works on this computer.
	if (AwaitModuleLoadIfNeeded(TEXT("DLSS")) && AwaitModuleLoadIfNeeded(TEXT("XeSSPlugin")) &&
		AwaitModuleLoadIfNeeded(TEXT("XeSSBlueprint")))
	{
		InitUserSettings();
	}
}

bool UQPGameUserSettings::AwaitModuleLoadIfNeeded(FName moduleName)
{
	FModuleManager& modules = FModuleManager::Get();
	if (modules.IsModuleLoaded(moduleName))
	{
		return true;
	}
	if (!mModulesChangedHandle.IsValid())
	{
		mModulesChangedHandle = modules.OnModulesChanged().AddUObject(this, &ThisClass::OnModuleChanged);
		UE_LOG(LogUserSetting, Log,
			TEXT("%s is supported but not loaded, waiting for the module to be loaded before initializing user settings"),
			*moduleName.ToString());
	}
	return false;
}

void UQPGameUserSettings::OnModuleChanged(FName moduleName, EModuleChangeReason reason)
{
	const bool isUpscaler = moduleName == TEXT("DLSS") || moduleName == TEXT("XeSSPlugin") || moduleName == TEXT("XeSSBlueprint");
	if (isUpscaler && reason == EModuleChangeReason::ModuleLoaded)
	{
		TryInitUserSettings();
		UE_LOG(LogUserSetting, Log, TEXT("%s module was loaded, initializing user settings"), *moduleName.ToString());
	}
}

void UQPGameUserSettings::InitUserSettings()
{
	if (HasInitialized())
	{
		return;
	}
	UE_LOG(LogUserSetting, Log, TEXT("Initializing user settings"));
	mState = EGameUserSettingsState::EGUSS_Init;
	PreSetup();
	UQPOptionsLibrary::GatherUserSettings(this, mUserSettings);
	InitSavedValues();

	TryAutoDetectSettings();
	if (!mStartupGraphicsAPI.IsSet())
	{
		mStartupGraphicsAPI = GetCurrentConfigGraphicsAPI();
	}
	ConfirmStableVideoMode();
	InitVideoQualityValues();
	OnArachnophobiaModeUpdated(TEXT("QP.ArachnophobiaMode"));
	OnMotionBlurEnabledUpdated(TEXT("QP.MotionBlurEnabled"));
	OnPoolLightQualityUpdated(TEXT("sg.PoolLightQuality"));
	InitUpScalingMethod();
	InitUpscalingPresetValue();
	OnUpscalingPresetUpdated(TEXT("sg.TSRPreset"), GetOptionValue(TEXT("sg.TSRPreset")));
	RefreshNetworkQualityValues();

	if (mPrimaryLanguage.Equals(TEXT("io"), ESearchCase::CaseSensitive))
	{
		mPrimaryLanguage = TEXT("en-US-POSIX");
	}
	ResetLanguageToPrimary();
	SetupBindings();
	SetupAudioSettingBindings();
	mState = EGameUserSettingsState::EGUSS_Default;
	// Later saves only write what has changed since this one, and so keep what another process of the same user has saved meanwhile.
	SaveSettings();
	mOnUserSettingsInitialized.Broadcast();
}

void UQPGameUserSettings::PreSetup()
{
	const TCHAR* const mouseSmoothing = TEXT("QP.EnableMouseSmoothing");
	if (!mIntValues.Contains(mouseSmoothing) && !GetDefault<UInputSettings>()->bEnableMouseSmoothing)
	{
		// Takes over the old setting from the input configuration, where players could switch smoothing off before this option existed.
		mIntValues.Add(mouseSmoothing, 0);
		GConfig->RemoveKey(TEXT("/Script/Engine.InputSettings"), TEXT("bEnableMouseSmoothing"), GInputIni);
		GConfig->Flush(false, GInputIni);
	}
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
		// Players can edit the settings file, so the value may be invalid.
		if (setting && (setting->GetAppliedValue().IsEmpty() || setting->GetAppliedValue().GetType() == value.GetType()))
		{
			const FVariant allowed = setting->GetUserSetting()->Limit(value);
			UE_CLOG(allowed != value, LogUserSetting, Warning, TEXT("%s cannot be %s: it is %s from now on"), *id,
				*UQPUserSettingApplyType::VariantAsString(value), *UQPUserSettingApplyType::VariantAsString(allowed));
			setting->ForceSetValue(allowed, true);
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

void UQPGameUserSettings::SetupBindings()
{
	const auto byName = [this](const TCHAR* id, const TCHAR* function)
	{
		FOptionUpdated handler;
		handler.BindUFunction(this, function);
		SubscribeToDynamicOptionUpdate(id, handler);
	};
	byName(TEXT("QP.ArachnophobiaMode"), TEXT("OnArachnophobiaModeUpdated"));
	byName(TEXT("sg.FoliageQuality"), TEXT("OnFoliageQualityUpdated"));
	byName(TEXT("QP.MotionBlurEnabled"), TEXT("OnMotionBlurEnabledUpdated"));
	byName(TEXT("sg.PostProcessQuality"), TEXT("OnMotionBlurEnabledUpdated"));
	byName(TEXT("QP.NetworkQuality"), TEXT("OnNetworkQualityUpdated"));
	byName(TEXT("sg.PoolLightQuality"), TEXT("OnPoolLightQualityUpdated"));
	byName(TEXT("sg.CloudQuality"), TEXT("OnCloudQualityUpdated"));

	const auto native = [this](const TCHAR* id, void (UQPGameUserSettings::*handler)(const FString&, const FVariant&))
	{ SubscribeToOptionUpdate(id, FOnOptionUpdated::CreateUObject(this, handler)); };
	SubscribeToOptionUpdate(TEXT("r.AntiAliasingMethod"),
		FOnOptionUpdated::CreateWeakLambda(
			this, [this](const FString& id, const FVariant& value) { OnAntiAliasingMethodUpdated(id, value, false); }));
	native(TEXT("sg.TSRPreset"), &UQPGameUserSettings::OnUpscalingPresetUpdated);
	native(TEXT("sg.FoliageLoadDistance"), &UQPGameUserSettings::OnFoliageLoadDistanceUpdated);
	native(TEXT("QP.VideoQuality"), &UQPGameUserSettings::OnVideoQualityUpdated);
	native(TEXT("QP.FirstPersonFOVModifier"), &UQPGameUserSettings::OnFOVScalingUpdated);
	native(TEXT("QP.UpScalingMethod"), &UQPGameUserSettings::OnUpScalingUpdated);
	native(TEXT("r.ScreenPercentage"), &UQPGameUserSettings::OnScreenPercentageUpdated);
}

// Saving and applying

void UQPGameUserSettings::SaveSettings()
{
	TakeValuesToSave();
	// Also writes the engine configuration, which contains the options that other classes read when the game starts.
	GConfig->Flush(false, GEngineIni);
	Super::SaveSettings();
}

void UQPGameUserSettings::TakeValuesToSave()
{
	if (!HasInitialized())
	{
		// The options do not exist yet. Keeps the values that were loaded.
		return;
	}
	mIntValues.Empty();
	mFloatValues.Empty();
	ForEachSetting(
		[this](const UQPUserSettingApplyType& setting)
		{
			const FVariant value = setting.GetValueToSave();
			switch (value.GetType())
			{
			case EVariantTypes::Bool:
				mIntValues.Add(setting.GetId(), value.GetValue<bool>());
				break;
			case EVariantTypes::Int32:
				mIntValues.Add(setting.GetId(), value.GetValue<int32>());
				break;
			case EVariantTypes::Float:
				mFloatValues.Add(setting.GetId(), value.GetValue<float>());
				break;
			default:
				break;
			}
		});
}

void UQPGameUserSettings::ApplySettings(bool checkForCommandLineOverrides)
{
	if (!HasInitialized())
	{
		return;
	}
	mState = EGameUserSettingsState::EGUSS_Applying;
	ApplyNonResolutionSettings();
	IQPOptionInterfaceImpl::ApplyChanges();
	CheckForCvarOverrides();
	ApplyResolutionSettings(checkForCommandLineOverrides);
	SaveSettings();
	mState = EGameUserSettingsState::EGUSS_Default;
}

void UQPGameUserSettings::SetOptionValue(const FString& id, const FVariant& value)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(id))
	{
		setting->SetValue(value);
		UpdateVideoQualityCvars(id);
	}
}

void UQPGameUserSettings::RevertUnsavedChanges()
{
	// In the state EGUSS_Reset, presets such as the video quality do not overwrite other options.
	const TGuardValue<EGameUserSettingsState> state(mState, EGameUserSettingsState::EGUSS_Reset);
	IQPOptionInterfaceImpl::RevertUnsavedChanges();
}

void UQPGameUserSettings::ResetAllSettingsToDefault()
{
	const TGuardValue<EGameUserSettingsState> state(mState, EGameUserSettingsState::EGUSS_Reset);
	IQPOptionInterfaceImpl::ResetAllSettingsToDefault();
	InitVideoQualityValues();
	InitUpscalingPresetValue();
}

void UQPGameUserSettings::ResetAllSettingsInCategory(
	TSubclassOf<UQPUserSettingCategory> category, TSubclassOf<UQPUserSettingCategory> subCategory)
{
	const TGuardValue<EGameUserSettingsState> state(mState, EGameUserSettingsState::EGUSS_Reset);
	IQPOptionInterfaceImpl::ResetAllSettingsInCategory(category, subCategory);
	const UClass* const videoCategory = UQPOptionsSettings::Get()->mVideoQualityCategory.LoadSynchronous();
	if (videoCategory && category == videoCategory)
	{
		InitVideoQualityValues();
		InitUpscalingPresetValue();
	}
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
	SaveSettings();
}

void UQPGameUserSettings::OnExitToDesktop()
{
	ForEachSetting(
		[](UQPUserSettingApplyType& setting)
		{
			setting.OnPreSessionRestart();
			setting.OnPreRestartGame();
		});
	ResetLanguageToPrimary();
	SaveSettings();
}

// Console variables

void UQPGameUserSettings::CVarSinkHandler()
{
	// If the settings have not been created yet, there is nothing to update.
	if (UQPGameUserSettings* const settings = GEngine ? Cast<UQPGameUserSettings>(GEngine->GameUserSettings.Get()) : nullptr)
	{
		settings->UpdateCvars();
	}
}

void UQPGameUserSettings::UpdateCvars()
{
	bool isChanged = false;
	ForEachSetting([&isChanged](UQPUserSettingApplyType& setting) { isChanged |= setting.CheckCvarValueForUpdates(); });
	if (isChanged)
	{
		SaveSettings();
	}
}

/** Returns 0 if the console variable is not registered. */
template <typename T>
static T GetVariable(const TCHAR* name)
{
	const IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(name);
	if constexpr (std::is_same_v<T, float>)
	{
		return variable ? variable->GetFloat() : 0.f;
	}
	else
	{
		return variable ? variable->GetInt() : 0;
	}
}

void UQPGameUserSettings::GetOptionsDebugData(TArray<FString>& out_debugData) const
{
	ForEachSetting(
		[&](const UQPUserSettingApplyType& setting)
		{
			const int32* const savedInt = mIntValues.Find(setting.GetId());
			const float* const savedFloat = mFloatValues.Find(setting.GetId());
			if (!setting.IsChosen() && !setting.HasPendingChanges() && setting.IsDefaultValueApplied() && !savedInt &&
				!savedFloat)
			{
				return;
			}
			setting.GetDebugData(out_debugData);
			out_debugData.Last() += savedInt ? FString::Printf(TEXT(" | Saved int value: %d"), *savedInt) : FString();
			out_debugData.Last() += savedFloat ? FString::Printf(TEXT(" | Saved float value: %f"), *savedFloat) : FString();
		});

	const auto antiAliasing = [](int32 method) { return GetShortAntiAliasingName(EAntiAliasingMethod(method)); };
	const auto upscaling = [](int32 method) { return StaticEnum<EUpscalingMethod>()->GetNameStringByValue(method); };
	const int32 aaMethod = GetInt(TEXT("r.AntiAliasingMethod"));
	const int32 aaVariable = GetVariable<int32>(TEXT("r.AntiAliasingMethod"));
	const int32 upMethod = GetInt(TEXT("QP.UpScalingMethod"));
	const int32 upVariable = GetVariable<int32>(TEXT("QP.UpScalingMethod"));
	out_debugData.Append({FString(),
		FString::Printf(TEXT("Current Graphics API: %s - Desired Graphics Api: %s"), *FApp::GetGraphicsRHI(),
			*StaticEnum<EGraphicsAPI>()->GetNameStringByValue(int64(GetCurrentConfigGraphicsAPI()))),
		FString::Printf(TEXT("Last stable resolution %dx%d"), mLastStableResolutionSizeX, mLastStableResolutionSizeY),
		FString::Printf(TEXT("Last stable window mode %d"), mLastStableFullscreenMode),
		TEXT("Settings from base Game User Setting:"),
		FString::Printf(TEXT("Resolution %dx%d"), int32(ResolutionSizeX), int32(ResolutionSizeY)),
		FString::Printf(TEXT("Last confirmed resolution %dx%d"), int32(LastUserConfirmedResolutionSizeX),
			int32(LastUserConfirmedResolutionSizeY)),
		FString::Printf(TEXT("Fullscreen mode %d"), FullscreenMode),
		FString::Printf(TEXT("Last confirmed fullscreen mode %d"), LastConfirmedFullscreenMode),
		FString::Printf(TEXT("Use Vsync %s"), bUseVSync ? TEXT("true") : TEXT("false")),
		FString::Printf(TEXT("Anti Aliasing Method %d=%s (cvar:%d=%s)"), aaMethod, antiAliasing(aaMethod), aaVariable,
			antiAliasing(aaVariable)),
		FString::Printf(
			TEXT("Upscaling method %d=%s (cvar:%d=%s)"), upMethod, *upscaling(upMethod), upVariable, *upscaling(upVariable)),
		FString::Printf(
			TEXT("Upscaling Preset %d(cvar:%d)"), GetInt(TEXT("sg.TSRPreset")), GetVariable<int32>(TEXT("sg.TSRPreset"))),
		FString::Printf(TEXT("Screen Percentage %f(cvar:%f)"), GetOptionValue(TEXT("r.ScreenPercentage")).GetValueOr<float>(0.f),
			GetVariable<float>(TEXT("r.ScreenPercentage"))),
		FString::Printf(TEXT("Global Illumination %d (%d)"), GetInt(TEXT("sg.GlobalIlluminationQuality")),
			GetVariable<int32>(TEXT("sg.GlobalIlluminationQuality"))),
		FString::Printf(TEXT("Max FPS %d (%d)"), GetInt(TEXT("t.MaxFPS")), GetVariable<int32>(TEXT("t.MaxFPS"))),
		FString::Printf(TEXT("Primary Language %s"), *mPrimaryLanguage),
		FString::Printf(TEXT("Secondary Language %s"), *mSecondaryLanguage)});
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
