#pragma once

#include "GameFramework/GameUserSettings.h"
#include "Misc/Optional.h"
#include "Settings/QPCustomInputActionMapping.h"
#include "Settings/QPOptionInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPGameUserSettings.generated.h"

class IConsoleVariable;
class UMaterialParameterCollection;
enum class EModuleChangeReason;

/** With whom somebody plays online. */
UENUM(BlueprintType)
enum class ENetlaceMode : uint8
{
	Undefined = 0,
	/** Those at machines of the same kind. */
	PlatformOnly = 1,
	CrossPlay = 2
};

/** By it the handlers tell what a player chose from what the options do to each other. */
UENUM()
enum class EGameUserSettingsState : uint8
{
	EGUSS_Default = 0,
	EGUSS_Init = 1,
	EGUSS_Applying = 2,
	/** Or taken back. */
	EGUSS_Reset = 3
};

/** What makes a small picture large. */
UENUM(BlueprintType)
enum class EUpscalingMethod : uint8
{
	EUM_None = 0,
	/** The engine's own. */
	EUM_TSR = 1,
	EUM_DLSS = 2,
	EUM_FSR = 3,
	EUM_XeSS = 4
};

UENUM(BlueprintType)
enum class EGraphicsAPI : uint8
{
	EGR_DX11 = 0,
	EGR_DX12 = 1,
	EGR_Vulkan = 2
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FNetlaceModeChangedDelegate, ENetlaceMode, mode);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FArachnophobiaModeChangedDelegate, bool, isArachnophobiaMode);

/**
 * The options of the person at this machine. The engine makes the one object, loads it and keeps it for the whole process;
 * which options there are is content.
 */
UCLASS()
class VARNHOLT_API UQPGameUserSettings : public UGameUserSettings, public IQPOptionInterfaceImpl
{
	GENERATED_BODY()
public:
	/** Null when the engine is configured with another class. */
	UFUNCTION(BlueprintPure)
	static UQPGameUserSettings* GetQPGameUserSettings();
	/** The same, for those who know options only. */
	UFUNCTION(BlueprintPure)
	static TScriptInterface<IQPOptionInterface> GetOptionInterface()
	{
		return TScriptInterface<IQPOptionInterface>(GetQPGameUserSettings());
	}

	void LoadSettings(bool forceReload = false) override;
	void SaveSettings() override;
	void ApplySettings(bool checkForCommandLineOverrides) override;

	/** False while an upscaler's module is still to come: until then there are no options. */
	bool HasInitialized() const { return !mUserSettings.IsEmpty(); }
	/** Once. */
	TMulticastDelegate<void()> mOnUserSettingsInitialized;

	void SetOptionValue(const FString& id, const FVariant& value) override;
	void ApplyChanges() override { ApplySettings(true); }
	void RevertUnsavedChanges() override;
	void ResetAllSettingsToDefault() override;
	void ResetAllSettingsInCategory(
		TSubclassOf<UQPUserSettingCategory> category, TSubclassOf<UQPUserSettingCategory> subCategory) override;
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override { return GetQPGameUserSettings(); }
	bool IsGlobalManager() const override { return true; }
	/** Clients are never told, and answer yes. */
	bool IsInMainMenu() const override;
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override;

	/** Variables that have an option were changed by somebody else: the options follow. */
	static void CVarSinkHandler();

	/** Values that waited for the end of the session are taken now. What was reset and never applied is saved, too. */
	UFUNCTION(BlueprintCallable)
	void OnExitToMainMenu();
	/** The same at the end of the game. */
	UFUNCTION(BlueprintCallable)
	void OnExitToDesktop();

	/** A line for each option that somebody has changed, and how options and picture agree. */
	void GetOptionsDebugData(TArray<FString>& out_debugData) const;
	/** The same for the log. */
	void DumpDynamicOptionsSettings() const;

	// The picture's quality (QPGameUserSettingsVideo.cpp). "QP.VideoQuality" is a preset of many other options.

	/** Chooses all that belongs to the present preset once more. */
	UFUNCTION(BlueprintCallable)
	void UpdateVideoQuality();
	/** Something differs from the preset. */
	UFUNCTION(BlueprintPure)
	bool IsUsingCustomVideoQualitySettings() const;
	void RunHardwareBenchmark(int32 workScale = 10, float cpuMultiplier = 1.0f, float gpuMultiplier = 1.0f) override;
	/** As if the player had chosen it. */
	void ApplyHardwareBenchmarkResults() override;
	/** Measures this machine and chooses what suits it. Returns what to tell the player. */
	UFUNCTION(BlueprintCallable)
	FString RunAndApplyHardwareBenchmark(int32 workScale, float cpuMultiplier, float gpuMultiplier);
	/** Measures, and makes the result the default. */
	void TryAutoDetectSettings();
	/** What the present quality of effects has for that variable; -1, with a warning in the log, for nothing. */
	UFUNCTION(BlueprintPure)
	int32 GetDefaultPostProcessQualitySetting(const FString& settingName) const;

	// Upscaling.

	/** The picture's size is not that of the upscaler's preset. */
	UFUNCTION(BlueprintPure)
	bool IsUsingCustomScreenPercentage() const;
	UFUNCTION(BlueprintPure)
	static bool IsDLSSSupported();
	UFUNCTION(BlueprintPure)
	static bool IsXeSSSupported();
	/** The method of that number, or what this machine can do in its place. */
	static EUpscalingMethod ValidateUpscalingMethod(int32 method, bool checkVideoMemory);

	// By what pictures are drawn: a choice is for the next start.

	UFUNCTION(BlueprintPure)
	EGraphicsAPI GetCurrentActiveGraphicsAPI() const;
	UFUNCTION(BlueprintPure)
	EGraphicsAPI GetCurrentConfigGraphicsAPI() const;
	UFUNCTION(BlueprintCallable)
	void SetCurrentConfigGraphicsAPI(EGraphicsAPI newGraphicsAPI);
	/** Whether it is not for the player to choose, and which one it is then. */
	UFUNCTION(BlueprintPure)
	bool GetForcedGraphicsAPI(EGraphicsAPI& out_forcedApi) const;

	// The window. A mode counts as stable once the player has seen it and kept it.

	void ApplyNonResolutionSettings() override;
	void ApplyResolutionSettings(bool checkForCommandLineOverrides) override;
	void ConfirmVideoMode() override;
	float GetEffectiveFrameRateLimit() override;
	UFUNCTION(BlueprintPure)
	virtual bool IsStableVideoModeDirty() const;
	UFUNCTION(BlueprintCallable)
	virtual void ResetVideoModeToLatestStable();
	UFUNCTION(BlueprintCallable)
	virtual void ConfirmStableVideoMode();
	/** From a window to the whole screen and back. */
	void ToggleFullscreenMode();

	// The world's looks. Each world asks for these when it begins.

	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	void UpdateFoliageLoadingDistance(const UObject* worldContext);
	UFUNCTION(BlueprintCallable)
	void UpdatePaniniFOVScaling();
	/** Hands the first-person field of view to what draws the world. A camera that limits the view tempers it. */
	void UpdateFOVScalingForWorld(UWorld* world) const;

	// Colours of previews: red, green and blue, from 0 to 1 (QPGameUserSettingsPlayer.cpp).

	const FVector& GetHologramBuildColor() const { return mBuildHologramColour; }
	const FVector& GetHologramDismantleColor() const { return mDismantleHologramColour; }
	const FVector& GetHologramInvalidColor() const { return mInvalidPlacementHologramColour; }
	const FVector& GetHologramSoftClearanceColor() const { return mSoftClearanceHologramColour; }
	UFUNCTION(BlueprintCallable)
	void SetHologramColour(FVector newColour) { mBuildHologramColour = newColour; }
	UFUNCTION(BlueprintCallable)
	void SetDismantleHologramColour(FVector newColour) { mDismantleHologramColour = newColour; }
	UFUNCTION(BlueprintCallable)
	void SetInvalidPlacementHologramColour(FVector newColour) { mInvalidPlacementHologramColour = newColour; }
	UFUNCTION(BlueprintCallable)
	void SetSoftClearanceHologramColour(FVector newColour) { mSoftClearanceHologramColour = newColour; }
	/** Shows them in that world. Whoever changes a colour calls this. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	void ApplyHologramColoursToCollectionParameterInstance(UObject* worldContext);
	/** Null when content has none. */
	UMaterialParameterCollection* GetHologramMaterialCollectionAsset() const;

	// The player's own keys, one for each action. Kept in the file with the next SaveSettings.

	void AddPlayerMappedKey(const FQPCustomInputActionMapping& mapping);
	/** False, and nothing changes, when the player has chosen none. */
	bool GetPlayerMappedKey(FName actionName, FQPCustomInputActionMapping& out_mapping) const;
	UFUNCTION(BlueprintPure)
	TArray<FQPCustomInputActionMapping> GetPlayerMappedKeys() const { return mPlayerMappedKeys; }
	void RemoveAllPlayerMappedKeys() { mPlayerMappedKeys.Empty(); }

	// Languages, by the names of their cultures. The game speaks the primary one when it starts.

	/** What each is called, for the menu that fills this. */
	UFUNCTION(BlueprintPure)
	TMap<FString, FText> GetLanguageData() const { return mLanguageData; }
	UFUNCTION(BlueprintCallable)
	void SetLanguageData(const TMap<FString, FText>& languageData) { mLanguageData = languageData; }
	UFUNCTION(BlueprintCallable)
	void SetPrimaryLanguage(const FString& language);
	UFUNCTION(BlueprintCallable)
	void SetSecondaryLanguage(const FString& language) { mSecondaryLanguage = language; }
	UFUNCTION(BlueprintPure)
	FString GetSecondaryLanguage() const { return mSecondaryLanguage; }
	/** From the one to the other, if the player wants to have that. */
	UFUNCTION(BlueprintCallable)
	void QuickSwitchLanguage();
	UFUNCTION(BlueprintCallable)
	void ResetLanguageToPrimary();

	// With whom they play.

	UFUNCTION(BlueprintPure)
	ENetlaceMode GetPreferredNetlaceMode() const { return mPreferredNetlaceMode; }
	/** Kept in the file at once. */
	UFUNCTION(BlueprintCallable)
	void SetPreferredNetlaceMode(ENetlaceMode mode);
	/** Tells everybody once more. */
	UFUNCTION()
	void OnNetlaceModeUpdated() { OnNetlaceModeChangedDelegate.Broadcast(mPreferredNetlaceMode); }
	UPROPERTY(BlueprintAssignable)
	FNetlaceModeChangedDelegate OnNetlaceModeChangedDelegate;

	/** The player wants to see no spiders. */
	UPROPERTY(BlueprintAssignable)
	FArachnophobiaModeChangedDelegate OnArachnophobiaModeChangedDelegate;

	/** Until the player has accepted it. */
	UFUNCTION(BlueprintPure)
	bool ShouldShowFirstLaunchPopUpScreen() const;
	UFUNCTION(BlueprintCallable)
	void MarkFirstLaunchPopUpScreenAccepted();

private:
	using FScalabilityCallback = TFunctionRef<void(IConsoleVariable&, const FString& id, const FString& value)>;
	using FOptionCallback = TFunctionRef<void(UQPUserSettingApplyType&, const FVariant&)>;

	/** As soon as all upscalers are there. */
	void TryInitUserSettings();
	bool AwaitModuleLoadIfNeeded(FName moduleName);
	void OnModuleChanged(FName moduleName, EModuleChangeReason reason);
	void InitUserSettings();
	/** Forgets values that options had once and do not have any more. */
	void PreSetup();
	void InitSavedValues();
	void SetupBindings();
	void UpdateCvars();
	void TakeValuesToSave();
	/** Quietly: without a warning for options that content does not have. */
	int32 GetInt(const TCHAR* id, int32 otherwise = 0) const;
	bool GetBool(const TCHAR* id) const;
	static UWorld* GetGameWorld();
	/** At the variable's own priority. */
	static void SetCvarValue(const TCHAR* cvar, int32 value);

	// Presets.

	/** Each line of the quality's preset whose variable exists. */
	static void ForEachVideoQualityLine(int32 level, FScalabilityCallback callback);
	/** The lines that are options, with a value of the option's kind. */
	void ForEachVideoQualityOption(int32 level, FOptionCallback callback) const;
	static void SetGroupQualityLevel(const TCHAR* groupName, int32 qualityLevel, int32 numLevels);
	static FString ValidateScalabilityValue(const FString& cvar, const FString& value);
	void InitVideoQualityValues();
	void SetDefaultValuesFromHardwareBenchmark();
	int32 GetVideoQualityLevelFromHardwareBenchmark() const;
	void UpdateVideoQualityCvars(const FString& id);
	void TellRow(const TCHAR* id) const;
	void OnVideoQualityUpdated(const FString& id, const FVariant& value);

	// Upscaling.

	void InitUpScalingMethod();
	void InitUpscalingPresetValue();
	bool IsUsingThirdPartyUpscaler() const;
	static void SetUpscalerCVars(EUpscalingMethod method);
	void SetAAMethodFromUpscalingMethod(EUpscalingMethod method);
	void FlushRenderingCommandsThenApplyUpscaler(EUpscalingMethod method);
	void OnUpScalingUpdated(const FString& id, const FVariant& value);
	void OnAntiAliasingMethodUpdated(const FString& id, const FVariant& value, bool force);
	void OnUpscalingPresetUpdated(const FString& id, const FVariant& value);
	void OnScreenPercentageUpdated(const FString& id, const FVariant& value);

	void CheckForCvarOverrides() { CheckForVideoCvarOverrides(); }
	void CheckForVideoCvarOverrides();
	void SanitizeResolution();

	// The world's looks.

	UFUNCTION()
	void OnCloudQualityUpdated(FString cvar);
	UFUNCTION()
	void OnPoolLightQualityUpdated(FString cvar);
	UFUNCTION()
	void OnFoliageQualityUpdated(FString cvar);
	UFUNCTION()
	void OnMotionBlurEnabledUpdated(FString cvar);
	void OnFoliageLoadDistanceUpdated(const FString& id, const FVariant& value);
	void OnFOVScalingUpdated(const FString& id, const FVariant& value);

	// Sound, line and spiders.

	void SetupAudioSettingBindings();
	void SetupAudioOption(const FString& id);
	UFUNCTION()
	void UpdateAudioOption(FString cvar);
	UFUNCTION()
	void OnNetworkQualityUpdated(FString cvar);
	void RefreshNetworkQualityValues();
	UFUNCTION()
	void OnArachnophobiaModeUpdated(FString cvar);

	/** Truth values as 0 and 1. */
	UPROPERTY(Config)
	TMap<FString, int32> mIntValues;
	UPROPERTY(Config)
	TMap<FString, float> mFloatValues;
	UPROPERTY(Config)
	TArray<FQPCustomInputActionMapping> mPlayerMappedKeys;
	/** Empty until the player chooses one. */
	UPROPERTY(Config)
	FString mPrimaryLanguage;
	UPROPERTY(Config)
	FString mSecondaryLanguage;
	UPROPERTY(Config)
	FVector mBuildHologramColour = FVector::ZeroVector;
	UPROPERTY(Config)
	FVector mDismantleHologramColour = FVector::ZeroVector;
	UPROPERTY(Config)
	FVector mInvalidPlacementHologramColour = FVector::ZeroVector;
	UPROPERTY(Config)
	FVector mSoftClearanceHologramColour = FVector::ZeroVector;
	UPROPERTY(Config)
	bool mDismissedFirstLaunchPopupScreen = false;
	UPROPERTY(Config)
	ENetlaceMode mPreferredNetlaceMode = ENetlaceMode::Undefined;
	/** By id, in the order of the menu. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;

	EGameUserSettingsState mState = EGameUserSettingsState::EGUSS_Default;
	/** What this process was started with. */
	TOptional<EGraphicsAPI> mStartupGraphicsAPI;
	Scalability::FQualityLevels mBenchmarkQualityLevels;
	int32 mLastStableFullscreenMode = 0;
	int32 mLastStableResolutionSizeX = 0;
	int32 mLastStableResolutionSizeY = 0;
	/** Options that are parameters of the sound. */
	TArray<FString> mAudioOptions;
	TMap<FString, FText> mLanguageData;
	FDelegateHandle mModulesChangedHandle;
};
