#pragma once

#include "Delegates/Delegate.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/TimerHandle.h"
#include "Saving/SaveHeader.h"
#include "Saving/SaveRecords.h"
#include "Templates/SharedPointer.h"
#include "UObject/Object.h"
#include "QPSaveSession.generated.h"

class AActor;
class AQPWorldSettings;
class FVariant;
class ULevel;
struct FCompressedPiece;
struct FContinuedGame;
struct FSessionSaveStruct;

/** Called when a save has ended. The error message is empty on success. */
using FOnSaveGameComplete = TDelegate<void(bool success, const FText& errorMessage, void* userData)>;

/** Reason for which the world is saved. */
enum class ESaveKind : uint8
{
	Manual,
	/** The world is saved in order to restart from this save immediately. */
	Restart,
	Autosave
};

/**
 * Writes the running world to a save, and loads a save into the running world. Belongs to the game mode, so it exists only on the server.
 *
 * Saves all objects that implement IQPSaveInterface, with their members marked with SaveGame. Each streaming level has its own record,
 * which keeps its state while the level is unloaded. All other levels and all objects that were created during the game share another
 * record.
 *
 * Game thread only. When saving, worker threads write the objects while the game thread waits. A background task writes the file.
 */
UCLASS(Config = Engine)
class VARNHOLT_API UQPSaveSession : public UObject
{
	GENERATED_BODY()
public:
	UQPSaveSession();
	/** Null on clients, and in worlds that are not saved. */
	static UQPSaveSession* Get(const UObject* worldContext);
	static UQPSaveSession* Get(UWorld* world);

	/** Registers for level changes, and for the destruction of placed actors. */
	void Init();
	/** Reverts everything that Init() has registered. */
	void Cleanup();
	void BeginDestroy() override;

	// Saving a world (QPSaveSessionSaving.cpp)

	/** Saves the world at the end of this frame. Fails immediately if another save is in progress. */
	void SaveGame(const FString& saveName, const FOnSaveGameComplete& onComplete = {}, void* userData = nullptr,
		ESaveKind kind = ESaveKind::Manual);
	bool IsSaving() const { return mIsSaving; }
	/** Saves the world immediately, and writes the file in the background. There is no callback for the result. */
	void SaveWorldImplementation(const FString& saveName);
	/** Saves the world like SaveWorldImplementation(), but into the folder for saves that are shipped with the project. */
	void BundledSaveWorldImplementation(const FString& saveName);
	/** Writes the current state of a streaming level to its record. */
	void SaveLevelState(ULevel* level, bool isSavedOnRemoval);
	/**
	 * Collects the root objects and all objects with a save interface to which they refer, directly or indirectly.
	 * @param levels   objects outside of these levels are left out
	 */
	static void CollectObjects(const TArray<ULevel*>& levels, const TArray<UClass*>& excludedClasses,
		const TArray<UObject*>& rootSet, TArray<UObject*>& out_objects);
	static TArray<AActor*> GatherSaveActors(ULevel* level);
	static void GenerateRootSet(ULevel* level, TArray<UObject*>& out_rootSet);

	// Loading a world (QPSaveSessionLoading.cpp)

	/**
	 * Loads a save. Call it once, before play begins. If it returns false, the world was not changed. For isInCommon, see
	 * UQPSaveSystem::GetAbsolutePathForSaveGame.
	 */
	bool LoadGame(const FString& saveName, bool isInCommon = false);
	/** Loads the decompressed world data of a save (see SaveRecords.h). If it returns false, nothing was changed. */
	bool SerializeLoadedObjects(FArchive& archive, const FSaveHeader& header);
	/** Returns true if the hash matches, or if the world data can be read to its end. Can be called without a world. */
	static bool IsWorldSound(FArchive& archive, const FSaveHeader& header);
	/** Calls PostLoadGame() on the objects of saves older than version 29. All actors must be initialized. */
	void RoutePostLoadGame();

	// Save files (QPSaveSessionFile.cpp)

	/** Reads or writes the header of a save. Returns false if it is invalid or too old. */
	static bool SerializeHeader(FArchive& archive, FSaveHeader& header);
	static bool ReadFileHeader(const FString& fileName, FSaveHeader& out_header);
	/** Same as ReadFileHeader(), but also logs the call. */
	static bool PeekAtFileHeader(const FString& fileName, FSaveHeader& out_header);
	/** Returns true if the file is not damaged. */
	static bool IsFileSound(const FString& fileName);
	/** Waits until all saves of this process are written, for all worlds. Returns the error message of the last one, empty on success. */
	static FText WaitForFiles();
	/** Locks the session name, so that no other program replaces this world's autosaves. Returns false if it is already locked. */
	bool HoldGame(const FString& sessionName);
	static bool IsGameFree(const FString& sessionName);
	/** Removes the lock files of programs that have ended. */
	static void RemoveOldLocks();

	// Streaming levels (QPSaveSessionLevels.cpp)

	void OnLevelAddedToWorld(ULevel* level, UWorld* world);
	void OnLevelRemovedFromWorld(ULevel* level, UWorld* world);
	static bool IsLODLevel(const ULevel* level);
	static bool IsAlwaysLoadedLevel(const ULevel* level);
	FPerStreamingLevelSaveData& GetLevelSaveData(const ULevel* level);
	FPerStreamingLevelSaveData& GetLevelSaveData(const FString& key, bool isPersistentLevelData);
	const FLevelRecords& GetPerLevelDataMap() const { return mWorldSaveData.PerLevelDataMap; }
	void GetStearmingLevelDataMap(TMap<FString, FPerStreamingLevelSaveData*>& out_map) const;
	const FUnresolvedWorldSaveData& GetUnresolvedWorldSaveData() const { return mWorldSaveData.UnresolvedWorldSaveData; }
	void DumpUnresolvedDestroyedActors() const;
	void PurgeUnresolvedDestroyedActors() { mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors.Reset(); }
	/** Called when an actor that was placed in a level is destroyed, but not when its level is unloaded. */
	TDelegate<void(AActor*)> mOnLevelPlacedActorDestroyed;
	/** Updates a reference from a save. The result names the world cell that contains the object now. */
	static FObjectReferenceDisc FixupObjectReferenceForPartitionedWorld(
		const FObjectReferenceDisc& reference, const AQPWorldSettings& worldSettings);

	// Autosaves (QPSaveSessionAutosave.cpp)

	void SetupAutosave();
	UFUNCTION(BlueprintCallable)
	void Autosave();
	void SetAutoSaveEnabled(bool isEnabled);
	bool IsAutosaveOn() const;
	/**
	 * Saves this world before the players travel to another world.
	 * @param nextSave   save from which the other world will be loaded. The autosave does not overwrite it
	 */
	void AutosaveBeforeLeaving(const FString& nextSave);
	/**
	 * Called when a player types `command` to end the game. Saves this world and waits for the file. Returns an empty string if the game can
	 * end. If it could not be saved, returns a message for the player, and the game has to continue. When the player types the same command
	 * again within half a minute, the game can end in any case.
	 */
	FString SaveBeforeCommand(const FString& command);
	/** In seconds. 0 or less disables autosaves. */
	void SetAutosaveInterval(int32 seconds);
	int32 GetAutosaveInterval() const { return int32(mAutosaveInterval); }
	/** Number of autosaves that are kept, at least 1. The next autosave replaces the oldest. */
	uint8 GetNumRotatingAutosaves() const;
	/** Returns the name and the number of the next autosave. Each call increases the number. */
	FString GenerateAutosaveName(int32& id, const FString& sessionName);

	void SetModMetadata(const FString& metadata) { mModMetadata = metadata; }
	const FString& GetModMetadata() const { return mModMetadata; }
	const FString& GetSaveIdentifier() const { return mSaveHeader.SaveIdentifier; }

	UFUNCTION(BlueprintPure)
	static int32 GetVersion(const FSaveHeader& header) { return header.SaveVersion; }
	UFUNCTION(BlueprintPure)
	static int32 GetBuildVersion(const FSaveHeader& header) { return header.BuildVersion; }
	UFUNCTION(BlueprintPure)
	static FString GetName(const FSaveHeader& header) { return header.SaveName; }
	UFUNCTION(BlueprintPure)
	static FString GetMapName(const FSaveHeader& header) { return header.MapName; }
	UFUNCTION(BlueprintPure)
	static FString GetMapOptions(const FSaveHeader& header) { return header.MapOptions; }
	UFUNCTION(BlueprintPure)
	static FString GetSessionID(const FSaveHeader& header) { return header.SessionName; }
	UFUNCTION(BlueprintPure)
	static int32 GetPlayDurationSeconds(const FSaveHeader& header) { return header.PlayDurationSeconds; }
	UFUNCTION(BlueprintPure)
	static FDateTime GetSaveDateTime(const FSaveHeader& header) { return header.SaveDateTime; }
	UFUNCTION(BlueprintPure)
	static bool GetIsModded(const FSaveHeader& header) { return header.IsModdedSave; }
	UFUNCTION(BlueprintPure)
	static bool GetIsCreativeModeEnabled(const FSaveHeader& header) { return header.IsCreativeModeEnabled; }
	UFUNCTION(BlueprintPure)
	static FString GetLoadedHeaderMetadata(const FSaveHeader& header) { return header.ModMetadata; }
	UFUNCTION(BlueprintPure)
	static FString GetSaveSessionName(const FSessionSaveStruct& session);
	UFUNCTION(BlueprintPure)
	static FString GetSaveSessionID(const FSessionSaveStruct& session) { return GetSaveSessionName(session); }

	/** Save versions of the objects that are being loaded, if they differ from the latest version. */
	static TMap<const UObject*, int32> mObjectToSerailizedVersion;
	/** Number of singletons (game mode and game state) in the loaded save that were redirected to the actors of this world. */
	static int32 mRedirectedSingletonCount;

private:
	void SaveWorldEndOfFrame(UWorld* world, ELevelTick tickType, float deltaSeconds);
	/**
	 * @param isRequested   true if this save was requested with SaveGame()
	 * @param nextSave   save that will be loaded next, so no autosave may replace it
	 */
	void SaveWorld(const FString& wantedName, ESaveKind kind, bool isRequested, const FString& nextSave = FString());
	FSaveHeader MakeHeader() const;
	TArray<FCompressedPiece> WriteWorld();
	void StartBackgroundSave(TArray<FString>&& fileNames, TArray<FCompressedPiece>&& world, const FSaveHeader& header,
		ESaveKind kind, bool isRequested);
	void CompleteRequest(bool success, const FText& errorMessage);

	// Loading

	/** Called when this world was loaded from a save with this header. Later saves use the same SaveIdentifier and ModMetadata. */
	void GoOnFrom(const FSaveHeader& header);
	/** Called when buildings or items of the loaded save are missing. The next save first copies all autosaves, which still have them. */
	void KeepLoadedSaves();
	bool LoadCompressedFileFromDisk(const FString& fileName);
	bool LoadDeprecatedFileFromDisk(const FString& fileName);
	void SerializeLoadedObjectsLegacy(FArchive& archive);
	void DeserializePersistentAndRuntimeState();
	/** Finds or creates the objects in tocBlob, and reads their data from dataBlob. Null for objects that no longer exist in the game. */
	TArray<UObject*> ReadObjects(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, int32 saveVersion);
	void PostLoadObjects(const TArray<UObject*>& objects) const;

	void PrepareLevelActors(ULevel* level);
	void DeserializeStreamingLevelState(ULevel* level);
	void LoadDestroyActors(ULevel* level);
	void LoadLegacyDestroyedActors();
	int32 TryResolveLegacyDestroyedActors(ULevel* level);
	UFUNCTION()
	void OnLevelPlacedActorDestroyed(AActor* actor);
	void CleanupPerLevelData();

	void OnAutosaveIntervalUpdated(const FString& optionId, const FVariant& value);
	void CheckAutoSaveNotificationTimer();
	/** Returns the possible names for the next autosave, firstChoice first. Leaves out nextSave, which must not be overwritten. */
	TArray<FString> GetAutosaveNames(const FString& firstChoice, const FString& nextSave) const;
	/** The program waits for the background task that writes the file. */
	void AutosaveBeforeExit();
	/** Returns false if this world is not saved when it ends. */
	bool SaveBeforeEnd(const FString& nextSave);

	/** Records of all levels. They keep the state of unloaded levels. */
	FWorldSaveData mWorldSaveData;
	/** Returned by GetLevelSaveData() if the level is null or is being destroyed. */
	FPerStreamingLevelSaveData mFallbackLevelSaveData;

	/** Objects from a save that is older than version 29. Their PostLoadGame() is called when all actors are initialized. */
	UPROPERTY()
	TArray<TObjectPtr<UObject>> mLegacyLoadedObjects;
	TArray<FObjectReferenceDisc> mLegacyDestroyedActors;

	/** Header of the save from which this world was loaded. */
	FSaveHeader mSaveHeader;
	FString mModMetadata;

	// Requested save

	bool mIsSaving = false;
	ESaveKind mPendingKind = ESaveKind::Manual;
	FString mPendingSaveName;
	/** Name of the save from which the session restarts. Empty if no restart was requested. */
	FString mRestartSaveName;
	/** Commands that did not end the game because it could not be saved, and when each was typed last. */
	TMap<FString, double> mRefusedCommands;
	/** Until GFrameCounter reaches this value, the world is not saved when it ends, because a command has just saved it. */
	uint64 mNextFrameToSave = 0;
	TSharedRef<FContinuedGame> mContinuedGame;
	FDelegateHandle mPendingSaveWorldHandle;
	FOnSaveGameComplete mOnSaveComplete;
	void* mSaveUserData = nullptr;

	FDelegateHandle mLevelAddedHandle;
	FDelegateHandle mLevelRemovedHandle;

	UPROPERTY(Transient)
	float mAutosaveInterval = 0.f;
	UPROPERTY(Transient)
	bool mAutosaveEnabled = true;
	UPROPERTY(Config)
	int32 mNumRotatingAutosaves = 3;
	FTimerHandle mAutosaveTimer;
	FTimerHandle mNotificationTimer;
	/** Number of seconds between the next notification and the autosave that it announces. */
	float mNotificationLead = 0.f;
};
