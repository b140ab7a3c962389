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
struct FSavedLine;
struct FSessionSaveStruct;

/** Tells how a save ended: on success the text is empty. */
using FOnSaveGameComplete = TDelegate<void(bool success, const FText& errorMessage, void* userData)>;

/** Why a world is saved. What nobody asked for by name must not cost anything that may still be wanted. */
enum class ESaveKind : uint8
{
	Manual,
	/** To begin anew from it at once. */
	Restart,
	Autosave
};

/**
 * Turns the running world into a save, and a save into the running world. The game mode of a server has one.
 *
 * Objects that implement IQPSaveInterface are saved; the members marked SaveGame are written. Each level that comes and goes has a
 * record of its own, which keeps the level's state while it is away. The persistent level, the levels that are always there, and
 * everything made in play share another.
 *
 * Game thread, apart from the work of writers: the objects are written by all cores while the game thread waits, and the file is
 * made by a background task.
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

	/** From here on it hears of levels, and of actors of theirs that are destroyed. */
	void Init();
	/** Takes everything back that Init registered. */
	void Cleanup();
	void BeginDestroy() override;

	// Saving (QPSaveSessionSaving.cpp).

	/** Saves the world at the end of this frame. Refused at once while another save is under way. */
	void SaveGame(const FString& saveName, const FOnSaveGameComplete& onComplete = {}, void* userData = nullptr,
		ESaveKind kind = ESaveKind::Manual);
	bool IsSaving() const { return mIsSaving; }
	/** Gathers the world now; the file is written in the background. Nobody is told how that ends. No remote call, in spite of its name. */
	void SaveWorldImplementation(const FString& saveName);
	/** The same, into the folder of the project's own saves. */
	void BundledSaveWorldImplementation(const FString& saveName);
	/** Brings the record of a level up to date that comes and goes. */
	void SaveLevelState(ULevel* level, bool isSavedOnRemoval);
	/**
	 * The roots, then all that they refer to and that is saved, wave by wave. Needs no session.
	 * @param levels   where else than in these an object lies, it is left out
	 */
	static void CollectObjects(const TArray<ULevel*>& levels, const TArray<UClass*>& excludedClasses,
		const TArray<UObject*>& rootSet, TArray<UObject*>& out_objects);
	static TArray<AActor*> GatherSaveActors(ULevel* level);
	static void GenerateRootSet(ULevel* level, TArray<UObject*>& out_rootSet);

	// Loading (QPSaveSessionLoading.cpp).

	/** Once, before play begins. False leaves the world as its map made it. See UQPSaveSystem::GetAbsolutePathForSaveGame. */
	bool LoadGame(const FString& saveName, bool isInCommon = false);
	/** Loads the decompressed body of a save: see SaveRecords.h. False leaves everything as it was. */
	bool SerializeLoadedObjects(FArchive& archive, const FSaveHeader& header);
	/** Whether such a body can be read to its end. Needs no world. */
	static bool IsWorldSound(FArchive& archive, const FSaveHeader& header);
	/** Tells the objects of a save before version 29 that they are loaded. For when all actors are initialised. */
	void RoutePostLoadGame();

	// Files (QPSaveSessionFile.cpp).

	/** False for a header that is no header, or too old. */
	static bool SerializeHeader(FArchive& archive, FSaveHeader& header);
	/** Also works when only the copy at the end of the file is sound. */
	static bool ReadFileHeader(const FString& fileName, FSaveHeader& out_header);
	/** The same, with a line in the log. */
	static bool PeekAtFileHeader(const FString& fileName, FSaveHeader& out_header);
	/** Reads all of it, and changes nothing. */
	static bool IsFileSound(const FString& fileName);
	/** Returns when all saves of this process are written, whichever world they came from. */
	static void WaitForFiles();
	/**
	 * From now on no other program saves that game: its autosaves would take the place of those of this world. False when another
	 * one plays it.
	 */
	bool HoldGame(const FString& sessionName);
	static bool IsGameFree(const FString& sessionName);
	/** Removes the lock files of programs that have ended. */
	static void RemoveOldLocks();

	// Levels that come and go (QPSaveSessionLevels.cpp).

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
	/** The actor came with its level and will not come again. */
	TDelegate<void(AActor*)> mOnLevelPlacedActorDestroyed;
	/** A reference from before the world had cells, as it is today. */
	static FObjectReferenceDisc FixupObjectReferenceForPartitionedWorld(
		const FObjectReferenceDisc& reference, const AQPWorldSettings& worldSettings);

	// Autosaves (QPSaveSessionAutosave.cpp).

	void SetupAutosave();
	UFUNCTION(BlueprintCallable)
	void Autosave();
	void SetAutoSaveEnabled(bool isEnabled);
	bool IsAutosaveOn() const;
	/**
	 * On the way to another world, while this one is still whole.
	 * @param nextSave   what the other world begins with: that file stays as it is
	 */
	void AutosaveBeforeLeaving(const FString& nextSave);
	/** Seconds; 0 and below for none. */
	void SetAutosaveInterval(int32 seconds);
	int32 GetAutosaveInterval() const { return int32(mAutosaveInterval); }
	/** So many autosaves are kept; the next one takes the place of the oldest. At least 1. */
	uint8 GetNumRotatingAutosaves() const;
	/** Counts on: each call gives the name of the next autosave, and its number. */
	FString GenerateAutosaveName(int32& id, const FString& sessionName);

	// What the save says of itself.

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

	/** The save version that objects of the present pass were written with, where it is not the latest. */
	static TMap<const UObject*, int32> mObjectToSerailizedVersion;
	/** How many of the two, the mode and the state of the game, the present load has met. */
	static int32 mRedirectedSingletonCount;

private:
	// Saving.

	void SaveWorldEndOfFrame(UWorld* world, ELevelTick tickType, float deltaSeconds);
	/**
	 * @param isRequested   it is the one that SaveGame accepted
	 * @param nextSave      is needed in a moment: no autosave takes its place
	 */
	void SaveWorld(const FString& wantedName, ESaveKind kind, bool isRequested, const FString& nextSave = FString());
	FSaveHeader MakeHeader() const;
	TArray<FCompressedPiece> WriteWorld();
	void StartBackgroundSave(TArray<FString>&& fileNames, TArray<FCompressedPiece>&& world, const FSaveHeader& header,
		ESaveKind kind, bool isRequested);
	void CompleteRequest(bool success, const FText& errorMessage);

	// Loading.

	/** From here on this world is the game of that save. */
	void GoOnFrom(const FSaveHeader& header);
	bool LoadCompressedFileFromDisk(const FString& fileName);
	bool LoadDeprecatedFileFromDisk(const FString& fileName);
	void SerializeLoadedObjectsLegacy(FArchive& archive);
	void DeserializePersistentAndRuntimeState();
	/** Finds or makes the objects of a record, and fills them. Nulls stand for what is no longer there. */
	TArray<UObject*> ReadObjects(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, int32 saveVersion);
	void PostLoadObjects(const TArray<UObject*>& objects) const;

	// Levels and their actors.

	void PrepareLevelActors(ULevel* level);
	void DeserializeStreamingLevelState(ULevel* level);
	void LoadDestroyActors(ULevel* level);
	void LoadLegacyDestroyedActors();
	int32 TryResolveLegacyDestroyedActors(ULevel* level);
	UFUNCTION()
	void OnLevelPlacedActorDestroyed(AActor* actor);
	void CleanupPerLevelData();

	// Autosaves.

	void OnAutosaveIntervalUpdated(const FString& optionId, const FVariant& value);
	void CheckAutoSaveNotificationTimer();
	/** Among these, the next autosave takes the first that is free, or that of the oldest save. */
	TArray<FString> GetAutosaveNames(const FString& firstChoice, const FString& nextSave) const;
	/** The end of the program waits for background tasks, and so for the file. */
	void AutosaveBeforeExit();
	void SaveBeforeEnd(const FString& nextSave);

	/** The state of each level, kept up to date while the level is away. */
	FWorldSaveData mWorldSaveData;
	/** What GetLevelSaveData answers for levels that are gone or going. */
	FPerStreamingLevelSaveData mFallbackLevelSaveData;

	/** Objects of a save before version 29: told when all actors are initialised. */
	UPROPERTY()
	TArray<TObjectPtr<UObject>> mLegacyLoadedObjects;
	TArray<FObjectReferenceDisc> mLegacyDestroyedActors;

	/** The header of the save that this world came from. */
	FSaveHeader mSaveHeader;
	FString mModMetadata;

	// The save that was asked for.

	bool mIsSaving = false;
	ESaveKind mPendingKind = ESaveKind::Manual;
	FString mPendingSaveName;
	/** The save that this world wrote last, if that was one to restart from. Whoever goes on with it loses nothing of this world. */
	FString mRestartSaveName;
	TSharedRef<FSavedLine> mLine;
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
	/** So many seconds ahead the next notification comes. */
	float mNotificationLead = 0.f;
};
