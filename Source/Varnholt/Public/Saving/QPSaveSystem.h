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

/** How well this build supports a save. */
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

/** Old and new name of a map that was renamed. */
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
 * Manages the files of local saves, and starts new games and games from a save. UQPSaveSession reads and writes the world.
 *
 * Exists as long as the game instance. Game thread only.
 */
UCLASS(Config = Engine)
class VARNHOLT_API UQPSaveSystem : public UObject, public IQPSaveManagerInterface
{
	GENERATED_BODY()
public:
	/** Null if the world has no game instance. */
	static UQPSaveSystem* Get(const UObject* worldContext);
	static UQPSaveSystem* Get(UWorld* world);

	void Init();
	void BeginDestroy() override;
	UWorld* GetWorld() const override;

	/** Called when a save was written or deleted. */
	static TMulticastDelegate<void()> OnSaveCollectionChanged;

	// Names (QPSaveSystemNames.cpp). Names from outside must be checked with IsValidSaveName() or CanBeNameOfSave() before they become part
	// of a path

	/** Returns true if a new save can have this name. */
	UFUNCTION(BlueprintPure)
	static bool IsValidSaveName(const FString& saveName);
	/** Returns true if an existing save can have this name. Older saves may have longer names. */
	static bool CanBeNameOfSave(const FString& saveName);
	/** Returns the map name without its path and without editor prefixes. Save headers contain this short name. */
	static FString SanitizeMapName(const FString& mapName);
	static FString RemoveStandalonePrefix(const FString& mapName);

	// New names of renamed maps, classes and objects. These functions return false if there is no new name

	static bool FindNewMapName(const FString& oldName, FString& out_newName);
	static bool FindNewClassName(const FString& oldPath, FString& out_newPath);
	static bool FindNewObjectName(const FString& oldPath, FString& out_newPath);
	/** Returns the new name that AddBlueprintMapRedirector has set for a map. The game itself sets none, but other modules can. */
	static bool FindNewBlueprintWorldMapName(const FString& oldName, FString& out_newName);
	static bool AddBlueprintMapRedirector(const FString& oldName, const FString& newName);
	static void RemoveBlueprintMapRedirector(const FString& oldName);

	// Folders and files (QPSaveSystemFiles.cpp)

	static FString GetSaveDirectoryPath();
	static FString GetBackupSaveDirectoryPath();
	/** Folder for deleted files, and for copies of saves that another world may overwrite. See FQPSavePlatform::SetAside(). */
	static FString GetSetAsideDirectoryPath();
	/** Folder of the saves that come with the project. */
	static FString GetBundledSaveDirectoryPath();
	/** Folders from which saves are read. If two contain a save with the same name, the first folder counts. */
	static void GetSourceSaveDirectoriesPaths(UWorld* world, TArray<FString>& out_directories);
	/** Path to which a save is written. */
	static FString CreateAbsolutePath(UWorld* world, const FString& saveName, bool isInCommon);
	/**
	 * Searches the account's folder, then the common folder. Returns false if there is no such save.
	 *
	 * @param isInCommon   true to search the common folder first
	 */
	static bool GetAbsolutePathForSaveGame(UWorld* world, const FString& saveName, FString& out_path, bool isInCommon = false);
	bool SaveGameExistsSync(const FString& saveName) const;
	/** Returns a log text for a missing save. It names the searched folders, and an existing save with a similar name. */
	FString ExplainMissingSave(const FString& saveName) const;
	/**
	 * Returns an error message if the save belongs to another map than `mapName`, otherwise an empty string.
	 *
	 * @param isNewest   true if the newest save of the game is wanted, and not this one. The message then advises `?continue=`
	 */
	static FString ExplainOtherMap(const FSaveHeader& save, const FString& mapName, bool isNewest);
	/** Returns why no world can be loaded from the save, or an empty string. Reads the whole file. For isNewest, see ExplainOtherMap(). */
	FString ExplainWhyNotToLoad(const FString& saveName, const FString& mapName, bool isInCommon, bool isNewest = false) const;
	static bool SaveFileExistsInCommonSaveDirectory(UWorld* world, const FString& saveName);
	static bool MoveSaveFileFromCommonToEpicLocation(UWorld* world, const FString& saveName);

	/** While true, saves are only read from `Build/SaveGame` in the project folder. Used to test a build with prepared saves. */
	static bool IsVerifyingSaveSystem() { return mIsVerifyingSaveSystem; }
	static void SetIsVerifyingSaveSystem(bool isVerifying) { mIsVerifyingSaveSystem = isVerifying; }
	/** While true, saves are read from and written to GetBundledSaveDirectoryPath(), and do not contain players. */
	static bool IsUsingBundledSaves() { return mIsUsingBundledSaves; }
	static void SetUseBundledSaves(bool useBundledSaves) { mIsUsingBundledSaves = useBundledSaves; }
	/** Like SetUseBundledSaves(), but only until the returned guard is destroyed. The guard then restores the previous value. */
	[[nodiscard]] static TGuardValue<bool> UseBundledSavesMeanwhile(bool useBundledSaves = true)
	{
		return TGuardValue<bool>(mIsUsingBundledSaves, useBundledSaves);
	}

	// Lists of saves (QPSaveSystemLists.cpp)

	TArray<FSaveHeader> NativeEnumerateSaveGamesSync() const;
	void NativeEnumerateSaveGamesAsync();
	/** Lists all saves asynchronously. Then calls onComplete on the game thread, and broadcasts OnEnumerateSaveGamesCompleteDelegate(). */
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
	 * Returns false if the save does not exist, or if this build does not support it.
	 * @param isInCommon   see GetAbsolutePathForSaveGame
	 */
	bool LoadSaveGameHeaderSync(const FString& saveName, FSaveHeader& out_header, bool isInCommon = false) const;
	static bool ParseSaveGameHeader(const FString& saveName, const TArray<uint8>& bytes, FSaveHeader& out_header);

	void GatherUsedSaveIdsAsync();
	void AddSessionNameToUsed(const FString& sessionName) { mUsedSessionNames.Add(sessionName); }
	bool IsSessionNameUsed(const FString& sessionName) const { return mUsedSessionNames.Contains(sessionName); }
	int32 GetLatestSaveGameVersion() const { return mLatestSaveVersion; }

	// Creating, loading and deleting games (QPSaveSystemGames.cpp)

	FString GenerateNewSessionName(UWorld* world);
	using FOnDeleteSaveGamesComplete = TDelegate<void(bool success, void* userData)>;
	void DeleteSaveFiles(const TArray<FString>& saveNames, const FOnDeleteSaveGamesComplete& onComplete, void* userData);
	int32 GetMaxNumBackupSaves() const { return mMaxNumBackupSaves; }

	UFUNCTION(BlueprintCallable)
	static ESaveModCheckResult CheckModdedSaveCompatibility(const FSaveHeader& save, FText& out_message);
	/** Bound by a mod loader. Decides whether a save that was made with mods can be loaded. */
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
	/** Creates a session and travels to its world. Returns the running sequence of steps that does this, or null on failure. */
	USessionMigrationSequence* CreateSessionAndTravelToMap(const FString& sessionName, const FSoftObjectPath& map,
		const FCreateNewGameParameters& parameters, APlayerController* player);
	/** Deletes the oldest backups if there are more than mMaxNumBackupSaves. */
	void BackupSaveCleanup();
	/** Copies saves from an old folder to the folder for players without an account. Moves the originals to a backup folder. */
	void MigrateSavesToNewLocation(UWorld* world, const FString& oldSaveDirectory);

private:
	static bool mIsVerifyingSaveSystem;
	static bool mIsUsingBundledSaves;
	static TArray<FMapRedirector> mBlueprintMapRedirectors;

	UPROPERTY(Config, GlobalConfig)
	TArray<FMapRedirector> mMapRedirectors;
	/** Latest sequence of steps that started a new game or loaded a save. Null if there was none. */
	TWeakObjectPtr<USessionMigrationSequence> mLastSequence;
	/** 0 disables backups. */
	UPROPERTY(Config)
	int32 mMaxNumBackupSaves = 0;
	TSet<FString> mUsedSessionNames;
	/** Highest version of the existing saves, as of the latest search. */
	int32 mLatestSaveVersion = 0;
	/** Broadcast after every asynchronous search for saves. Unlike those in mListings, this delegate belongs to no single search. */
	TSharedPtr<FOnEnumerateSaveGamesComplete> mOnEnumerateSaveGamesComplete;
	/** Delegates of the asynchronous searches that are still running. */
	TArray<TSharedPtr<FOnEnumerateSaveGamesComplete>> mListings;
	FDelegateHandle mSaveCollectionChangedHandle;
};
