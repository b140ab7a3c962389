#pragma once

#include "Saving/SaveHeader.h"
#include "SessionInformation.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "UObject/Interface.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/ScriptInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "QPSaveManagerInterface.generated.h"

class APlayerController;
class USessionMigrationSequence;

/** All saves of one session. They have the same session name. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSessionSaveStruct
{
	GENERATED_BODY()

	FSessionSaveStruct() = default;
	explicit FSessionSaveStruct(const FString& sessionName) : SessionName(sessionName) {}

	UPROPERTY(BlueprintReadOnly)
	FString SessionName = TEXT("NO_SESSION_ID");
	UPROPERTY(BlueprintReadOnly)
	TArray<FSaveHeader> SaveHeaders;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FCreateNewGameParameters
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadWrite)
	FString StartingLocation;
	UPROPERTY(BlueprintReadWrite)
	bool bSkipOnboarding = false;
	/** Rules of the new game; null for the default rules. */
	UPROPERTY(BlueprintReadWrite)
	TScriptInterface<IQPAdvancedGameSettingsInterface> AdvancedGameSettings;
	/** Additional options for the travel URL. */
	UPROPERTY(BlueprintReadWrite)
	TMap<FString, FString> ExtraOptions;
	UPROPERTY()
	TArray<FCustomOnlineSessionSetting> InitialCustomSessionSettings;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FLoadSaveFileParameters
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadWrite)
	bool bEnableAdvancedGameSettings = false;
};

DECLARE_DYNAMIC_DELEGATE(FOnSaveManagerRefreshSaves);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSaveManagerRefreshSavesMulti);
DECLARE_DYNAMIC_DELEGATE_ThreeParams(
	FOnSaveManagerEnumerateSessionsComplete, bool, Success, const TArray<FSessionSaveStruct>&, Sessions, int32, CurrentSession);
DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnSaveMgrInterfaceSaveGameComplete, bool, Success, FText, ErrorMessage);
DECLARE_DYNAMIC_DELEGATE_OneParam(FOnSaveMgrInterfaceDeleteSaveGameComplete, bool, Success);
DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnSaveManagerTransferCompleted, bool, Success, FText, ErrorMessage);
DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnSaveManagerTransferProgress, int32, Progress, int32, Total);

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPSaveManagerInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * Manages saved games for the menus: starts new games, and lists, loads, writes, deletes, uploads and downloads saves. Game thread only.
 */
class VARNHOLT_API IQPSaveManagerInterface
{
	GENERATED_BODY()
public:
	/** Calls CompleteDelegate with the sessions, newest first, and the index of the session that is being played, or -1. */
	UFUNCTION(BlueprintCallable)
	virtual void EnumerateSessions(const FOnSaveManagerEnumerateSessionsComplete& CompleteDelegate) = 0;
	UFUNCTION(BlueprintPure)
	virtual bool IsEnumeratingLocalSaves() const = 0;
	UFUNCTION(BlueprintCallable)
	virtual void DeleteSaveSession(
		const FSessionSaveStruct& Session, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void DeleteSaveFile(
		const FSaveHeader& SaveGame, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate) = 0;
	/** Begins the change to a new world. Returns null if the world cannot be started. */
	UFUNCTION(BlueprintCallable)
	virtual USessionMigrationSequence* CreateNewGame(const FString& SessionName, const FSoftObjectPath& MapAssetName,
		const FCreateNewGameParameters& CreateNewGameParameters, APlayerController* Player) = 0;
	UFUNCTION(BlueprintCallable)
	virtual USessionMigrationSequence* LoadSaveFile(
		const FSaveHeader& SaveGame, const FLoadSaveFileParameters& LoadSaveFileParameters, APlayerController* Player) = 0;
	UFUNCTION(BlueprintPure)
	virtual bool SupportsOnlineSettings() const = 0;
	UFUNCTION(BlueprintCallable)
	virtual void SaveGame(const FString& SaveName, const FOnSaveMgrInterfaceSaveGameComplete& CompleteDelegate) = 0;
	UFUNCTION(BlueprintPure)
	virtual bool IsSaveManagerAvailable() const = 0;

	// Transfers. The default implementations only report that transfers are not supported

	UFUNCTION(BlueprintCallable)
	virtual void UploadSave(const FSaveHeader& Save, const FOnSaveManagerTransferCompleted& CompleteDelegate,
		const FOnSaveManagerTransferProgress& ProgressDelegate);
	UFUNCTION(BlueprintCallable)
	virtual void DownloadSave(const FSaveHeader& SaveGame, const FOnSaveManagerTransferCompleted& CompleteDelegate,
		const FOnSaveManagerTransferProgress& ProgressDelegate);
	UFUNCTION(BlueprintPure)
	virtual bool IsTransferInProgress() const { return false; }

	/** Adds a delegate that is called whenever the saves have changed. A delegate that is added twice is called twice. */
	UFUNCTION(BlueprintCallable)
	virtual void BindOnSavesChanged(const FOnSaveManagerRefreshSaves& OnRefreshSaves);
	UFUNCTION(BlueprintCallable)
	virtual void UnbindOnSavesChanged(const FOnSaveManagerRefreshSaves& OnRefreshSaves);

protected:
	FOnSaveManagerRefreshSavesMulti mOnSavesChanged;
};
