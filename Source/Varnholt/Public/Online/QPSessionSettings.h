#pragma once

#include "Subsystems/GameInstanceSubsystem.h"
#include "UObject/SoftObjectPath.h"
#include "QPSessionSettings.generated.h"

class APlayerController;
class AQPGameMode;
class UQPSessionSettingsModel;
class USessionDefinition;
class UWorld;
struct FCommonSessionCreationSettings;
struct FCreateNewGameParameters;
struct FSessionSettingsProfile;

/** Identifies a profile of a session definition by a text: "Definition/Profile". */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSessionProfilePath
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadWrite)
	FString Path;
};

/**
 * Stores which kind of online session the player hosts, and its settings. Saved between runs.
 *
 * Menus change a UQPSessionSettingsModel, and pass it to ApplySettingsModel. This also changes the running game. If the kind of session
 * changes, the game is saved and loaded again. Game thread only.
 */
UCLASS(Config = GameUserSettings)
class VARNHOLT_API UQPSessionSettings : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	using FOnDefinitionChanged = TMulticastDelegate<void(USessionDefinition*)>;

	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;

	/** Session definition that is selected in the settings. The next session will use it. */
	USessionDefinition* GetCurrentSessionDefinition() const { return mCurrentSessionDefinition; }
	/** Session definition of the loaded world. Null outside sessions. */
	USessionDefinition* GetActiveSessionDefinition() const { return mActiveSessionDefinition; }
	FDelegateHandle AddOnActiveSessionDefinitionChangedDelegate(FOnDefinitionChanged::FDelegate listener)
	{
		return OnActiveSessionDefinitionChanged.Add(MoveTemp(listener));
	}
	FDelegateHandle AddOnCurrentSessionDefinitionChangedDelegate(FOnDefinitionChanged::FDelegate listener)
	{
		return OnCurrentSessionDefinitionChanged.Add(MoveTemp(listener));
	}

	/** Returns the profile that was last used with the definition. If that profile no longer exists, returns the default profile. */
	UFUNCTION(BlueprintCallable)
	FName GetCurrentProfileForSessionDefinition(USessionDefinition* sessionDefinition) const;
	UFUNCTION(BlueprintCallable)
	void SetSessionSettingsProfile(FName profileName);

	UFUNCTION(BlueprintPure)
	FSessionProfilePath MakeSessionProfilePathFromDefinitionAndProfile(
		USessionDefinition* sessionDefinition, const FSessionSettingsProfile& profile) const;
	UFUNCTION(BlueprintPure)
	FSessionProfilePath MakeSessionProfilePathFromDefinitionAndProfileName(
		USessionDefinition* sessionDefinition, FName profileName) const;
	UFUNCTION(BlueprintPure)
	USessionDefinition* SessionDefinitionFromProfilePath(const FSessionProfilePath& path) const;
	UFUNCTION(BlueprintPure)
	FName SessionProfileNameFromProfilePath(const FSessionProfilePath& path) const;
	UFUNCTION(BlueprintPure)
	FSessionSettingsProfile SessionProfileFromProfilePath(const FSessionProfilePath& path) const;

	/** @param playerController   the host, or null on servers without one */
	UFUNCTION(BlueprintPure)
	static FCommonSessionCreationSettings MakeSessionCreationSettings(APlayerController* playerController,
		const FString& sessionName, const FSoftObjectPath& mapPath, const FCreateNewGameParameters& parameters);

	/** @param gameMode   game mode of the running game, or null in the main menu */
	UFUNCTION(BlueprintCallable)
	UQPSessionSettingsModel* MakeSessionSettingsModel(AQPGameMode* gameMode);
	UFUNCTION(BlueprintCallable)
	void ApplySettingsModel(UQPSessionSettingsModel* model);

private:
	void PostLoadMap(UWorld* world);
	void SetActiveSessionDefinition(USessionDefinition* definition);
	void RestartSession();
	void ApplyProfileToSession() const;

	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<USessionDefinition> mCurrentSessionDefinition;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<USessionDefinition> mActiveSessionDefinition;
	UPROPERTY(Config)
	FName mSessionDefinitionName;
	UPROPERTY(Config, BlueprintReadOnly)
	FName mSessionSettingsProfile;
	UPROPERTY(Config)
	TMap<FName, FName> mLastUsedProfilePerSessionDefinition;

	FOnDefinitionChanged OnActiveSessionDefinitionChanged;
	FOnDefinitionChanged OnCurrentSessionDefinitionChanged;
};
