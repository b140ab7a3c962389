#include "Async/Async.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "HAL/CriticalSection.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformMutex.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "Interface/QPFailedSaveMessage.h"
#include "Internationalization/Text.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Misc/ScopeLock.h"
#include "Misc/SecureHash.h"
#include "Online/QPChatManager.h"
#include "Saving/CompressedArchives64.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/ArchiveProxy.h"
#include "Serialization/MemoryReader.h"
#include "Templates/Function.h"
#include "Templates/UniquePtr.h"
#include "VarnholtLog.h"

#include <cstdlib>
#include <string.h>

// A save file consists of a header and a compressed body: the number of bytes of the world (see SaveRecords.h), and these bytes.
//
// Saves before version 41 store the number of bytes with 32 bits. Saves before version 21 are not compressed, and have no such number.
// Files from earlier builds may contain more data behind the body, which is ignored (see FindEndOfBody).

static constexpr int32 FirstSaveWithLargeBody = 41;

// Header

bool UQPSaveSession::SerializeHeader(FArchive& archive, FSaveHeader& header)
{
	uint32 version = FSaveHeaderVersion::LatestVersion;
	archive << version;
	if (version < 1 || version > FSaveHeaderVersion::LatestVersion || archive.IsError())
	{
		return false;
	}
	archive.SetCustomVersion(FSaveHeaderVersion::GUID, int32(version), TEXT("SaveHeaderVersion"));

	archive << header.SaveVersion << header.BuildVersion << header.MapName << header.MapOptions;
	if (version >= FSaveHeaderVersion::SessionNumber && version < FSaveHeaderVersion::SessionNameAndDate)
	{
		int32 sessionNumber = 0;
		archive << sessionNumber;
		header.SessionName = FString::FromInt(sessionNumber);
	}
	else if (version >= FSaveHeaderVersion::SessionNameAndDate)
	{
		archive << header.SessionName;
	}
	if (version >= FSaveHeaderVersion::PlayDuration)
	{
		archive << header.PlayDurationSeconds;
	}
	if (version >= FSaveHeaderVersion::SessionNameAndDate)
	{
		archive << header.SaveDateTime;
		// The next save of the game gets a later time, which must be possible, too. So the limit moves on with the clock. It is far away,
		// because the clock may have been set back to 1970.
		const FDateTime last = FDateTime::UtcNow() + FTimespan::FromDays(100 * 365.0);
		if (archive.IsLoading() && (header.SaveDateTime < FDateTime::MinValue() || header.SaveDateTime > last))
		{
			header.SaveDateTime = FDateTime::MinValue();
		}
	}
	if (version >= FSaveHeaderVersion::ReservedByte)
	{
		uint8 reserved = 0;
		archive << reserved;
	}
	if (version >= FSaveHeaderVersion::EditorObjectVersion)
	{
		archive << header.EditorObjectVersion;
	}
	if (version >= FSaveHeaderVersion::Mods)
	{
		archive << header.ModMetadata << header.IsModdedSave;
	}
	if (version >= FSaveHeaderVersion::SaveIdentifier)
	{
		archive << header.SaveIdentifier;
	}
	if (version >= FSaveHeaderVersion::PartitionedWorld)
	{
		archive << header.IsPartitionedWorld;
	}
	if (version >= FSaveHeaderVersion::Hash)
	{
		archive << header.HasHash;
		if (header.HasHash)
		{
			archive.Serialize(header.SaveDataHash, sizeof(header.SaveDataHash));
		}
		else
		{
			UE_LOG(LogSave, Warning,
				TEXT("Stored hash for save game data was null, save has been edited by a thrid party application, or it has been "
					 "corrupted."));
			header.IsEditedSave = true;
		}
	}
	if (version >= FSaveHeaderVersion::CreativeMode)
	{
		archive << header.IsCreativeModeEnabled;
	}
	return header.SaveVersion >= FSaveHeader::OldestUsableSave && !archive.IsError();
}

namespace
{
	/** Refuses extremely long texts. Otherwise, a damaged file could use up the memory as soon as the main menu lists it. */
	struct FHeaderReader : FArchiveProxy
	{
		explicit FHeaderReader(FArchive& file) : FArchiveProxy(file) { ArMaxSerializeSize = 16 << 20; }
	};
}

bool UQPSaveSession::ReadFileHeader(const FString& fileName, FSaveHeader& out_header)
{
	const TUniquePtr<FArchive> file(IFileManager::Get().CreateFileReader(*fileName));
	if (!file)
	{
		return false;
	}
	FHeaderReader reader(*file);
	return SerializeHeader(reader, out_header);
}

bool UQPSaveSession::PeekAtFileHeader(const FString& fileName, FSaveHeader& out_header)
{
	UE_LOG(LogSave, Log, TEXT("PeekAtFileHeader"));
	return ReadFileHeader(fileName, out_header);
}

// Writing a save file

/** Tells which saves belong to the past of the running world. Holds a lock that prevents other processes from loading the same game. */
struct FContinuedGame
{
	// The past consists of all saves up to the loaded one, and of the saves that this world has written. Other saves are copied before
	// autosaves overwrite them (see KeepOtherSaves).

	/** Time of the loaded save. */
	FDateTime LoadedSaveTime = FDateTime::MinValue();
	/** Time of the first save that this world has written. Only the thread that writes saves uses it. */
	FDateTime FirstSaveTime = FDateTime::MaxValue();
	/** Session name of the locked game. The lock is held while the world exists or is being written to the disk. */
	FString HeldGame;
	TSharedPtr<UE::FPlatformSystemWideMutex> Lock;
};

namespace
{
	/** A save that has to be written to the disk. */
	struct FBackgroundSave
	{
		/** Possible files for this save. ChooseFile chooses one when the save is written. */
		TArray<FString> FileNames;
		/** Folders that are searched for other saves of the same game. */
		TArray<FString> Folders;
		TArray<FCompressedPiece> World;
		FSaveHeader Header;
		ESaveKind Kind = ESaveKind::Manual;
		bool IsBackupEnabled = false;
		TSharedPtr<FContinuedGame> Game;
		/** Null for saves without a callback. */
		TUniqueFunction<void(bool success, const FText& errorMessage)> OnComplete;

		/** Returns an error message, which is empty on success. */
		FText Write();

	private:
		/**
		 * Copies saves that do not belong to this world's past to the set-aside folder, before autosaves overwrite them. These are saves of
		 * other games, and newer saves after a player has loaded an older one. Checks all files that this save or later
		 * autosaves can overwrite.
		 *
		 * Returns false on failure.
		 */
		bool KeepOtherSaves() const;
	};

	/** Writes one save after another, because two saves may go to the same file. */
	class FBackgroundWriter
	{
	public:
		void Add(TUniquePtr<FBackgroundSave> save)
		{
			const FScopeLock lock(&mLock);
			mSaves.Add(MoveTemp(save));
			if (!Exchange(mIsRunning, true))
			{
				AsyncTask(ENamedThreads::AnyThread, [this] { Run(); });
			}
		}

		/**
		 * Writes all pending saves. If another thread is writing, waits for it first. Returns the error message of the last save, empty on
		 * success.
		 */
		FText Run()
		{
			const FScopeLock writing(&mWriting);
			while (TUniquePtr<FBackgroundSave> save = Take())
			{
				const FText error = save->Write();
				mLastError = error;
				if (!error.IsEmpty() && IsEngineExitRequested())
				{
					UE_LOG(LogSave, Error, TEXT("Everything since the last save is lost. %s"), *error.ToString());
					GExitCode = EXIT_FAILURE;
				}
				else if (!error.IsEmpty())
				{
					UE_LOG(LogSave, Warning, TEXT("The game was not saved. %s"), *error.ToString());
				}
				if (save->OnComplete)
				{
					AsyncTask(ENamedThreads::GameThread,
						[onComplete = MoveTemp(save->OnComplete), error] { onComplete(error.IsEmpty(), error); });
				}
			}
			return mLastError;
		}

	private:
		TUniquePtr<FBackgroundSave> Take()
		{
			const FScopeLock lock(&mLock);
			mIsRunning = !mSaves.IsEmpty();
			TUniquePtr<FBackgroundSave> save;
			if (mIsRunning)
			{
				save = MoveTemp(mSaves[0]);
				mSaves.RemoveAt(0);
			}
			return save;
		}

		FCriticalSection mWriting;
		/** Guarded by mWriting. */
		FText mLastError;
		FCriticalSection mLock;
		TArray<TUniquePtr<FBackgroundSave>> mSaves;
		bool mIsRunning = false;
	};

	FBackgroundWriter& GetWriter()
	{
		static FBackgroundWriter writer;
		return writer;
	}
}

UQPSaveSession::UQPSaveSession() : mContinuedGame(MakeShared<FContinuedGame>()) {}

FText UQPSaveSession::WaitForFiles()
{
	return GetWriter().Run();
}

static void HashBody(const TArray64<uint8>& body, uint8 (&out_hash)[16])
{
	FMD5 hash;
	hash.Update(body.GetData(), uint64(body.Num()));
	hash.Final(out_hash);
}

/**
 * Returns the path of a copy of the header that this computer has last written to a save file. A save from somebody else may claim to belong
 * to the player's own game, but its header differs from this copy, because the header contains the hash of the body.
 */
static FString GetHeaderCopyPath(const FString& fileName)
{
	return FPlatformProcess::UserSettingsDir() / GInternalProjectName / TEXT("Saved/SaveGames_headers") /
		   FPaths::GetCleanFilename(FPaths::GetPath(fileName)) / FPaths::GetCleanFilename(fileName);
}

/** Returns the first file that does not exist. If all exist, returns the oldest one that is not write-protected. */
static FString ChooseFile(const TArray<FString>& fileNames)
{
	FString oldest = fileNames[0];
	FDateTime oldestTime = FDateTime::MaxValue();
	for (const FString& fileName : fileNames)
	{
		if (!FQPSavePlatform::SaveExists(fileName))
		{
			return fileName;
		}
		// Unreadable files are replaced first.
		FSaveHeader save;
		const FDateTime time = UQPSaveSession::ReadFileHeader(fileName, save) ? save.SaveDateTime : FDateTime::MinValue();
		if (!FQPSavePlatform::IsSaveReadOnly(fileName) && time < oldestTime)
		{
			oldest = fileName;
			oldestTime = time;
		}
	}
	return oldest;
}

bool FBackgroundSave::KeepOtherSaves() const
{
	// Autosaves can have numbers that are not used now, for example because the host has write-protected others for some time. The limit is
	// necessary because somebody's folder may contain hundreds of autosaves, and the set-aside folder keeps only 100.
	constexpr int32 numAutosaves = 50;
	const FString prefix = Header.SessionName + TEXT("_autosave_");
	TArray<FString> fileNames = FileNames;
	for (const FString& found : FQPSavePlatform::FindAutosaves(Folders, Header.SessionName))
	{
		// Builds the name again, because the found one may be written in another way, such as "_autosave_001".
		const int32 id = FCString::Atoi(*FPaths::GetBaseFilename(found).RightChop(prefix.Len()));
		if (id >= 0 && id < numAutosaves)
		{
			fileNames.AddUnique(FQPSavePlatform::SaveNameToFileName(FPaths::GetPath(found), prefix + FString::FromInt(id)));
		}
	}
	for (const FString& fileName : fileNames)
	{
		FSaveHeader save;
		// Somebody else's save may belong to a game with the same name, but then it has another identifier.
		const bool isContinued = UQPSaveSession::ReadFileHeader(fileName, save) && save.SessionName == Header.SessionName &&
								 save.SaveIdentifier == Header.SaveIdentifier &&
								 (save.SaveDateTime <= Game->LoadedSaveTime || save.SaveDateTime >= Game->FirstSaveTime);
		const bool isWritable = FQPSavePlatform::SaveExists(fileName) && !FQPSavePlatform::IsSaveReadOnly(fileName);
		if (!isWritable || isContinued || FQPSavePlatform::SetAside(fileName, true))
		{
			continue;
		}
		// The disk is full, or the folder belongs to another account. Renames the save, because this needs no space.
		const FString kept = FQPSavePlatform::AddTimeToName(fileName);
		if (!IFileManager::Get().Move(*kept, *fileName))
		{
			return false;
		}
		UE_LOG(LogSave, Warning, TEXT("'%s' could not be copied. It is kept at %s"), *FPaths::GetBaseFilename(fileName), *kept);
	}
	return true;
}

FText FBackgroundSave::Write()
{
	const FString fileName = ChooseFile(FileNames);
	if (FQPSavePlatform::IsSaveReadOnly(fileName))
	{
		UE_LOG(LogSave, Warning, TEXT("Failed to save game, file %s was read only"), *fileName);
		// Only a manual save shows the full path. Other messages go to all players, who should not see the host's folders.
		return FText::Format(FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Save/FileReadOnly")),
			FText::FromString(Kind == ESaveKind::Manual ? fileName : FPaths::GetCleanFilename(fileName)));
	}
	const TArray<FSaveHeader> saves = FQPSavePlatform::FindSavesOfGame(Folders, Header.SessionName);
	if (!saves.IsEmpty())
	{
		// The newest save must have the latest time, even if the clock was set back.
		Header.SaveDateTime = FMath::Max(Header.SaveDateTime, saves[0].SaveDateTime + FTimespan::FromSeconds(1.0));
	}
	const double startTime = FPlatformTime::Seconds();
	TArray64<uint8> body;
	double compressionSeconds = 0.;
	{
		int64 numBytes = 0;
		for (const FCompressedPiece& piece : World)
		{
			numBytes += piece.NumBytes;
			compressionSeconds += piece.Seconds;
		}
		FArchiveSaveCompressedProxy64 compressor(body);
		compressor << numBytes;
	}
	for (const FCompressedPiece& piece : World)
	{
		body.Append(piece.Blocks);
	}
	UE_LOG(LogSave, Log, TEXT("ConcatChunkData Complete: Took %.2f seconds (Chunks: %d)"), FPlatformTime::Seconds() - startTime,
		World.Num());
	World.Empty();

	HashBody(body, Header.SaveDataHash);
	Header.HasHash = true;
	TArray64<uint8> file;
	FMemoryWriter64 writer(file);
	UQPSaveSession::SerializeHeader(writer, Header);
	const TArray64<uint8> headerCopy = file;
	file.Append(body);
	body.Empty();
	if (!KeepOtherSaves() || !FQPSavePlatform::WriteSaveGame(file, fileName, Kind != ESaveKind::Manual, IsBackupEnabled))
	{
		return FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Save/CantWriteFileToDisk"));
	}
	FFileHelper::SaveArrayToFile(headerCopy, *GetHeaderCopyPath(fileName));
	Game->FirstSaveTime = FMath::Min(Game->FirstSaveTime, Header.SaveDateTime);
	UE_LOG(LogGame, Log, TEXT("Compression: %.03f seconds (background)"), compressionSeconds);
	UE_LOG(LogGame, Log, TEXT("Write To Disk: %.03f seconds (background)"), FPlatformTime::Seconds() - startTime);
	UE_LOG(LogGame, Display, TEXT("The game is saved in %s"), *fileName);
	return FText();
}

/** Tells the players in the current world that a save has failed. The saved world may no longer exist. */
static void TellOfFailure(UQPGameInstance& game, const FText& errorMessage)
{
	const UWorld* const world = game.GetWorld();
	const AQPGameMode* const gameMode = world ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
	AQPChatManager* const chat = gameMode && !gameMode->IsMainMenuGameMode() ? AQPChatManager::Get(world) : nullptr;
	if (chat)
	{
		chat->TellEverybody(errorMessage.ToString());
	}
	else if (!IsEngineExitRequested())
	{
		game.PushError(UQPFailedSaveMessage::StaticClass());
	}
}

void UQPSaveSession::StartBackgroundSave(
	TArray<FString>&& fileNames, TArray<FCompressedPiece>&& world, const FSaveHeader& header, ESaveKind kind, bool isRequested)
{
	check(IsInGameThread());
	const UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
	TUniquePtr<FBackgroundSave> save = MakeUnique<FBackgroundSave>();
	save->FileNames = MoveTemp(fileNames);
	UQPSaveSystem::GetSourceSaveDirectoriesPaths(GetWorld(), save->Folders);
	save->World = MoveTemp(world);
	save->Header = header;
	save->Kind = kind;
	save->IsBackupEnabled = saveSystem && saveSystem->GetMaxNumBackupSaves() > 0;
	save->Game = mContinuedGame;
	save->OnComplete = [session = TWeakObjectPtr<UQPSaveSession>(this),
						   game = TWeakObjectPtr<UQPGameInstance>(GetWorld()->GetGameInstance<UQPGameInstance>()), kind,
						   isRequested](bool success, const FText& errorMessage)
	{
		if (!success && game.IsValid() && !(isRequested && kind == ESaveKind::Manual))
		{
			TellOfFailure(*game, errorMessage);
		}
		if (!success && session.IsValid())
		{
			session->mRestartSaveName.Empty();
		}
		if (isRequested && session.IsValid())
		{
			session->CompleteRequest(success, errorMessage);
		}
		if (success)
		{
			UQPSaveSystem::OnSaveCollectionChanged.Broadcast();
		}
	};
	GetWriter().Add(MoveTemp(save));
}

// Locks that prevent two processes from running the same saved game

static FString GetLockFolder()
{
	return FString(GInternalProjectName) / TEXT("Saved/SaveGames_locks");
}

void UQPSaveSession::RemoveOldLocks()
{
	TArray<FString> names;
	IFileManager::Get().FindFiles(names, *(FPlatformProcess::UserSettingsDir() / GetLockFolder()), TEXT(".lock"));
	for (const FString& name : names)
	{
		// Creates a lock object and destroys it immediately. The destructor removes the file if no program has locked it.
		UE::FPlatformSystemWideMutex(GetLockFolder() / name);
	}
}

/** Prevents other processes from loading the same game. Returns null if another process already has the lock. */
static TSharedPtr<UE::FPlatformSystemWideMutex> LockGame(const FString& sessionName)
{
	static TMap<FString, TWeakPtr<UE::FPlatformSystemWideMutex>> locks;
	// Hashes the name, because it may come from somebody else's save and must not be used as a path.
	const FString name = FMD5::HashAnsiString(*sessionName.ToLower());
	// Waits a moment, because another process may lock the file briefly in RemoveOldLocks.
	const FTimespan patience = FTimespan::FromSeconds(0.2);
	TSharedPtr<UE::FPlatformSystemWideMutex> lock = locks.FindRef(name).Pin();
	if (!lock)
	{
		lock = MakeShared<UE::FPlatformSystemWideMutex>(GetLockFolder() / name + TEXT(".lock"), patience);
		// If the folder is writable, another process has the lock. Otherwise, no saves can be written, so no lock is needed.
		if (!lock->IsValid() && FQPSavePlatform::CanWriteTo(FPlatformProcess::UserSettingsDir() / GetLockFolder()))
		{
			return nullptr;
		}
		locks.Add(name, lock);
	}
	return lock;
}

void UQPSaveSession::GoOnFrom(const FSaveHeader& header)
{
	mSaveHeader = header;
	mModMetadata = header.ModMetadata;
	// The time in a save from another computer proves nothing. So the next save first copies all autosaves.
	mContinuedGame->LoadedSaveTime = header.IsFromThisComputer ? header.SaveDateTime : FDateTime::MinValue();
}

void UQPSaveSession::KeepLoadedSaves()
{
	mContinuedGame->LoadedSaveTime = FDateTime::MinValue();
}

bool UQPSaveSession::HoldGame(const FString& sessionName)
{
	if (mContinuedGame->Lock && mContinuedGame->HeldGame == sessionName)
	{
		return true;
	}
	const TSharedPtr<UE::FPlatformSystemWideMutex> lock = LockGame(sessionName);
	if (lock)
	{
		if (mContinuedGame->Lock)
		{
			// Creates a new object. The old one keeps the old game locked until its pending saves are written.
			mContinuedGame = MakeShared<FContinuedGame>();
		}
		mContinuedGame->Lock = lock;
		mContinuedGame->HeldGame = sessionName;
	}
	return lock.IsValid();
}

bool UQPSaveSession::IsGameFree(const FString& sessionName)
{
	return LockGame(sessionName).IsValid();
}

// Reading a save file

static void ShowMessage(const TCHAR* message)
{
	GEngine->AddOnScreenDebugMessage(-1, 5.f, FColor::Green, message);
}

static void RefuseHeader()
{
	ShowMessage(TEXT("load failed, see log for more information"));
	UE_LOG(LogSave, Warning, TEXT("Couldnt load world as we can't save the header with version %i"),
		FSaveCustomVersion::LatestVersion);
}

/** Returns the size of a file without the data that earlier builds have written behind the body: any bytes, their number, and a mark. */
static int64 FindEndOfBody(const TArray64<uint8>& file)
{
	constexpr uint64 mark = 0x6579705f72646548;
	uint64 end[2] = {};
	const int64 rest = file.Num() - int64(sizeof(end));
	if (rest >= 0)
	{
		memcpy(end, file.GetData() + rest, sizeof(end));
	}
	return end[1] == mark && end[0] <= uint64(rest) ? rest - int64(end[0]) : file.Num();
}

/** Reads a file, and compares the hash of the body. Returns false if the file cannot be read, or if its header is invalid. */
static bool ReadFile(const FString& fileName, FSaveHeader& out_header, TArray64<uint8>& out_body)
{
	const double startTime = FPlatformTime::Seconds();
	TArray64<uint8> file;
	if (!FQPSavePlatform::ReadSaveGame(fileName, file))
	{
		ShowMessage(TEXT("load failed"));
		return false;
	}
	UE_LOG(LogSave, Log, TEXT("Read Raw Data: %.03f seconds"), FPlatformTime::Seconds() - startTime);

	FQPMemoryReader64 reader(file);
	if (!UQPSaveSession::SerializeHeader(reader, out_header))
	{
		RefuseHeader();
		return false;
	}
	out_body = TArray64<uint8>(file.GetData() + reader.Tell(), FMath::Max<int64>(FindEndOfBody(file) - reader.Tell(), 0));
	uint8 hash[16];
	if (out_header.HasHash)
	{
		HashBody(out_body, hash);
		out_header.IsEditedSave = memcmp(hash, out_header.SaveDataHash, sizeof(hash)) != 0;
		UE_CLOG(out_header.IsEditedSave, LogSave, Warning,
			TEXT("Hash for save game data mismatched, save has been edited by a thrid party application, or it has been "
				 "corrupted."));
	}
	TArray64<uint8> headerCopy;
	out_header.IsFromThisComputer = !out_header.IsEditedSave &&
									FFileHelper::LoadFileToArray(headerCopy, *GetHeaderCopyPath(fileName)) &&
									headerCopy == TArray64<uint8>(file.GetData(), reader.Tell());
	return true;
}

/** Reads the size of the world's data. Then calls readWorld, which reads the data itself. */
static bool ReadBody(
	FArchiveLoadCompressedProxy64& decompressor, const FSaveHeader& header, TFunctionRef<bool(FArchive& world)> readWorld)
{
	decompressor.ArIsSaveGame = true;
	if (header.SaveVersion >= FirstSaveWithLargeBody)
	{
		// Decompresses the data while it is read, so that a large world is not in memory twice.
		int64 numBytes = 0;
		decompressor << numBytes;
		return readWorld(decompressor);
	}
	// Decompresses all data before loading an old save. So damaged data is found before the world changes.
	TArray<uint8> world;
	decompressor << world;
	FMemoryReader reader(world, true);
	reader.ArIsSaveGame = true;
	return !decompressor.IsError() && readWorld(reader);
}

bool UQPSaveSession::LoadCompressedFileFromDisk(const FString& fileName)
{
	FSaveHeader header;
	TArray64<uint8> body;
	if (!ReadFile(fileName, header, body))
	{
		return false;
	}
	FArchiveLoadCompressedProxy64 decompressor(body);
	const double loadTime = FPlatformTime::Seconds();
	if (header.SaveVersion >= FirstSaveWithLargeBody)
	{
		FCoreDelegates::LoadedSaveGameChanged.Broadcast(header.IsEditedSave);
	}
	const bool isLoaded = ReadBody(decompressor, header, [&](FArchive& world) { return SerializeLoadedObjects(world, header); });
	UE_CLOG(decompressor.IsError(), LogSave, Warning, TEXT("Failed to decompress file, file %s was not compressed correctly"),
		*fileName);
	UE_LOG(LogGame, Log, TEXT("Decompression: %.03f seconds"), decompressor.GetSeconds());
	UE_LOG(LogGame, Log, TEXT("World Serialization (load): %.03f seconds"),
		FPlatformTime::Seconds() - loadTime - decompressor.GetSeconds());
	return isLoaded;
}

bool UQPSaveSession::IsFileSound(const FString& fileName)
{
	FSaveHeader header;
	TArray64<uint8> body;
	if (!ReadFile(fileName, header, body))
	{
		return false;
	}
	if (header.SaveVersion < FSaveHeader::FirstCompressedSave)
	{
		FQPMemoryReader64 world(body);
		return IsWorldSound(world, header);
	}
	FArchiveLoadCompressedProxy64 decompressor(body);
	return ReadBody(decompressor, header, [&](FArchive& world) { return IsWorldSound(world, header); });
}

bool UQPSaveSession::LoadDeprecatedFileFromDisk(const FString& fileName)
{
	UE_LOG(LogSave, Log, TEXT("LoadGame (deprecated)"));
	const TUniquePtr<FArchive> reader(IFileManager::Get().CreateFileReader(*fileName));
	FSaveHeader header;
	if (!reader || !SerializeHeader(*reader, header))
	{
		RefuseHeader();
		return false;
	}
	reader->ArIsSaveGame = true;
	return SerializeLoadedObjects(*reader, header);
}
