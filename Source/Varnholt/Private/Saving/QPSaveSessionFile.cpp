#include "Async/Async.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "HAL/CriticalSection.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformTime.h"
#include "Internationalization/Text.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "Misc/ScopeLock.h"
#include "Misc/SecureHash.h"
#include "Saving/CompressedArchives64.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/MemoryReader.h"
#include "Templates/UniquePtr.h"
#include "VarnholtLog.h"

#include <string.h>

// A save file is the header, then the compressed body: the number of bytes of the world (see SaveRecords.h), and these bytes. Saves
// before version 41 count them with 32 bits, and those before version 21 are not compressed and have no such number.

static constexpr int32 FirstSaveWithLargeBody = 41;

// The header.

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

bool UQPSaveSession::PeekAtFileHeader(const FString& fileName, FSaveHeader& out_header)
{
	UE_LOG(LogSave, Log, TEXT("PeekAtFileHeader"));
	const TUniquePtr<FArchive> reader(IFileManager::Get().CreateFileReader(*fileName));
	return reader && SerializeHeader(*reader, out_header);
}

// Writing.

namespace
{
	/** One save on its way to the disk. */
	struct FBackgroundSave
	{
		FString FileName;
		TArray<FCompressedPiece> World;
		FSaveHeader Header;
		bool IsAutosave = false;
		bool IsBackupEnabled = false;
		/** Null for saves that nobody waits for. */
		TUniqueFunction<void(bool success, const FText& errorMessage)> OnComplete;

		/** An empty text means success. */
		FText Write();
	};

	/** Writes saves one after another: two of them may go to the same file. */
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

	private:
		void Run()
		{
			while (TUniquePtr<FBackgroundSave> save = Take())
			{
				const FText error = save->Write();
				if (save->OnComplete)
				{
					AsyncTask(ENamedThreads::GameThread,
						[onComplete = MoveTemp(save->OnComplete), error] { onComplete(error.IsEmpty(), error); });
				}
			}
		}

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

		FCriticalSection mLock;
		TArray<TUniquePtr<FBackgroundSave>> mSaves;
		bool mIsRunning = false;
	};
}

static void HashBody(const TArray64<uint8>& body, uint8 (&out_hash)[16])
{
	FMD5 hash;
	hash.Update(body.GetData(), uint64(body.Num()));
	hash.Final(out_hash);
}

FText FBackgroundSave::Write()
{
	if (FQPSavePlatform::IsSaveReadOnly(FileName))
	{
		UE_LOG(LogSave, Warning, TEXT("Failed to save game, file %s was read only"), *FileName);
		return FText::Format(FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Save/FileReadOnly")),
			FText::FromString(FileName));
	}
	const double startTime = FPlatformTime::Seconds();
	TArray64<uint8> body;
	{
		int64 numBytes = 0;
		for (const FCompressedPiece& piece : World)
		{
			numBytes += piece.NumBytes;
		}
		FArchiveSaveCompressedProxy64 compressor(body);
		compressor << numBytes;
	}
	for (const FCompressedPiece& piece : World)
	{
		body.Append(piece.Blocks);
	}
	World.Empty();

	HashBody(body, Header.SaveDataHash);
	Header.HasHash = true;
	TArray64<uint8> file;
	FMemoryWriter64 writer(file);
	UQPSaveSession::SerializeHeader(writer, Header);
	file.Append(body);
	body.Empty();
	if (!FQPSavePlatform::WriteSaveGame(file, FileName, IsAutosave, IsBackupEnabled))
	{
		return FText::FromStringTable(TEXT("Menus_UI"), TEXT("Games/Savegames/Warnings/Save/CantWriteFileToDisk"));
	}
	UE_LOG(LogGame, Log, TEXT("Write To Disk: %.03f seconds (background)"), FPlatformTime::Seconds() - startTime);
	UE_LOG(LogGame, Display, TEXT("The game is saved in %s"), *FileName);
	return FText();
}

void UQPSaveSession::StartBackgroundSave(
	const FString& fileName, TArray<FCompressedPiece>&& world, const FSaveHeader& header, bool isRequested)
{
	check(IsInGameThread());
	static FBackgroundWriter writer;
	const UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
	TUniquePtr<FBackgroundSave> save = MakeUnique<FBackgroundSave>();
	save->FileName = fileName;
	save->World = MoveTemp(world);
	save->Header = header;
	save->IsAutosave = isRequested && mIsAutosave;
	save->IsBackupEnabled = saveSystem && saveSystem->GetMaxNumBackupSaves() > 0;
	save->OnComplete = [session = TWeakObjectPtr<UQPSaveSession>(this), isRequested](bool success, const FText& errorMessage)
	{
		if (isRequested && session.IsValid())
		{
			session->CompleteRequest(success, errorMessage);
		}
		if (success)
		{
			UQPSaveSystem::OnSaveCollectionChanged.Broadcast();
		}
	};
	writer.Add(MoveTemp(save));
}

// Reading.

static void ShowMessage(const TCHAR* message)
{
	GEngine->AddOnScreenDebugMessage(-1, 5.f, FColor::Green, message);
}

/** What the file says of itself, or a refusal. */
static bool ReadHeader(FArchive& archive, FSaveHeader& out_header)
{
	FSaveHeader header;
	if (!UQPSaveSession::SerializeHeader(archive, header))
	{
		ShowMessage(TEXT("load failed, see log for more information"));
		UE_LOG(LogSave, Warning, TEXT("Couldnt load world as we can't save the header with version %i"),
			FSaveCustomVersion::LatestVersion);
		return false;
	}
	out_header = header;
	return true;
}

bool UQPSaveSession::LoadCompressedFileFromDisk(const FString& fileName)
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
	FSaveHeader header;
	if (!ReadHeader(reader, header))
	{
		return false;
	}
	const int64 headerSize = reader.Tell();
	const TArray64<uint8> body(file.GetData() + headerSize, file.Num() - headerSize);
	file.Empty();
	if (header.HasHash)
	{
		uint8 hash[16];
		HashBody(body, hash);
		if (memcmp(hash, header.SaveDataHash, sizeof(hash)) != 0)
		{
			UE_LOG(LogSave, Warning,
				TEXT("Hash for save game data mismatched, save has been edited by a thrid party application, or it has been "
					 "corrupted."));
			header.IsEditedSave = true;
		}
	}

	FArchiveLoadCompressedProxy64 decompressor(body);
	decompressor.ArIsSaveGame = true;
	const double loadTime = FPlatformTime::Seconds();
	bool isLoaded = false;
	if (header.SaveVersion >= FirstSaveWithLargeBody)
	{
		FCoreDelegates::LoadedSaveGameChanged.Broadcast(header.IsEditedSave);
		// Straight into its records: a large world is not held twice.
		int64 numBytes = 0;
		decompressor << numBytes;
		isLoaded = SerializeLoadedObjects(decompressor, header);
	}
	else
	{
		// The oldest go into the world while they are read. So they must be whole.
		TArray<uint8> world;
		decompressor << world;
		FMemoryReader reader(world, true);
		reader.ArIsSaveGame = true;
		isLoaded = !decompressor.IsError() && SerializeLoadedObjects(reader, header);
	}
	UE_CLOG(decompressor.IsError(), LogSave, Warning, TEXT("Failed to decompress file, file %s was not compressed correctly"),
		*fileName);
	UE_LOG(LogGame, Log, TEXT("World Serialization (load): %.03f seconds"), FPlatformTime::Seconds() - loadTime);
	return isLoaded;
}

bool UQPSaveSession::LoadDeprecatedFileFromDisk(const FString& fileName)
{
	UE_LOG(LogSave, Log, TEXT("LoadGame (deprecated)"));
	const TUniquePtr<FArchive> reader(IFileManager::Get().CreateFileReader(*fileName));
	FSaveHeader header;
	if (!reader || !ReadHeader(*reader, header))
	{
		return false;
	}
	reader->ArIsSaveGame = true;
	return SerializeLoadedObjects(*reader, header);
}
