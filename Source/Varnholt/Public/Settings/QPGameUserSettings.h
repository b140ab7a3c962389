#pragma once

#include "GameFramework/GameUserSettings.h"
#include "Settings/QPCustomInputActionMapping.h"
#include "Settings/QPOptionInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPGameUserSettings.generated.h"

/** With whom somebody plays online. */
UENUM(BlueprintType)
enum class ENetlaceMode : uint8
{
	Undefined = 0,
	/** Those at machines of the same kind. */
	PlatformOnly = 1,
	CrossPlay = 2
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FNetlaceModeChangedDelegate, ENetlaceMode, mode);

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
	/** Hands the first-person field of view to what draws the world. A camera that limits the view tempers it. */
	void UpdateFOVScalingForWorld(UWorld* world) const;
	/** From a window to the whole screen and back. */
	void ToggleFullscreenMode();

	bool HasInitialized() const { return !mUserSettings.IsEmpty(); }
	/** Once. */
	TMulticastDelegate<void()> mOnUserSettingsInitialized;

	void ApplyChanges() override { ApplySettings(true); }
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override { return GetQPGameUserSettings(); }
	bool IsGlobalManager() const override { return true; }
	/** Clients are never told, and answer yes. */
	bool IsInMainMenu() const override;
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override;

	/** Variables that have an option were changed by somebody else: the options follow. */
	static void CVarSinkHandler();
	/** Red, green and blue, from 0 to 1. */
	const FVector& GetBuildHologramColour() const { return mBuildHologramColour; }

	// The player's own keys, one for each action. Kept in the file with the next SaveSettings.

	void AddPlayerMappedKey(const FQPCustomInputActionMapping& mapping);
	/** False, and nothing changes, when the player has chosen none. */
	bool GetPlayerMappedKey(FName actionName, FQPCustomInputActionMapping& out_mapping) const;
	UFUNCTION(BlueprintPure)
	TArray<FQPCustomInputActionMapping> GetPlayerMappedKeys() const { return mPlayerMappedKeys; }
	void RemoveAllPlayerMappedKeys() { mPlayerMappedKeys.Empty(); }

	// Languages, by the names of their cultures. The game speaks the primary one when it starts.

	UFUNCTION(BlueprintCallable)
	void SetPrimaryLanguage(const FString& language);
	UFUNCTION(BlueprintCallable)
	void SetSecondaryLanguage(const FString& language) { mSecondaryLanguage = language; }
	UFUNCTION(BlueprintPure)
	FString GetSecondaryLanguage() const { return mSecondaryLanguage; }
	/** From the one to the other, if the player wants to have that. */
	void QuickSwitchLanguage();
	void ResetLanguageToPrimary();

	UFUNCTION(BlueprintPure)
	ENetlaceMode GetPreferredNetlaceMode() const { return mPreferredNetlaceMode; }
	/** Kept in the file at once. */
	UFUNCTION(BlueprintCallable)
	void SetPreferredNetlaceMode(ENetlaceMode mode);
	UPROPERTY(BlueprintAssignable)
	FNetlaceModeChangedDelegate OnNetlaceModeChangedDelegate;

	/** Values that waited for the end of the session are taken now. What was reset and never applied is saved, too. */
	UFUNCTION(BlueprintCallable)
	void OnExitToMainMenu();
	/** The same at the end of the game. */
	UFUNCTION(BlueprintCallable)
	void OnExitToDesktop();

	/** A line for each option that somebody has changed. */
	void GetOptionsDebugData(TArray<FString>& out_debugData) const;
	/** The same for the log. */
	void DumpDynamicOptionsSettings() const;

private:
	void InitUserSettings();
	/** Forgets values that options had once and do not have any more. */
	void PreSetup();
	void InitSavedValues();
	/** True when the file does not have them yet. */
	bool TakeValuesToSave();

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
	ENetlaceMode mPreferredNetlaceMode = ENetlaceMode::Undefined;
	/** By id, in the order of the menu. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;
};
