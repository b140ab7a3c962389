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

/** Players with whom the local player can play online. */
UENUM(BlueprintType)
enum class ENetlaceMode : uint8
{
	Undefined = 0,
	PlatformOnly = 1,
	CrossPlay = 2
};

/** Reason for which options are being changed. Distinguishes choices of the player from changes that another option causes. */
UENUM()
enum class EGameUserSettingsState : uint8
{
	EGUSS_Default = 0,
	EGUSS_Init = 1,
	EGUSS_Applying = 2,
	/** Options are being reset to their defaults or to their last saved values. */
	EGUSS_Reset = 3
};

/** Method that scales a rendered picture up to the screen's resolution. */
UENUM(BlueprintType)
enum class EUpscalingMethod : uint8
{
	EUM_None = 0,
	/** The engine's own method. */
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
 * Options of the local player. Each option is described by a UQPUserSetting asset.
 *
 * The engine creates the only instance, which exists as long as the process.
 */
UCLASS()
class VARNHOLT_API UQPGameUserSettings : public UGameUserSettings, public IQPOptionInterfaceImpl
{
	GENERATED_BODY()
public:
	/** Returns null if the engine is configured to use another class for the user settings. */
	UFUNCTION(BlueprintPure)
	static UQPGameUserSettings* GetQPGameUserSettings();
	UFUNCTION(BlueprintPure)
	static TScriptInterface<IQPOptionInterface> GetOptionInterface()
	{
		return TScriptInterface<IQPOptionInterface>(GetQPGameUserSettings());
	}

	void LoadSettings(bool forceReload = false) override;
	void SaveSettings() override;
	void ApplySettings(bool checkForCommandLineOverrides) override;

	/** False until the options have been created. */
	bool HasInitialized() const { return !mUserSettings.IsEmpty(); }
	/** Called once, when the options exist. */
	TMulticastDelegate<void()> mOnUserSettingsInitialized;

	void SetOptionValue(const FString& id, const FVariant& value) override;
	void ApplyChanges() override { ApplySettings(true); }
	void RevertUnsavedChanges() override;
	void ResetAllSettingsToDefault() override;
	void ResetAllSettingsInCategory(
		TSubclassOf<UQPUserSettingCategory> category, TSubclassOf<UQPUserSettingCategory> subCategory) override;
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override { return GetQPGameUserSettings(); }
	bool IsGlobalManager() const override { return true; }
	/** Returns true unless this process hosts a game. Clients do not know the game mode, so they return true even during a game. */
	bool IsInMainMenu() const override;
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override;

	/** Called after console variables have changed. Updates the options that belong to these variables. */
	static void CVarSinkHandler();

	/** Called when the player leaves a game for the main menu. Applies options that wait for the end of the session, and saves all. */
	UFUNCTION(BlueprintCallable)
	void OnExitToMainMenu();
	/** Like OnExitToMainMenu, but called when the process ends. Also switches back to the primary language. */
	UFUNCTION(BlueprintCallable)
	void OnExitToDesktop();

	/** Appends the current video settings, and a line for each option that differs from its default or has a saved value. */
	void GetOptionsDebugData(TArray<FString>& out_debugData) const;
	/** Writes the lines of GetOptionsDebugData to the log. */
	void DumpDynamicOptionsSettings() const;

	// Video quality (QPGameUserSettingsVideo.cpp). "QP.VideoQuality" is a preset for many other options.

	/** Sets all options of the current preset to the preset's values again. */
	UFUNCTION(BlueprintCallable)
	void UpdateVideoQuality();
	/** True if an option differs from the preset. */
	UFUNCTION(BlueprintPure)
	bool IsUsingCustomVideoQualitySettings() const;
	void RunHardwareBenchmark(int32 workScale = 10, float cpuMultiplier = 1.0f, float gpuMultiplier = 1.0f) override;
	/** Sets the option "QP.VideoQuality" to the preset that fits the benchmark results. */
	void ApplyHardwareBenchmarkResults() override;
	/** Runs the benchmark and chooses the preset that fits the results. Returns a message which says that new settings were chosen. */
	UFUNCTION(BlueprintCallable)
	FString RunAndApplyHardwareBenchmark(int32 workScale, float cpuMultiplier, float gpuMultiplier);
	/** Runs the benchmark and makes the fitting preset the default. Options that the player has changed stay. */
	void TryAutoDetectSettings();
	/**
	 * Returns this console variable's value at the current post-processing quality level. If there is none, logs a warning and returns -1.
	 */
	UFUNCTION(BlueprintPure)
	int32 GetDefaultPostProcessQualitySetting(const FString& settingName) const;

	// Upscaling

	/** True if the screen percentage differs from that of the upscaling preset. */
	UFUNCTION(BlueprintPure)
	bool IsUsingCustomScreenPercentage() const;
	UFUNCTION(BlueprintPure)
	static bool IsDLSSSupported();
	UFUNCTION(BlueprintPure)
	static bool IsXeSSSupported();
	/** Returns `method` if the computer supports it, otherwise the best replacement. */
	static EUpscalingMethod ValidateUpscalingMethod(int32 method, bool checkVideoMemory);

	// Graphics API. A choice takes effect at the next start.

	UFUNCTION(BlueprintPure)
	EGraphicsAPI GetCurrentActiveGraphicsAPI() const;
	UFUNCTION(BlueprintPure)
	EGraphicsAPI GetCurrentConfigGraphicsAPI() const;
	UFUNCTION(BlueprintCallable)
	void SetCurrentConfigGraphicsAPI(EGraphicsAPI newGraphicsAPI);
	/** Returns true if the player cannot choose the graphics API. out_forcedApi receives the API that is used instead. */
	UFUNCTION(BlueprintPure)
	bool GetForcedGraphicsAPI(EGraphicsAPI& out_forcedApi) const;

	// Window and video mode. The stable video mode is the last one that the player has confirmed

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
	void ToggleFullscreenMode();

	// Graphics of the world. Each world calls these functions when it begins play.

	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	void UpdateFoliageLoadingDistance(const UObject* worldContext);
	UFUNCTION(BlueprintCallable)
	void UpdatePaniniFOVScaling();
	/** Passes the first-person field of view to the materials of this world. Camera modifiers can limit the field of view. */
	void UpdateFOVScalingForWorld(UWorld* world) const;

	// Colors of building holograms: red, green and blue from 0 to 1 (QPGameUserSettingsPlayer.cpp)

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
	/** Applies the colors to this world. Has to be called after each change of a color. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	void ApplyHologramColoursToCollectionParameterInstance(UObject* worldContext);
	/** Null if no asset is configured. */
	UMaterialParameterCollection* GetHologramMaterialCollectionAsset() const;

	// Keys that the player has assigned, one for each action. SaveSettings writes them to the file.

	void AddPlayerMappedKey(const FQPCustomInputActionMapping& mapping);
	/** Returns false and leaves out_mapping unchanged if the player has not assigned a key. */
	bool GetPlayerMappedKey(FName actionName, FQPCustomInputActionMapping& out_mapping) const;
	UFUNCTION(BlueprintPure)
	TArray<FQPCustomInputActionMapping> GetPlayerMappedKeys() const { return mPlayerMappedKeys; }
	void RemoveAllPlayerMappedKeys() { mPlayerMappedKeys.Empty(); }

	// Languages, identified by culture names. The game starts in the primary language.

	/** Display names by culture name. Set by the options menu. */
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
	/** Switches between the primary and the secondary language, if the player has enabled this. */
	UFUNCTION(BlueprintCallable)
	void QuickSwitchLanguage();
	UFUNCTION(BlueprintCallable)
	void ResetLanguageToPrimary();

	// Online play

	UFUNCTION(BlueprintPure)
	ENetlaceMode GetPreferredNetlaceMode() const { return mPreferredNetlaceMode; }
	/** Also saves all settings. */
	UFUNCTION(BlueprintCallable)
	void SetPreferredNetlaceMode(ENetlaceMode mode);
	UFUNCTION()
	void OnNetlaceModeUpdated() { OnNetlaceModeChangedDelegate.Broadcast(mPreferredNetlaceMode); }
	UPROPERTY(BlueprintAssignable)
	FNetlaceModeChangedDelegate OnNetlaceModeChangedDelegate;

	/** Called when the player has switched the arachnophobia mode on or off. This mode hides spiders. */
	UPROPERTY(BlueprintAssignable)
	FArachnophobiaModeChangedDelegate OnArachnophobiaModeChangedDelegate;

	/** True until the player has accepted the screen that appears at the first launch. */
	UFUNCTION(BlueprintPure)
	bool ShouldShowFirstLaunchPopUpScreen() const;
	UFUNCTION(BlueprintCallable)
	void MarkFirstLaunchPopUpScreenAccepted();

private:
	using FScalabilityCallback = TFunctionRef<void(IConsoleVariable&, const FString& id, const FString& value)>;
	using FOptionCallback = TFunctionRef<void(UQPUserSettingApplyType&, const FVariant&)>;

	/** Creates the options as soon as the modules of all upscalers are loaded. */
	void TryInitUserSettings();
	bool AwaitModuleLoadIfNeeded(FName moduleName);
	void OnModuleChanged(FName moduleName, EModuleChangeReason reason);
	void InitUserSettings();
	/** Removes or converts saved values that options no longer support. */
	void PreSetup();
	void InitSavedValues();
	void SetupBindings();
	void UpdateCvars();
	void TakeValuesToSave();
	// Like GetIntOptionValue and GetBoolOptionValue, but without a warning in the log if the option does not exist.
	int32 GetInt(const TCHAR* id, int32 otherwise = 0) const;
	bool GetBool(const TCHAR* id) const;
	static UWorld* GetGameWorld();
	/** The priority of the variable stays the same. */
	static void SetCvarValue(const TCHAR* cvar, int32 value);

	// Quality presets

	/** Calls the callback for each line of the quality preset that sets an existing console variable. */
	static void ForEachVideoQualityLine(int32 level, FScalabilityCallback callback);
	/** Calls the callback for each option in the quality preset, with the value converted to the option's type. */
	void ForEachVideoQualityOption(int32 level, FOptionCallback callback) const;
	static void SetGroupQualityLevel(const TCHAR* groupName, int32 qualityLevel, int32 numLevels);
	static FString ValidateScalabilityValue(const FString& cvar, const FString& value);
	void InitVideoQualityValues();
	void SetDefaultValuesFromHardwareBenchmark();
	int32 GetVideoQualityLevelFromHardwareBenchmark() const;
	void UpdateVideoQualityCvars(const FString& id);
	void TellRow(const TCHAR* id) const;
	void OnVideoQualityUpdated(const FString& id, const FVariant& value);

	// Upscaling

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

	// Graphics of the world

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

	// Sound, network and arachnophobia mode

	void SetupAudioSettingBindings();
	void SetupAudioOption(const FString& id);
	UFUNCTION()
	void UpdateAudioOption(FString cvar);
	UFUNCTION()
	void OnNetworkQualityUpdated(FString cvar);
	void RefreshNetworkQualityValues();
	UFUNCTION()
	void OnArachnophobiaModeUpdated(FString cvar);

	/** Saved values of integer and bool options. Bool values are stored as 0 and 1. */
	UPROPERTY(Config)
	TMap<FString, int32> mIntValues;
	UPROPERTY(Config)
	TMap<FString, float> mFloatValues;
	UPROPERTY(Config)
	TArray<FQPCustomInputActionMapping> mPlayerMappedKeys;
	/** Empty until the player has chosen a language. */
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
	/** Options by ID, in the order of the menu. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;

	EGameUserSettingsState mState = EGameUserSettingsState::EGUSS_Default;
	/** Graphics API in the configuration when this process was started. */
	TOptional<EGraphicsAPI> mStartupGraphicsAPI;
	Scalability::FQualityLevels mBenchmarkQualityLevels;
	int32 mLastStableFullscreenMode = 0;
	int32 mLastStableResolutionSizeX = 0;
	int32 mLastStableResolutionSizeY = 0;
	/** IDs of the options that are sound parameters. */
	TArray<FString> mAudioOptions;
	TMap<FString, FText> mLanguageData;
	FDelegateHandle mModulesChangedHandle;
};
