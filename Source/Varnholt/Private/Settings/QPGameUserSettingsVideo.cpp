#include "Camera/PlayerCameraManager.h"
#include "Character/QPCameraModifierLimitFOV.h"
#include "DLSSLibrary.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Kismet/KismetSystemLibrary.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Misc/Parse.h"
#include "RenderingThread.h"
#include "RHI.h"
#include "SceneUtils.h"
#include "Settings/QPDynamicOptionsRow.h"
#include "Settings/QPFactorySettings.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPOptionsSettings.h"
#include "TimerManager.h"
#include "VarnholtLog.h"
#include "XeSSBlueprintLibrary.h"

namespace
{
	const TCHAR* const VideoQuality = TEXT("QP.VideoQuality");
	const TCHAR* const UpScalingMethod = TEXT("QP.UpScalingMethod");
	const TCHAR* const AntiAliasingMethod = TEXT("r.AntiAliasingMethod");
	const TCHAR* const TSRPreset = TEXT("sg.TSRPreset");
	const TCHAR* const ScreenPercentage = TEXT("r.ScreenPercentage");
	const TCHAR* const FullscreenOption = TEXT("r.FullScreenMode");
	const TCHAR* const FirstPersonFOV = TEXT("QP.FirstPersonFOVModifier");
	const TCHAR* const FoliageLoadDistance = TEXT("sg.FoliageLoadDistance");

	constexpr int32 NumPresetLevels = 5;
	/** Value of "sg.TSRPreset" for no temporal upscaling. */
	constexpr int32 NoPreset = 4;
	constexpr int32 FirstPreset = 1;
	constexpr int32 WholeScreen = 0;
	constexpr int32 Window = 2;

	TArray<FString> GetLines(const TCHAR* group, int32 level)
	{
		TArray<FString> lines;
		GConfig->GetSection(*Scalability::GetScalabilitySectionString(group, level, NumPresetLevels), lines, GScalabilityIni);
		return lines;
	}
}

static TAutoConsoleVariable<int32> CloudQuality(TEXT("sg.CloudQuality"), 3,
	TEXT("ZRT Scalability quality state (internally used by scalability system, ini load/save or using SCALABILITY console "
		 "command)\n 0:low, 1:med, 2:Reasonble, 3:High, 4:Ultra, default: 3"),
	ECVF_ScalabilityGroup);

// Quality presets

FString UQPGameUserSettings::ValidateScalabilityValue(const FString& cvar, const FString& value)
{
	return cvar.Equals(UpScalingMethod, ESearchCase::CaseSensitive)
			   ? FString::FromInt(int32(ValidateUpscalingMethod(FCString::Atoi(*value), true)))
			   : value;
}

void UQPGameUserSettings::ForEachVideoQualityLine(int32 level, FScalabilityCallback callback)
{
	const FString section = Scalability::GetScalabilitySectionString(TEXT("VideoQuality"), level, NumPresetLevels);
	UE::ConfigUtilities::ForEachCVarInSectionFromIni(*section, *GScalabilityIni,
		[&callback](IConsoleVariable* variable, const FString& name, const FString& value) {
			callback(
				*variable, name, ValidateScalabilityValue(name, UE::ConfigUtilities::ConvertValueFromHumanFriendlyValue(*value)));
		});
}

void UQPGameUserSettings::ForEachVideoQualityOption(int32 level, FOptionCallback callback) const
{
	ForEachVideoQualityLine(level,
		[&](const IConsoleVariable&, const FString& id, const FString& text)
		{
			UQPUserSettingApplyType* const option = FindUserSetting(id);
			FVariant value;
			if (option && UQPUserSettingApplyType::StringAsVariant(text, option->GetDefaultValue().GetType(), value))
			{
				callback(*option, value);
			}
		});
}

void UQPGameUserSettings::SetGroupQualityLevel(const TCHAR* groupName, int32 qualityLevel, int32 numLevels)
{
	UE::ConfigUtilities::ApplyCVarSettingsFromIni(
		*Scalability::GetScalabilitySectionString(groupName, qualityLevel, numLevels), *GScalabilityIni, ECVF_SetByMask);
}

void UQPGameUserSettings::InitVideoQualityValues()
{
	ForEachVideoQualityLine(GetInt(VideoQuality),
		[this](IConsoleVariable& variable, const FString& id, const FString& text)
		{
			UQPUserSettingApplyType* const option = FindUserSetting(id);
			FVariant value;
			if (!option)
			{
				variable.Set(*text, ECVF_SetByMask);
			}
			else if (!option->IsChosen() &&
					 UQPUserSettingApplyType::StringAsVariant(text, option->GetDefaultValue().GetType(), value))
			{
				option->ForceSetValue(value, true);
			}
		});
}

void UQPGameUserSettings::OnVideoQualityUpdated(const FString&, const FVariant& value)
{
	if (mState == EGameUserSettingsState::EGUSS_Default)
	{
		ForEachVideoQualityOption(value.GetValueOr<int32>(0),
			[this](const UQPUserSettingApplyType& option, const FVariant& line) { SetOptionValue(option.GetId(), line); });
	}
}

void UQPGameUserSettings::UpdateVideoQuality()
{
	OnVideoQualityUpdated(VideoQuality, GetOptionDisplayValue(VideoQuality));
}

bool UQPGameUserSettings::IsUsingCustomVideoQualitySettings() const
{
	bool isCustom = false;
	ForEachVideoQualityOption(GetInt(VideoQuality), [&isCustom](const UQPUserSettingApplyType& option, const FVariant& line)
		{ isCustom |= line != option.GetDisplayValue(); });
	return isCustom;
}

void UQPGameUserSettings::TellRow(const TCHAR* id) const
{
	const UQPUserSettingApplyType* const option = FindUserSetting(id);
	if (UQPDynamicOptionsRow* const row = option ? option->GetOptionRowWidget() : nullptr)
	{
		row->OnOptionValueUpdated();
	}
}

void UQPGameUserSettings::UpdateVideoQualityCvars(const FString&)
{
	// Updates the menu row of the quality preset, because the options may now differ from the preset.
	TellRow(VideoQuality);
}

int32 UQPGameUserSettings::GetDefaultPostProcessQualitySetting(const FString& settingName) const
{
	for (const FString& line : GetLines(TEXT("PostProcessQuality"), GetInt(TEXT("sg.PostProcessQuality"))))
	{
		FString key;
		FString value;
		if (line.Contains(settingName) && line.Split(TEXT("="), &key, &value, ESearchCase::CaseSensitive, ESearchDir::FromEnd) &&
			value.IsNumeric())
		{
			return FCString::Atoi(*value);
		}
	}
	UE_LOG(LogConfig, Warning, TEXT("Couldn't read custom setting (%s) from config files"), *settingName);
	return INDEX_NONE;
}

// Hardware benchmark

void UQPGameUserSettings::RunHardwareBenchmark(int32 workScale, float cpuMultiplier, float gpuMultiplier)
{
	mBenchmarkQualityLevels = Scalability::BenchmarkQualityLevels(uint32(workScale), cpuMultiplier, gpuMultiplier);
}

int32 UQPGameUserSettings::GetVideoQualityLevelFromHardwareBenchmark() const
{
	const TMap<int32, float>& mapping = UQPOptionsSettings::Get()->mVideoQualityBenchmarkMapping;
	if (mapping.IsEmpty())
	{
		UE_LOG(LogUserSetting, Error, TEXT("No mappings available for video quality benchmark. Falling back to 3"));
		return 3;
	}
	int32 level = 0;
	for (const TPair<int32, float>& threshold : mapping)
	{
		level = mBenchmarkQualityLevels.GPUBenchmarkResults >= threshold.Value ? threshold.Key : level;
	}
	return level;
}

void UQPGameUserSettings::SetDefaultValuesFromHardwareBenchmark()
{
	UQPUserSettingApplyType* const quality = FindUserSetting(VideoQuality);
	if (!quality)
	{
		return;
	}
	const int32 level = GetVideoQualityLevelFromHardwareBenchmark();
	quality->OverrideDefaultValue(FVariant(level));
	ForEachVideoQualityOption(
		level, [](UQPUserSettingApplyType& option, const FVariant& line) { option.OverrideDefaultValue(line); });
}

void UQPGameUserSettings::TryAutoDetectSettings()
{
	RunHardwareBenchmark(10, 1.f, 1.f);
	SetDefaultValuesFromHardwareBenchmark();
}

void UQPGameUserSettings::ApplyHardwareBenchmarkResults()
{
	SetOptionValue(VideoQuality, FVariant(GetVideoQualityLevelFromHardwareBenchmark()));
}

FString UQPGameUserSettings::RunAndApplyHardwareBenchmark(int32 workScale, float cpuMultiplier, float gpuMultiplier)
{
	RunHardwareBenchmark(workScale, cpuMultiplier, gpuMultiplier);
	ApplyHardwareBenchmarkResults();
	return TEXT("New Graphic Values Selected");
}

// Upscaling

bool UQPGameUserSettings::IsDLSSSupported()
{
	return UDLSSLibrary::IsDLSSSupported();
}

bool UQPGameUserSettings::IsXeSSSupported()
{
	return UXeSSBlueprintLibrary::IsXeSSSupported();
}

EUpscalingMethod UQPGameUserSettings::ValidateUpscalingMethod(int32 method, bool checkVideoMemory)
{
	constexpr int64 MiB = 1 << 20;
	constexpr int64 LeastMemory = 3000;
	FTextureMemoryStats memory;
	if (checkVideoMemory)
	{
		RHIGetTextureMemoryStats(memory);
	}
	if (memory.AreHardwareStatsValid() && FMath::DivideAndRoundUp(memory.DedicatedVideoMemory, MiB) < LeastMemory)
	{
		return EUpscalingMethod::EUM_None;
	}
	const EUpscalingMethod withoutDLSS = IsXeSSSupported() ? EUpscalingMethod::EUM_XeSS : EUpscalingMethod::EUM_TSR;
	switch (EUpscalingMethod(method))
	{
	case EUpscalingMethod::EUM_None:
	case EUpscalingMethod::EUM_TSR:
	case EUpscalingMethod::EUM_FSR:
		return EUpscalingMethod(method);
	case EUpscalingMethod::EUM_DLSS:
		return IsDLSSSupported() ? EUpscalingMethod::EUM_DLSS : IsRHIDeviceAMD() ? EUpscalingMethod::EUM_FSR : withoutDLSS;
	case EUpscalingMethod::EUM_XeSS:
		return withoutDLSS;
	}
	const EUpscalingMethod supported = ValidateUpscalingMethod(int32(EUpscalingMethod::EUM_DLSS), checkVideoMemory);
	UE_LOG(LogUserSetting, Error, TEXT("Trying to use unsupported upscaling method %s. Falling back to %s"),
		*StaticEnum<EUpscalingMethod>()->GetNameStringByValue(method),
		*StaticEnum<EUpscalingMethod>()->GetNameStringByValue(int64(supported)));
	return supported;
}

void UQPGameUserSettings::OnUpScalingUpdated(const FString& id, const FVariant& value)
{
	const int32 chosen = value.GetValueOr<int32>(0);
	const bool isKnown = chosen >= 0 && chosen <= int32(EUpscalingMethod::EUM_XeSS);
	const EUpscalingMethod wanted = isKnown ? EUpscalingMethod(chosen) : EUpscalingMethod::EUM_None;
	const EUpscalingMethod method = ValidateUpscalingMethod(int32(wanted), false);
	if (int32(method) != chosen && FindUserSetting(id))
	{
		const FVariant supported = FVariant(int32(method));
		ForceSetOptionValue(id, supported, this);
		if (mState == EGameUserSettingsState::EGUSS_Init)
		{
			OnUpScalingUpdated(id, supported);
		}
		else
		{
			// ForceSetOptionValue has already switched to the supported upscaling method. Marks the option as changed, so that it is saved.
			FindUserSetting(id)->MarkDirty();
		}
		return;
	}
	SetUpscalerCVars(EUpscalingMethod::EUM_None);
	UWorld* const world = method == EUpscalingMethod::EUM_None ? nullptr : GetGameWorld();
	if (!world)
	{
		// Upscaling is being switched off, or no world is being rendered. In both cases, the method can be changed immediately.
		SetUpscalerCVars(method);
		SetAAMethodFromUpscalingMethod(method);
		return;
	}
	// EGUSS_Init prevents the upscaling method from replacing a screen percentage that the player has just chosen.
	const UQPUserSettingApplyType* const size = FindUserSetting(ScreenPercentage);
	const EGameUserSettingsState state = size && size->HasPendingChanges() ? EGameUserSettingsState::EGUSS_Init : mState;
	world->GetTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(this,
		[this, method, state]
		{
			const TGuardValue guard(mState, state);
			FlushRenderingCommandsThenApplyUpscaler(method);
		}));
}

void UQPGameUserSettings::FlushRenderingCommandsThenApplyUpscaler(EUpscalingMethod method)
{
	if (UWorld* const world = GetGameWorld())
	{
		FlushRenderingCommands();
		world->GetTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(this,
			[this, method, state = mState]
			{
				const TGuardValue guard(mState, state);
				// The player may have chosen another method meanwhile.
				if (GetInt(UpScalingMethod) == int32(method))
				{
					SetUpscalerCVars(method);
					SetAAMethodFromUpscalingMethod(method);
				}
			}));
	}
}

void UQPGameUserSettings::InitUpScalingMethod()
{
	OnUpScalingUpdated(UpScalingMethod, GetOptionValue(UpScalingMethod));
}

void UQPGameUserSettings::SetUpscalerCVars(EUpscalingMethod method)
{
	SetCvarValue(TEXT("r.XeSS.Enabled"), method == EUpscalingMethod::EUM_XeSS);
	SetCvarValue(TEXT("r.NGX.DLSS.Enable"), method == EUpscalingMethod::EUM_DLSS);
	SetCvarValue(TEXT("r.FidelityFX.FSR3.Enabled"), method == EUpscalingMethod::EUM_FSR);
}

bool UQPGameUserSettings::IsUsingThirdPartyUpscaler() const
{
	return GetInt(UpScalingMethod) > int32(EUpscalingMethod::EUM_TSR);
}

void UQPGameUserSettings::SetAAMethodFromUpscalingMethod(EUpscalingMethod method)
{
	const UQPUserSettingApplyType* const antiAliasing = FindUserSetting(AntiAliasingMethod);
	FVariant smoothing(int32(method == EUpscalingMethod::EUM_TSR ? AAM_TSR : AAM_TemporalAA));
	if (method == EUpscalingMethod::EUM_None && antiAliasing)
	{
		const bool isChosen = mState == EGameUserSettingsState::EGUSS_Init && antiAliasing->IsChosen();
		smoothing = isChosen ? antiAliasing->GetAppliedValue() : antiAliasing->GetDefaultValue();
	}
	ForceSetOptionValue(AntiAliasingMethod, smoothing, this);
	OnAntiAliasingMethodUpdated(AntiAliasingMethod, smoothing, true);

	const int32 preset = GetInt(TSRPreset);
	const bool isUpscaling = method != EUpscalingMethod::EUM_None;
	if (isUpscaling == (preset == NoPreset))
	{
		ForceSetOptionValue(TSRPreset, FVariant(isUpscaling ? FirstPreset : NoPreset), nullptr);
	}
	OnUpscalingPresetUpdated(TSRPreset, GetOptionValue(TSRPreset));
}

void UQPGameUserSettings::OnAntiAliasingMethodUpdated(const FString&, const FVariant& value, bool force)
{
	const int32 method = value.GetValueOr<int32>(0);
	const bool isTemporal = method == AAM_TSR || (method == AAM_TemporalAA && IsUsingThirdPartyUpscaler());
	const int32 former = GetInt(TSRPreset);
	const FVariant preset(isTemporal == (former == NoPreset) ? (isTemporal ? FirstPreset : NoPreset) : former);
	if (force)
	{
		ForceSetOptionValue(TSRPreset, preset, this);
	}
	else
	{
		SetOptionValue(TSRPreset, preset);
	}
}

void UQPGameUserSettings::InitUpscalingPresetValue()
{
	const UQPUserSettingApplyType* const preset = FindUserSetting(TSRPreset);
	if (!preset || !preset->IsChosen())
	{
		OnAntiAliasingMethodUpdated(AntiAliasingMethod, GetOptionValue(AntiAliasingMethod), true);
	}
}

void UQPGameUserSettings::OnUpscalingPresetUpdated(const FString&, const FVariant& value)
{
	// The preset sets the screen percentage. During initialization, a percentage that the player has chosen is kept.
	const UQPUserSettingApplyType* const size = FindUserSetting(ScreenPercentage);
	if (mState != EGameUserSettingsState::EGUSS_Init || !size || !size->IsChosen())
	{
		SetGroupQualityLevel(TEXT("TSRPreset"), value.GetValueOr<int32>(0), NumPresetLevels);
	}
	SetCvarValue(TEXT("r.NGX.DLSS.Preset"), 3);
}

void UQPGameUserSettings::OnScreenPercentageUpdated(const FString&, const FVariant&)
{
	TellRow(TSRPreset);
}

bool UQPGameUserSettings::IsUsingCustomScreenPercentage() const
{
	const int32 current = FMath::RoundToInt(GetOptionValue(ScreenPercentage).GetValueOr<float>(0.f));
	for (const FString& line : GetLines(TEXT("TSRPreset"), GetInt(TSRPreset)))
	{
		FString key;
		FString value;
		if (line.Split(TEXT("="), &key, &value) && key == ScreenPercentage && value.IsNumeric())
		{
			const int32 ofPreset = FCString::Atoi(*value);
			return ofPreset != 0 && ofPreset != current;
		}
	}
	return false;
}

// Graphics API

static const TCHAR* const GraphicsSection = TEXT("/Script/WindowsTargetPlatform.WindowsTargetSettings");
static const TCHAR* const GraphicsKey = TEXT("DefaultGraphicsRHI");
static const TCHAR* const PreferenceSection = TEXT("D3DRHIPreference");
static const TCHAR* const PreferenceKey = TEXT("bPreferD3D12InGame");

EGraphicsAPI UQPGameUserSettings::GetCurrentActiveGraphicsAPI() const
{
	const FString name = FApp::GetGraphicsRHI();
	return name.Contains(TEXT("DirectX 12"))                         ? EGraphicsAPI::EGR_DX12
		   : name.Equals(TEXT("Vulkan"), ESearchCase::CaseSensitive) ? EGraphicsAPI::EGR_Vulkan
																	 : EGraphicsAPI::EGR_DX11;
}

EGraphicsAPI UQPGameUserSettings::GetCurrentConfigGraphicsAPI() const
{
	FString name;
	bool prefersDX12 = true;
	GConfig->GetString(GraphicsSection, GraphicsKey, name, GEngineIni);
	GConfig->GetBool(PreferenceSection, PreferenceKey, prefersDX12, GGameUserSettingsIni);
	if (prefersDX12 || name.Equals(TEXT("DefaultGraphicsRHI_DX12"), ESearchCase::CaseSensitive))
	{
		return EGraphicsAPI::EGR_DX12;
	}
	return name.Equals(TEXT("DefaultGraphicsRHI_Vulkan"), ESearchCase::CaseSensitive) ? EGraphicsAPI::EGR_Vulkan
																					  : EGraphicsAPI::EGR_DX11;
}

void UQPGameUserSettings::SetCurrentConfigGraphicsAPI(EGraphicsAPI newGraphicsAPI)
{
	if (newGraphicsAPI == EGraphicsAPI::EGR_DX12)
	{
		GConfig->RemoveKey(GraphicsSection, GraphicsKey, GEngineIni);
		GConfig->RemoveKey(PreferenceSection, PreferenceKey, GGameUserSettingsIni);
		return;
	}
	const bool isVulkan = newGraphicsAPI == EGraphicsAPI::EGR_Vulkan;
	GConfig->SetString(
		GraphicsSection, GraphicsKey, isVulkan ? TEXT("DefaultGraphicsRHI_Vulkan") : TEXT("DefaultGraphicsRHI_DX11"), GEngineIni);
	GConfig->SetBool(PreferenceSection, PreferenceKey, false, GGameUserSettingsIni);
}

bool UQPGameUserSettings::GetForcedGraphicsAPI(EGraphicsAPI& out_forcedApi) const
{
	constexpr struct
	{
		const TCHAR* Switch;
		EGraphicsAPI Api;
	} switches[] = {{TEXT("vulkan"), EGraphicsAPI::EGR_Vulkan}, {TEXT("d3d11"), EGraphicsAPI::EGR_DX11},
		{TEXT("dx11"), EGraphicsAPI::EGR_DX11}, {TEXT("d3d12"), EGraphicsAPI::EGR_DX12}, {TEXT("dx12"), EGraphicsAPI::EGR_DX12}};
	for (const auto& known : switches)
	{
		if (FParse::Param(FCommandLine::Get(), known.Switch))
		{
			out_forcedApi = known.Api;
			return true;
		}
	}
	if (mStartupGraphicsAPI.IsSet() && mStartupGraphicsAPI.GetValue() != GetCurrentActiveGraphicsAPI())
	{
		out_forcedApi = GetCurrentActiveGraphicsAPI();
		return true;
	}
	return false;
}

// Window and video mode

void UQPGameUserSettings::ApplyNonResolutionSettings()
{
	// Reads the quality levels from the console variables, which the options have already set. The stored levels may be outdated.
	ScalabilityQuality = Scalability::GetQualityLevels();
	Super::ApplyNonResolutionSettings();
}

void UQPGameUserSettings::ApplyResolutionSettings(bool checkForCommandLineOverrides)
{
	SanitizeResolution();
	Super::ApplyResolutionSettings(checkForCommandLineOverrides);
}

void UQPGameUserSettings::SanitizeResolution()
{
	TArray<FIntPoint> supported;
	if (FullscreenMode != WholeScreen || !UKismetSystemLibrary::GetSupportedFullscreenResolutions(supported))
	{
		return;
	}
	const auto getDistance = [this](const FIntPoint& size)
	{ return FMath::Abs(size.X - int32(ResolutionSizeX)) + FMath::Abs(size.Y - int32(ResolutionSizeY)); };
	FIntPoint nearest(0, 0);
	for (const FIntPoint& size : supported)
	{
		nearest = getDistance(size) < getDistance(nearest) ? size : nearest;
	}
	if (nearest.X > 0 && nearest.Y > 0)
	{
		ResolutionSizeX = uint32(nearest.X);
		ResolutionSizeY = uint32(nearest.Y);
	}
}

void UQPGameUserSettings::CheckForVideoCvarOverrides()
{
	FullscreenMode = GetInt(FullscreenOption, FullscreenMode);
	PreferredFullscreenMode = GetInt(FullscreenOption, PreferredFullscreenMode);
	bUseVSync = GetOptionValue(TEXT("r.VSync")).GetValueOr<bool>(bUseVSync);
}

void UQPGameUserSettings::ConfirmVideoMode()
{
	mLastStableFullscreenMode = LastConfirmedFullscreenMode;
	mLastStableResolutionSizeX = int32(LastUserConfirmedResolutionSizeX);
	mLastStableResolutionSizeY = int32(LastUserConfirmedResolutionSizeY);
	Super::ConfirmVideoMode();
}

void UQPGameUserSettings::ConfirmStableVideoMode()
{
	mLastStableFullscreenMode = FullscreenMode;
	mLastStableResolutionSizeX = int32(ResolutionSizeX);
	mLastStableResolutionSizeY = int32(ResolutionSizeY);
}

bool UQPGameUserSettings::IsStableVideoModeDirty() const
{
	return FullscreenMode != mLastStableFullscreenMode || int32(ResolutionSizeX) != mLastStableResolutionSizeX ||
		   int32(ResolutionSizeY) != mLastStableResolutionSizeY;
}

void UQPGameUserSettings::ResetVideoModeToLatestStable()
{
	FullscreenMode = mLastStableFullscreenMode;
	ResolutionSizeX = uint32(mLastStableResolutionSizeX);
	ResolutionSizeY = uint32(mLastStableResolutionSizeY);
	ApplyResolutionSettings(true);
}

void UQPGameUserSettings::ToggleFullscreenMode()
{
	FullscreenMode = GetInt(FullscreenOption, FullscreenMode) == Window ? WholeScreen : Window;
	SetCvarValue(FullscreenOption, FullscreenMode);
	ApplyResolutionSettings(true);
	ConfirmStableVideoMode();
}

float UQPGameUserSettings::GetEffectiveFrameRateLimit()
{
	return float(GetInt(TEXT("t.MaxFPS"), int32(FrameRateLimit)));
}

// Clouds, lights, foliage, motion blur and field of view

void UQPGameUserSettings::OnCloudQualityUpdated(FString cvar)
{
	const int32 level = GetInt(*cvar);
	SetGroupQualityLevel(TEXT("CloudQuality"), level, NumPresetLevels);
	SetCvarValue(TEXT("r.VolumetricCloud"), level >= 0);
}

void UQPGameUserSettings::OnPoolLightQualityUpdated(FString cvar)
{
	SetGroupQualityLevel(TEXT("PoolLightQuality"), GetInt(*cvar), NumPresetLevels);
}

void UQPGameUserSettings::OnFoliageQualityUpdated(FString cvar)
{
	if (IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(TEXT("foliage.DitheredLOD")))
	{
		variable->Set(*FString::Printf(TEXT("%i"), GetInt(*cvar) >= 2), ECVF_SetByConsole);
	}
}

void UQPGameUserSettings::OnMotionBlurEnabledUpdated(FString)
{
	const TCHAR* const quality = TEXT("r.MotionBlurQuality");
	SetCvarValue(quality, GetBool(TEXT("QP.MotionBlurEnabled")) ? GetDefaultPostProcessQualitySetting(quality) : 0);
}

void UQPGameUserSettings::OnFoliageLoadDistanceUpdated(const FString&, const FVariant& value)
{
	if (value.IsEmpty())
	{
		return;
	}
	constexpr int32 Ranges[] = {38400, 51200, 76800, 102400, 204800};
	constexpr int32 FoliageGrid = 3;
	const int32 level = value.GetValueOr<int32>(1);
	const int32 range = Ranges[level < 0 ? 1 : FMath::Min(level, int32(UE_ARRAY_COUNT(Ranges)) - 1)];
	const FString command =
		FString::Printf(TEXT("wp.Runtime.OverrideRuntimeSpatialHashLoadingRange -grid=%d -range=%d"), FoliageGrid, range);
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		UWorld* const world = context.World();
		if (world && world->IsGameWorld())
		{
			GEngine->Exec(world, *command, *GLog);
			if (level < 3)
			{
				world->BlockTillLevelStreamingCompleted();
			}
		}
	}
}

void UQPGameUserSettings::UpdateFoliageLoadingDistance(const UObject*)
{
	OnFoliageLoadDistanceUpdated(FoliageLoadDistance, GetOptionValue(FoliageLoadDistance));
}

void UQPGameUserSettings::OnFOVScalingUpdated(const FString&, const FVariant&)
{
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		if (context.World() && context.World()->IsGameWorld())
		{
			UpdateFOVScalingForWorld(context.World());
		}
	}
}

void UQPGameUserSettings::UpdatePaniniFOVScaling()
{
	OnFOVScalingUpdated(FirstPersonFOV, GetOptionValue(FirstPersonFOV));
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
	const UQPCameraModifierLimitFOV* limit = nullptr;
	for (FConstPlayerControllerIterator it = world->GetPlayerControllerIterator(); it; ++it)
	{
		const APlayerController* const player = it->Get();
		if (player->IsLocalController() && player->PlayerCameraManager)
		{
			player->PlayerCameraManager->ForEachCameraModifier(
				[&limit](const UCameraModifier* modifier)
				{
					const UQPCameraModifierLimitFOV* const found = Cast<UQPCameraModifierLimitFOV>(modifier);
					limit = found && !found->IsDisabled() ? found : limit;
					return true;
				});
		}
	}
	const float scaling = GetFloatOptionValue(FirstPersonFOV);
	parameters->SetScalarParameterValue(TEXT("Scale"), limit ? limit->ModifyFOVScaling(scaling) : scaling);
}
