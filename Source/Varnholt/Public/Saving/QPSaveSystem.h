#pragma once

#include "Saving/QPSaveManagerInterface.h"
#include "Saving/QPSavePlatform.h"
#include "Templates/Utility.h"
#include "QPSaveSystem.generated.h"

UENUM(BlueprintType)
enum class ESaveSortMode : uint8
{
	SSM_Name = 0,
	SSM_Time = 1
};

UENUM(BlueprintType)
enum class ESaveSortDirection : uint8
{
	SSD_Ascending = 0,
	SSD_Descending = 1
};

UENUM(BlueprintType)
enum class ESaveExists : uint8
{
	SE_DoesntExist = 0,
	SE_ExistsInSameSession = 1,
	SE_ExistsInOtherSession = 2
};

/** How well this build gets on with a save. */
UENUM(BlueprintType)
enum class ESaveState : uint8
{
	SS_Unsupported = 0,
	SS_Volatile = 1,
	SS_Supported = 2,
	SS_Newer = 3
};

UENUM(BlueprintType)
enum class ESaveModCheckResult : uint8
{
	MCR_Unknown = 0,
	MCR_Supported = 1,
	MCR_Volatile = 2,
	MCR_Incompatible = 3
};

/** A map that was renamed. */
USTRUCT()
struct VARNHOLT_API FMapRedirector
{
	GENERATED_BODY()

	UPROPERTY()
	FString OldMapName;
	UPROPERTY()
	FString NewMapName;
};

/**
 * The saves of this machine: lists, names, loads, deletes and backs them up. As old as the game instance. Game thread.
 *
 * The world itself is saved and loaded by its UQPSaveSession.
 */
UCLASS(Config = Engine)
class VARNHOLT_API UQPSaveSystem : public UObject, public IQPSaveManagerInterface
{
	GENERATED_BODY()
public:
	/** Null outside a game. */
	static UQPSaveSystem* Get(const UObject* worldContext);
	static UQPSaveSystem* Get(UWorld* world);

	void Init();
	void BeginDestroy() override;
	UWorld* GetWorld() const override;

	/** A save was written or deleted. */
	static TMulticastDelegate<void()> OnSaveCollectionChanged;

	// Names (QPSaveSystemNames.cpp). Whatever comes from outside passes one of the first two before it becomes part of a path.

	/** Whether a new save can be called so. */
	UFUNCTION(BlueprintPure)
	static bool IsValidSaveName(const FString& saveName);
	/** Whether there may be such a save. Older ones have longer names. */
	static bool CanBeNameOfSave(const FString& saveName);
	/** The short name that headers have. */
	static FString SanitizeMapName(const FString& mapName);
	static FString RemoveStandalonePrefix(const FString& mapName);

	// What is called otherwise today. False when nothing is known of it.

	static bool FindNewMapName(const FString& oldName, FString& out_newName);
	static bool FindNewClassName(const FString& oldPath, FString& out_newPath);
	static bool FindNewObjectName(const FString& oldPath, FString& out_newPath);
	/** For modules that read blueprints of other maps. The game itself names none: what it stores belongs to no map. */
	static bool FindNewBlueprintWorldMapName(const FString& oldName, FString& out_newName);
	static bool AddBlueprintMapRedirector(const FString& oldName, const FString& newName);
	static void RemoveBlueprintMapRedirector(const FString& oldName);

	// Folders and files (QPSaveSystemFiles.cpp).

	static FString GetSaveDirectoryPath();
	static FString GetBackupSaveDirectoryPath();
	/** Of files that players deleted, or that had to make way for what was played elsewhere. */
	static FString GetSetAsideDirectoryPath();
	/** Saves that come with the project. */
	static FString GetBundledSaveDirectoryPath();
	/** The folders from which saves are read. Where two have a save of one name, that in the first counts. */
	static void GetSourceSaveDirectoriesPaths(UWorld* world, TArray<FString>& out_directories);
	/** Where a save is written to. */
	static FString CreateAbsolutePath(UWorld* world, const FString& saveName, bool isInCommon);
	/**
	 * False when there is no such save.
	 * @param isInCommon   where both the account and the common folder have one, the common one is meant
	 */
	static bool GetAbsolutePathForSaveGame(UWorld* world, const FString& saveName, FString& out_path, bool isInCommon = false);
	bool SaveGameExistsSync(const FString& saveName) const;
	/** What the log tells when there is no such save: the folders that were searched, and the save that may be meant. */
	FString ExplainMissingSave(const FString& saveName) const;
	/** Empty when a world of that map can go on from the save. */
	static FString ExplainOtherMap(const FSaveHeader& save, const FString& mapName);
	/** Asked before a server leaves a running game for that save. Reads the whole file. Empty when a world can begin with it. */
	FString ExplainWhyNotToLoad(const FString& saveName, const FString& mapName, bool isInCommon) const;
	static bool SaveFileExistsInCommonSaveDirectory(UWorld* world, const FString& saveName);
	static bool MoveSaveFileFromCommonToEpicLocation(UWorld* world, const FString& saveName);

	/** While set, saves are only read from `Build/SaveGame` beside the content, where whoever checks a build puts some. */
	static bool IsVerifyingSaveSystem() { return mIsVerifyingSaveSystem; }
	static void SetIsVerifyingSaveSystem(bool isVerifying) { mIsVerifyingSaveSystem = isVerifying; }
	/** While set, saves come from GetBundledSaveDirectoryPath and go there, and hold no players. */
	static bool IsUsingBundledSaves() { return mIsUsingBundledSaves; }
	static void SetUseBundledSaves(bool useBundledSaves) { mIsUsingBundledSaves = useBundledSaves; }
	/** The same for as long as the answer lives: whoever only needs it for a moment cannot forget to end it. */
	[[nodiscard]] static TGuardValue<bool> UseBundledSavesMeanwhile(bool useBundledSaves = true)
	{
		return TGuardValue<bool>(mIsUsingBundledSaves, useBundledSaves);
	}

	// Lists (QPSaveSystemLists.cpp).

	TArray<FSaveHeader> NativeEnumerateSaveGamesSync() const;
	void NativeEnumerateSaveGamesAsync();
	/** Answers once, on the game thread, and then tells whoever hears of every list. */
	void NativeEnumerateSaveGamesAsync(TFunction<void(const TArray<FSaveHeader>& saves)> onComplete);
	FOnEnumerateSaveGamesComplete& OnEnumerateSaveGamesCompleteDelegate() const { return *mOnEnumerateSaveGamesComplete; }
	using FOnEnumerateSessionsComplete =
		TDelegate<void(bool success, const TArray<FSessionSaveStruct>& sessions, int32 currentSession)>;
	void NativeEnumerateSessionsAsync(const FOnEnumerateSessionsComplete& onComplete);

	UFUNCTION(BlueprintCallable)
	static void GroupSavesPerSession(const TArray<FSaveHeader>& saves, TArray<FSessionSaveStruct>& out_sessions);
	UFUNCTION(BlueprintCallable)
	static void SortSaves(UPARAM(ref) TArray<FSaveHeader>& saves, ESaveSortMode mode, ESaveSortDirection direction);
	UFUNCTION(BlueprintCallable)
	static void SortSessions(UPARAM(ref) TArray<FSessionSaveStruct>& sessions, ESaveSortMode mode, ESaveSortDirection direction);
	UFUNCTION(BlueprintPure)
	static ESaveExists GetCachedSaveExists(
		const TArray<FSaveHeader>& saves, const FString& saveName, const FString& sessionName, FString& out_sessionName);
	UFUNCTION(BlueprintPure)
	static ESaveExists GetCachedSaveExistsInSessions(
		const TArray<FSessionSaveStruct>& sessions, const FString& saveName, int32 sessionIndex);
	UFUNCTION(BlueprintPure)
	static ESaveState GetSaveState(const FSaveHeader& save);

	/**
	 * False when there is no such save, or none that this build knows.
	 * @param isInCommon   see GetAbsolutePathForSaveGame
	 */
	bool LoadSaveGameHeaderSync(const FString& saveName, FSaveHeader& out_header, bool isInCommon = false) const;
	static bool ParseSaveGameHeader(const FString& saveName, const TArray<uint8>& bytes, FSaveHeader& out_header);

	void GatherUsedSaveIdsAsync();
	void AddSessionNameToUsed(const FString& sessionName) { mUsedSessionNames.Add(sessionName); }
	bool IsSessionNameUsed(const FString& sessionName) const { return mUsedSessionNames.Contains(sessionName); }
	int32 GetLatestSaveGameVersion() const { return mLatestSaveVersion; }

	// Games (QPSaveSystemGames.cpp).

	FString GenerateNewSessionName(UWorld* world);
	using FOnDeleteSaveGamesComplete = TDelegate<void(bool success, void* userData)>;
	void DeleteSaveFiles(const TArray<FString>& saveNames, const FOnDeleteSaveGamesComplete& onComplete, void* userData);
	int32 GetMaxNumBackupSaves() const { return mMaxNumBackupSaves; }

	UFUNCTION(BlueprintCallable)
	static ESaveModCheckResult CheckModdedSaveCompatibility(const FSaveHeader& save, FText& out_message);
	/** A loader of mods binds it, and says which modded saves can be opened. */
	static TDelegate<ESaveModCheckResult(const FSaveHeader& save, FText& out_message)> CheckModdedSaveCompatibilityDelegate;

	void EnumerateSessions(const FOnSaveManagerEnumerateSessionsComplete& CompleteDelegate) override;
	bool IsEnumeratingLocalSaves() const override { return true; }
	void DeleteSaveSession(
		const FSessionSaveStruct& Session, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate) override;
	void DeleteSaveFile(const FSaveHeader& SaveGame, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate) override;
	USessionMigrationSequence* CreateNewGame(const FString& SessionName, const FSoftObjectPath& MapAssetName,
		const FCreateNewGameParameters& CreateNewGameParameters, APlayerController* Player) override;
	USessionMigrationSequence* LoadSaveFile(
		const FSaveHeader& SaveGame, const FLoadSaveFileParameters& LoadSaveFileParameters, APlayerController* Player) override;
	bool SupportsOnlineSettings() const override;
	void SaveGame(const FString& SaveName, const FOnSaveMgrInterfaceSaveGameComplete& CompleteDelegate) override;
	bool IsSaveManagerAvailable() const override { return true; }

protected:
	/** Announces the session and travels to it; the sequence has begun. Null when that cannot be. */
	USessionMigrationSequence* CreateSessionAndTravelToMap(const FString& sessionName, const FSoftObjectPath& map,
		const FCreateNewGameParameters& parameters, APlayerController* player);
	/** Deletes the oldest backups beyond the number that is kept. */
	void BackupSaveCleanup();
	/** Copies the saves of a folder of old into the common one, and moves the originals to a folder beside theirs. */
	void MigrateSavesToNewLocation(UWorld* world, const FString& oldSaveDirectory);

private:
	static bool mIsVerifyingSaveSystem;
	static bool mIsUsingBundledSaves;
	static TArray<FMapRedirector> mBlueprintMapRedirectors;

	UPROPERTY(Config, GlobalConfig)
	TArray<FMapRedirector> mMapRedirectors;
	/** The way into a game that somebody chose last. */
	TWeakObjectPtr<USessionMigrationSequence> mLastSequence;
	/** 0 for no backups. */
	UPROPERTY(Config)
	int32 mMaxNumBackupSaves = 0;
	TSet<FString> mUsedSessionNames;
	/** The highest version among the saves that were listed last. */
	int32 mLatestSaveVersion = 0;
	/** Tells other subsystems of every list of saves. */
	TSharedPtr<FOnEnumerateSaveGamesComplete> mOnEnumerateSaveGamesComplete;
	/** The lists that are being made. */
	TArray<TSharedPtr<FOnEnumerateSaveGamesComplete>> mListings;
	FDelegateHandle mSaveCollectionChangedHandle;
};
