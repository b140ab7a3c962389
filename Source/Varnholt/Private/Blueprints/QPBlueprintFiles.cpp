// Files of a blueprint: NAME.qbp contains a header and the buildings, NAME.qbpcfg the properties that players change without building.
// Numbers are little-endian, and strings have the format of archives.

#include "Async/Async.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformMisc.h"
#include "Items/QPItemDescriptor.h"
#include "Misc/CommandLine.h"
#include "Misc/FileHelper.h"
#include "Misc/Parse.h"
#include "Misc/Paths.h"
#include "Misc/ScopeLock.h"
#include "Misc/SecureHash.h"
#include "Recipes/QPRecipe.h"
#include "Saving/QPSavePlatform.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/ArchiveLoadCompressedProxy.h"
#include "Serialization/ArchiveSaveCompressedProxy.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "VarnholtLog.h"

const FGuid FBlueprintHeader::GUID(0xC8C3A46C, 0x9E2BBC1B, 0x13F86A01, 0xD34A7A2D);
const FGuid FBlueprintConfigVersion::GUID(0x23A43E21, 0x13361FD2, 0x123B9F51, 0x7936B131);

static const TCHAR* const ConfigExtension = TEXT(".qbpcfg");

namespace
{
	/** Writes config files on a worker thread, because writing can take longer than a frame. */
	class FConfigWriter
	{
	public:
		void Add(const FString& path, TArray<uint8>&& bytes)
		{
			const FScopeLock lock(&mLock);
			mFiles.Add(path, MoveTemp(bytes));
			if (!Exchange(mIsRunning, true))
			{
				AsyncTask(ENamedThreads::AnyThread, [this] { Finish(); });
			}
		}
		/** Writes all pending files. Has to be called before other code accesses them. */
		void Finish()
		{
			const FScopeLock lock(&mWriting);
			FString path;
			TArray<uint8> bytes;
			while (Take(path, bytes))
			{
				const bool isReadOnly = IFileManager::Get().IsReadOnly(*path);
				UE_CLOG(isReadOnly, LogFactoryBlueprint, Error, TEXT("Failed To Write %s BPConfig to Disk. File is READ ONLY"),
					*path);
				const bool isWritten = !isReadOnly && FFileHelper::SaveArrayToFile(bytes, *path);
				UE_CLOG(isWritten, LogFactoryBlueprint, Log, TEXT("Successful wrote %s config file"), *path);
				UE_CLOG(!isWritten, LogFactoryBlueprint, Error, TEXT("Failed to write %s config file"), *path);
			}
		}

	private:
		bool Take(FString& out_path, TArray<uint8>& out_bytes)
		{
			const FScopeLock lock(&mLock);
			mIsRunning = !mFiles.IsEmpty();
			if (mIsRunning)
			{
				out_path = mFiles.begin()->Key;
				out_bytes = mFiles.FindAndRemoveChecked(out_path);
			}
			return mIsRunning;
		}

		FCriticalSection mLock;
		FCriticalSection mWriting;
		TMap<FString, TArray<uint8>> mFiles;
		bool mIsRunning = false;
	};
	FConfigWriter ConfigWriter;
}

void AQPBlueprintSubsystem::FinishWriting()
{
	ConfigWriter.Finish();
}

// File and folder names

/** Returns a valid folder name for any text. The folder is never the parent folder or the current one. */
static FString MakeFolderName(const FString& text)
{
	const FString name = AQPBlueprintSubsystem::SanitizeBlueprintFileName(text).TrimStartAndEnd();
	return name.IsEmpty() || name == TEXT(".") || name == TEXT("..") ? FString(TEXT("_Unnamed")) : name;
}

/** Returns the folder of the switch QPBlueprintDir, or an empty string. */
static FString GetNamedFolder()
{
	FString folder;
	FParse::Value(FCommandLine::Get(), TEXT("QPBlueprintDir="), folder);
	return folder.IsEmpty() ? folder : FPaths::ConvertRelativePathToFull(FPaths::ProjectDir(), folder);
}

void AQPBlueprintSubsystem::CreateNamedFolder()
{
	const FString folder = GetNamedFolder();
	if (!folder.IsEmpty() && !IFileManager::Get().MakeDirectory(*folder, true))
	{
		UE_LOG(LogFactoryBlueprint, Error, TEXT("Failed to create Blueprint Directory: %s"), *folder);
	}
}

FString AQPBlueprintSubsystem::GetSessionBlueprintPath() const
{
	return GetSessionBlueprintPath(!HasAuthority());
}

FString AQPBlueprintSubsystem::GetSessionBlueprintPath(bool isOfGuest) const
{
	const FString named = GetNamedFolder();
	const FString folder = named.IsEmpty() ? UQPSaveSystem::GetSaveDirectoryPath() / TEXT("blueprints") : named;
	if (isOfGuest)
	{
		// Blueprints of other hosts get their own folder, so that they never replace the player's own.
		return folder / TEXT("_Joined") / MakeFolderName(mHostID);
	}
	if (!named.IsEmpty())
	{
		return folder;
	}
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return folder / (GetWorld()->IsPlayInEditor() ? FString(TEXT("_Dev_PIE"))
												  : MakeFolderName(gameState ? gameState->GetSessionName() : FString()));
}

FString AQPBlueprintSubsystem::SanitizeBlueprintFileName(const FString& name)
{
	return FPaths::MakeValidFileName(name);
}

FString AQPBlueprintSubsystem::GetFilePath(const FString& name, const TCHAR* extension) const
{
	return GetSessionBlueprintPath() / (name + extension);
}

bool AQPBlueprintSubsystem::HasRoomForGuests(const FString& name) const
{
	constexpr uint64 ForSaves = 1 << 30;
	// Clients do not copy more. With tens of thousands, saving another one would take the server several frames.
	constexpr int32 MostBlueprints = 5000;
	uint64 total = 0;
	uint64 free = 0;
	return FPaths::FileExists(GetFilePath(name)) ||
		   (mAllBlueprintDescriptors.Num() < MostBlueprints &&
			   (!FPlatformMisc::GetDiskTotalAndFreeSpace(UQPSaveSystem::GetSaveDirectoryPath(), total, free) ||
				   free >= FMath::Min(ForSaves, total / 10)));
}

void AQPBlueprintSubsystem::TakeOverCopies() const
{
	IFileManager& files = IFileManager::Get();
	const FString copies = GetSessionBlueprintPath(true);
	// Searches the whole folder of copies, because a link at any level could lead to other files of the player.
	TArray<FString> paths;
	files.FindFilesRecursive(paths, *FPaths::GetPath(copies), *(TEXT("*") + FString(FileExtension)), true, false, false);
	files.FindFilesRecursive(paths, *FPaths::GetPath(copies), *(TEXT("*") + FString(ConfigExtension)), true, false, false);
	for (const FString& copy : paths)
	{
		if (FPaths::GetPath(copy) != copies)
		{
			continue;
		}
		const FString own = mSessionPath / FPaths::GetCleanFilename(copy);
		TArray<uint8> copyBytes;
		TArray<uint8> ownBytes;
		const bool isThere = FPaths::FileExists(own) && FFileHelper::LoadFileToArray(ownBytes, *own);
		const bool isOld = isThere && (files.GetTimeStamp(*own) >= files.GetTimeStamp(*copy) ||
										  (FFileHelper::LoadFileToArray(copyBytes, *copy) && copyBytes == ownBytes));
		if (isOld)
		{
			files.Delete(*copy);
		}
		else if (!isThere || FQPSavePlatform::SetAside(own))
		{
			files.Move(*own, *copy);
		}
	}
}

void AQPBlueprintSubsystem::OnSessionNameChanged(FString)
{
	const FString newPath = GetSessionBlueprintPath();
	if (newPath == mSessionPath)
	{
		return;
	}
	ConfigWriter.Finish();
	// Copies the files instead of moving them, because other saves may still use the old session name.
	TArray<FString> names;
	IFileManager::Get().FindFiles(names, *mSessionPath, FileExtension);
	IFileManager::Get().FindFiles(names, *mSessionPath, ConfigExtension);
	for (const FString& name : names)
	{
		if (!FPaths::FileExists(newPath / name))
		{
			IFileManager::Get().Copy(*(newPath / name), *(mSessionPath / name));
		}
	}
	mSessionPath = newPath;
	RefreshBlueprintsAndDescriptors();
}

// File formats

template <typename T>
static void SerializeClass(FArchive& archive, TSubclassOf<T>& type)
{
	FObjectReferenceDisc reference(type.Get());
	archive << reference;
	if (archive.IsLoading())
	{
		type = reference.Valid() ? LoadClass<T>(nullptr, *reference.PathName) : nullptr;
	}
}

FArchive& operator<<(FArchive& archive, FBlueprintItemAmount& amount)
{
	SerializeClass(archive, amount.ItemClass);
	return archive << amount.Amount;
}

bool AQPBlueprintSubsystem::SerializeBlueprintHeader(FArchive& archive, FBlueprintHeader& header)
{
	uint32 version = FBlueprintHeader::LatestVersion;
	archive << version;
	if (archive.IsError() || version > FBlueprintHeader::LatestVersion)
	{
		return false;
	}
	archive.SetCustomVersion(FBlueprintHeader::GUID, int32(version), TEXT("SaveHeaderVersion"));
	archive << header.SaveVersion << header.BuildVersion;
	archive << header.Dimensions.X << header.Dimensions.Y << header.Dimensions.Z;
	constexpr int32 Smallest = 4;
	if (FMath::Min3(header.Dimensions.X, header.Dimensions.Y, header.Dimensions.Z) < Smallest)
	{
		header.Dimensions = FIntVector(Smallest, Smallest, Smallest);
	}
	if (version >= FBlueprintHeader::Cost_Added)
	{
		archive << header.Cost;
	}
	if (version >= FBlueprintHeader::Recipes_Added)
	{
		archive << header.RecipeObjectRefs;
	}
	if (archive.IsLoading())
	{
		header.Recipes.Reset();
		for (const FObjectReferenceDisc& reference : header.RecipeObjectRefs)
		{
			if (reference.Valid())
			{
				header.Recipes.Add(LoadClass<UQPRecipe>(nullptr, *reference.PathName));
			}
		}
	}
	return !archive.IsError();
}

/** Serializes a name as a string, with "None" for an empty one. */
static void SerializeName(FArchive& archive, FString& name)
{
	FString text = name.IsEmpty() ? FString(TEXT("None")) : name;
	archive << text;
	name = text == TEXT("None") ? FString() : text;
}

bool AQPBlueprintSubsystem::SerializeBlueprintConfig(FArchive& archive, FBlueprintRecord& record)
{
	uint32 version = FBlueprintConfigVersion::LatestVersion;
	archive << version;
	if (archive.IsError() || version > FBlueprintConfigVersion::LatestVersion)
	{
		return false;
	}
	archive.SetCustomVersion(FBlueprintConfigVersion::GUID, int32(version), TEXT("BlueprintConfigVersion"));
	archive << record.BlueprintDescription << record.IconID.IconID;
	archive << record.Color.R << record.Color.G << record.Color.B << record.Color.A;
	if (version == FBlueprintConfigVersion::RetiredText)
	{
		FString retired;
		archive << retired;
	}
	if (version >= FBlueprintConfigVersion::IconLibrary_Added)
	{
		FString package = record.IconID.IconLibrary.GetLongPackageName();
		FString asset = record.IconID.IconLibrary.GetAssetName();
		SerializeName(archive, package);
		SerializeName(archive, asset);
		if (archive.IsLoading())
		{
			record.IconID.IconLibrary = package.IsEmpty() ? FSoftObjectPath() : FSoftObjectPath(package + TEXT(".") + asset);
		}
	}
	return !archive.IsError();
}

/** Maximum size of an uncompressed blueprint, in bytes. */
static constexpr int32 MaxBodyBytes = 256 << 20;

/** Refuses impossible lengths, so that damaged files do not use up the memory. */
static bool ReadBody(FArchive& archive, int64 numCompressed, TArray<uint8>& out_body)
{
	// Maximum ratio between the sizes of the uncompressed and the compressed data
	constexpr int64 BestRatio = 1032;
	int32 length = 0;
	archive << length;
	if (archive.IsError() || length < 0 || length > FMath::Min<int64>(MaxBodyBytes, numCompressed * BestRatio))
	{
		return false;
	}
	constexpr int32 Step = 1 << 20;
	while (out_body.Num() < length && !archive.IsError())
	{
		const int32 start = out_body.Num();
		out_body.SetNumUninitialized(FMath::Min(length, start + Step));
		archive.Serialize(out_body.GetData() + start, out_body.Num() - start);
	}
	return !archive.IsError();
}

bool AQPBlueprintSubsystem::ReadBlueprint(const TArray<uint8>& bytes, FBlueprintSaveData& out_data)
{
	FBlueprintSaveData data;
	FMemoryReader reader(bytes, true);
	if (!SerializeBlueprintHeader(reader, data.Header))
	{
		return false;
	}
	const int32 start = int32(reader.Tell());
	const TArray<uint8> compressed(bytes.GetData() + start, bytes.Num() - start);
	FArchiveLoadCompressedProxy bodyReader(compressed, NAME_Zlib);
	TArray<uint8> body;
	if (!ReadBody(bodyReader, compressed.Num(), body))
	{
		return false;
	}
	FMemoryReader blobs(body, true);
	blobs << data.TOCBlob << data.DataBlob;
	if (blobs.IsError())
	{
		return false;
	}
	out_data = MoveTemp(data);
	return true;
}

TArray<uint8> AQPBlueprintSubsystem::WriteBlueprint(FBlueprintSaveData& data)
{
	TArray<uint8> body;
	FMemoryWriter blobs(body, true);
	blobs << data.TOCBlob << data.DataBlob;

	TArray<uint8> bytes;
	FMemoryWriter header(bytes, true);
	SerializeBlueprintHeader(header, data.Header);
	TArray<uint8> compressed;
	{
		FArchiveSaveCompressedProxy bodyWriter(compressed, NAME_Zlib);
		bodyWriter << body;
	}
	bytes.Append(compressed);
	return bytes;
}

// Reading, writing and deleting files

/**
 * Reads a file. Refuses files that are too large to be valid, because a small archive from another player can unpack to files of gigabytes.
 * All blueprints of a game are read when it starts.
 */
static bool LoadFile(const FString& path, int64 maxBytes, TArray<uint8>& out_bytes)
{
	return IFileManager::Get().FileSize(*path) <= maxBytes && FFileHelper::LoadFileToArray(out_bytes, *path);
}

void AQPBlueprintSubsystem::EnumerateBlueprints()
{
	ConfigWriter.Finish();
	const FString folder = GetSessionBlueprintPath();
	FBlueprintManifest& manifest = HasAuthority() ? mServerManifest : mClientManifest;
	manifest.Reset();
	mCachedHeaders.Reset();
	mNumCopiedBytes = 0;
	TArray<FString> files;
	IFileManager::Get().FindFiles(files, *folder, FileExtension);
	files.Sort();
	for (const FString& file : files)
	{
		const FString name = file.LeftChop(FString(FileExtension).Len());
		TArray<uint8> bytes;
		if (mCachedHeaders.Contains(name) || !LoadFile(folder / file, MaxBodyBytes, bytes))
		{
			continue;
		}
		mNumCopiedBytes += bytes.Num();
		FBlueprintHeader header;
		FMemoryReader reader(bytes, true);
		const bool isReadable = SerializeBlueprintHeader(reader, header);
		UE_CLOG(!isReadable, LogFactoryBlueprint, Warning, TEXT("%s is damaged"), *(folder / file));
		if (isReadable)
		{
			header.BlueprintName = name;
			mCachedHeaders.Add(name, MoveTemp(header));
		}
		if (isReadable || !HasAuthority())
		{
			const FString hash = FMD5::HashBytes(bytes.GetData(), bytes.Num());
			UE_LOG(LogFactoryBlueprint, Log, TEXT("%s: Add Manifest Entry: %s Hash: %s"),
				HasAuthority() ? TEXT("SERVER") : TEXT("Client"), *name, *hash);
			manifest.AddOrModify(name, hash);
		}
	}
}

FBlueprintRecord AQPBlueprintSubsystem::ReadBlueprintConfig(const FString& name) const
{
	FBlueprintRecord record;
	TArray<uint8> bytes;
	const FString path = GetFilePath(name, ConfigExtension);
	constexpr int64 maxBytes = 16 << 20;
	if (FPaths::FileExists(path) && LoadFile(path, maxBytes, bytes))
	{
		FMemoryReader reader(bytes, true);
		if (!SerializeBlueprintConfig(reader, record))
		{
			UE_LOG(LogFactoryBlueprint, Warning, TEXT("%s is damaged"), *path);
			record = FBlueprintRecord();
		}
	}
	record.BlueprintName = name;
	return record;
}

bool AQPBlueprintSubsystem::ReadBlueprintFromDisc(const FString& name)
{
	const FString path = GetFilePath(name);
	TArray<uint8> bytes;
	if (!FPaths::FileExists(path))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to Read Blueprint from Disc, Does not exist. %s"), *path);
		return false;
	}
	if (!LoadFile(path, MaxBodyBytes, bytes))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to Read Blueprint from Disc, LoadFileToArray Failure. %s"), *path);
		return false;
	}
	const FString hash = FMD5::HashBytes(bytes.GetData(), bytes.Num());
	if (mDamagedHashes.Contains(hash) || !ReadBlueprint(bytes, mStoredBlueprintData))
	{
		mDamagedHashes.Add(hash);
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("%s is damaged"), *path);
		return false;
	}
	mStoredBlueprintData.Header.BlueprintName = name;
	mStoredHash = hash;
	return true;
}

/**
 * Returns false if writing the file would leave too little space for saves. Otherwise, guests could fill the disk with ever larger versions
 * of existing blueprints. Small files are always written.
 */
static bool LeavesRoomForSaves(const FString& path, int64 size)
{
	constexpr int64 SmallGrowth = 64 << 10;
	constexpr uint64 ForSaves = 256 << 20;
	uint64 total = 0;
	uint64 free = 0;
	return size - FMath::Max<int64>(IFileManager::Get().FileSize(*path), 0) <= SmallGrowth ||
		   !FPlatformMisc::GetDiskTotalAndFreeSpace(FPaths::GetPath(path), total, free) || free >= ForSaves + uint64(size);
}

bool AQPBlueprintSubsystem::WriteBlueprintToDisk(const FBlueprintRecord& record)
{
	const FString name = SanitizeBlueprintFileName(record.BlueprintName);
	const FString path = GetFilePath(name);
	UE_LOG(LogFactoryBlueprint, Log, TEXT("Beginning Write of Blueprint with path: %s"), *path);
	if (IFileManager::Get().IsReadOnly(*path))
	{
		UE_LOG(LogFactoryBlueprint, Error, TEXT("Failed To Write %s Blueprint to Disk. File is READ ONLY"), *name);
		return false;
	}
	if (name.IsEmpty() || !mStoredBlueprintData.Header.IsValid() || mStoredBlueprintData.TOCBlob.IsEmpty() ||
		mStoredBlueprintData.DataBlob.IsEmpty())
	{
		UE_LOG(LogFactoryBlueprint, Error, TEXT("Failed To Write %s Blueprint to Disk. Invalid Data!"), *name);
		return false;
	}
	const TArray<uint8> bytes = WriteBlueprint(mStoredBlueprintData);
	UE_LOG(LogFactoryBlueprint, Log, TEXT("Write Data Size: %i"), bytes.Num());
	if (!LeavesRoomForSaves(path, bytes.Num()))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed To Write %s Blueprint to Disk! The disk is nearly full"), *name);
		return false;
	}
	// Keeps the old file under another name, because it may belong to another player.
	if (FPaths::FileExists(path) && !FQPSavePlatform::SetAside(path, true))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed To Write %s Blueprint to Disk! The old one cannot be kept"), *name);
		return false;
	}
	if (!FFileHelper::SaveArrayToFile(bytes, *path))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed To Write %s Blueprint to Disk!"), *name);
		return false;
	}
	const FString hash = FMD5::HashBytes(bytes.GetData(), bytes.Num());
	UE_LOG(LogFactoryBlueprint, Log, TEXT("SERVER HASH: %s"), *hash);
	FBlueprintRecord config = record;
	config.BlueprintName = name;
	WriteBlueprintConfigToDisk(config);
	RemoveRawDataForFile(name);
	mServerManifest.AddOrModify(name, hash);
	return true;
}

void AQPBlueprintSubsystem::WriteBlueprintConfigToDisk(const FBlueprintRecord& record) const
{
	FBlueprintRecord written = record;
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes, true);
	SerializeBlueprintConfig(writer, written);
	ConfigWriter.Add(GetFilePath(record.BlueprintName, ConfigExtension), MoveTemp(bytes));
}

void AQPBlueprintSubsystem::DeleteBlueprintFiles(const FString& name)
{
	ConfigWriter.Finish();
	const FString configPath = GetFilePath(name, ConfigExtension);
	const FString path = GetFilePath(name);
	UE_CLOG(!FPaths::FileExists(configPath), LogFactoryBlueprint, Warning,
		TEXT("Failed to Delete Blueprint Config from Disc, Does not exist. %s"), *configPath);
	UE_CLOG(!FPaths::FileExists(path), LogFactoryBlueprint, Warning,
		TEXT("Failed to Delete Blueprint from Disc, Does not exist. %s"), *path);
	for (const FString& file : {configPath, path})
	{
		// The server keeps a backup, because any player may delete a blueprint.
		if (!HasAuthority() || FQPSavePlatform::IsSaveReadOnly(file) || !FQPSavePlatform::SetAside(file))
		{
			IFileManager::Get().Delete(*file);
		}
	}
	RemoveRawDataForFile(name);
	(HasAuthority() ? mServerManifest : mClientManifest).Remove(name);
}
