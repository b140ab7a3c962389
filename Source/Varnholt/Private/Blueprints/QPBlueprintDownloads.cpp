// Download of the server's blueprints to clients. The server replicates the name and hash of each file. A client requests missing files one
// by one, in pieces. It discards everything that it has not requested, and files whose hash is wrong.

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintRemoteCallObject.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Engine/World.h"
#include "HAL/FileManager.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Misc/SecureHash.h"
#include "Serialization/MemoryReader.h"
#include "VarnholtLog.h"

static constexpr int32 PieceBytes = 512;
/** Limits that protect the client's memory and disk against a malicious server. No normal blueprint reaches these limits. */
static constexpr int32 MaxFileBytes = 16 << 20;
static constexpr int64 MaxCopiedBytes = 512 << 20;
static constexpr int32 MaxCopiedFiles = 10000;

const FBlueprintNameAndHash* FBlueprintManifest::Find(const FString& name) const
{
	return Entries.FindByPredicate([&](const FBlueprintNameAndHash& entry) { return entry.BlueprintName == name; });
}

void FBlueprintManifest::AddOrModify(const FString& name, const FString& hash)
{
	FBlueprintNameAndHash* const known = const_cast<FBlueprintNameAndHash*>(Find(name));
	if (known)
	{
		known->Hash = hash;
		MarkItemDirty(*known);
	}
	else
	{
		Entries.Add({name, hash});
		MarkArrayDirty();
	}
}

void FBlueprintManifest::Remove(const FString& name)
{
	Entries.RemoveAll([&](const FBlueprintNameAndHash& entry) { return entry.BlueprintName == name; });
	MarkArrayDirty();
}

void FBlueprintManifest::Reset()
{
	Entries.Reset();
	MarkArrayDirty();
}

bool FBlueprintManifest::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize(Entries, info, *this);
}

// Server

bool AQPBlueprintSubsystem::GetFileData(const FString& fileName, int32 offset, TArray<uint8>& out_piece, bool& out_isLast)
{
	const UQPBlueprintDescriptor* const descriptor = GetBlueprintDescriptorByName(fileName);
	if (!descriptor)
	{
		// Logged as information, not as a warning, because clients may request any name, as often as they like.
		UE_LOG(LogFactoryBlueprint, Log, TEXT("Could not find fileName: %s on server from Client Request!"), *fileName);
		return false;
	}
	const FString name = descriptor->GetBlueprintNameAsString();
	FFileNameToRawFileData* file =
		mServerRawFileData.FindByPredicate([&](const FFileNameToRawFileData& known) { return known.FileName == name; });
	if (!file)
	{
		TArray<uint8> bytes;
		if (!FFileHelper::LoadFileToArray(bytes, *GetFilePath(name)))
		{
			return false;
		}
		constexpr int32 MaxFiles = 16;
		if (mServerRawFileData.Num() == MaxFiles)
		{
			mServerRawFileData.Sort([](const FFileNameToRawFileData& a, const FFileNameToRawFileData& b)
				{ return a.LastRequestTime > b.LastRequestTime; });
			mServerRawFileData.Pop();
		}
		file = &mServerRawFileData.Add_GetRef({name, MoveTemp(bytes)});
	}
	file->LastRequestTime = GetWorld()->GetTimeSeconds();
	const int32 size = file->RawData.Num();
	UE_LOG(LogFactoryBlueprint, Log, TEXT("Recieve Request for File: %s progress: %i total: %i"), *fileName, offset, size);
	if (offset < 0 || offset > size)
	{
		return false;
	}
	const int32 length = FMath::Min(size - offset, PieceBytes);
	out_piece = TArray<uint8>(file->RawData.GetData() + offset, length);
	out_isLast = offset + length == size;
	UE_LOG(LogFactoryBlueprint, Log, TEXT("IsDone? %d: Current progress: %i amtToSend: %i RawData.Num() : %i"), out_isLast,
		offset, length, size);
	return true;
}

void AQPBlueprintSubsystem::RemoveRawDataForFile(const FString& fileName)
{
	mServerRawFileData.RemoveAll([&](const FFileNameToRawFileData& file) { return file.FileName == fileName; });
}

void AQPBlueprintSubsystem::RemoveStaleRawData()
{
	constexpr double Longest = 10;
	const double now = GetWorld()->GetTimeSeconds();
	mServerRawFileData.RemoveAll([now](const FFileNameToRawFileData& file) { return now - file.LastRequestTime > Longest; });
}

// Client

void AQPBlueprintSubsystem::OnRep_ServerManifest()
{
	// If the client has not read its own files yet, it compares them later, in Init.
	if (mHasInitialized)
	{
		GenerateClientServerManifestDiff();
	}
}

void AQPBlueprintSubsystem::MakeRoomForCopies()
{
	IFileManager& files = IFileManager::Get();
	const FString own = GetSessionBlueprintPath();
	TArray<FString> paths;
	files.FindFilesRecursive(paths, *FPaths::GetPath(own), TEXT("*"), true, false, false);
	int64 size = 0;
	for (const FString& path : paths)
	{
		size += files.FileSize(*path);
	}
	if (size <= MaxCopiedBytes && paths.Num() <= MaxCopiedFiles)
	{
		return;
	}
	for (const FString& path : paths)
	{
		if (FPaths::GetPath(path) != own)
		{
			files.Delete(*path);
		}
	}
}

void AQPBlueprintSubsystem::GenerateClientServerManifestDiff(bool withRecords)
{
	// Blueprints that were missing before this update. Their description, icon and color may still be missing.
	TSet<FString> wanted;
	for (const FBlueprintNameAndHash& entry : mMissingClientBlueprints)
	{
		wanted.Add(entry.BlueprintName);
	}
	mMissingClientBlueprints.Reset();
	TMap<FString, const FBlueprintNameAndHash*> own;
	for (const FBlueprintNameAndHash& entry : mClientManifest.Entries)
	{
		own.Add(entry.BlueprintName, &entry);
	}
	TArray<FBlueprintNameAndHash> present;
	for (const FBlueprintNameAndHash& entry : mServerManifest.Entries)
	{
		const FBlueprintNameAndHash* const* const copy = own.Find(entry.BlueprintName);
		const bool isThere = copy && (*copy)->Hash.Equals(entry.Hash, ESearchCase::CaseSensitive);
		UE_LOG(LogFactoryBlueprint, Verbose, TEXT("%s Client manifest entry matching Servers with Name: %s and Hash: %s"),
			isThere ? TEXT("Found") : TEXT("Did not find"), *entry.BlueprintName, *entry.Hash);
		// Ignores names that are not valid file names. Only a faulty server sends them.
		if (!entry.BlueprintName.IsEmpty() && SanitizeBlueprintFileName(entry.BlueprintName) == entry.BlueprintName)
		{
			(isThere ? present : mMissingClientBlueprints).Add(entry);
		}
	}
	mMissingClientBlueprints.Append(present.FilterByPredicate(
		[&](const FBlueprintNameAndHash& entry) { return withRecords || wanted.Contains(entry.BlueprintName); }));
}

bool AQPBlueprintSubsystem::IsBlueprintOutdated(const UQPBlueprintDescriptor* descriptor) const
{
	const FBlueprintNameAndHash* const original =
		descriptor && !HasAuthority() ? mServerManifest.Find(descriptor->GetBlueprintNameAsString()) : nullptr;
	return original && !IsCopied(*original);
}

FString AQPBlueprintSubsystem::GetBlueprintHash(const UQPBlueprintDescriptor* descriptor) const
{
	const FBlueprintNameAndHash* const file =
		descriptor ? (HasAuthority() ? mServerManifest : mClientManifest).Find(descriptor->GetBlueprintNameAsString()) : nullptr;
	return file ? file->Hash : FString();
}

void AQPBlueprintSubsystem::TickDownload(float dt)
{
	// In seconds. Limits the number of requests if the connection is very fast.
	constexpr float Interval = 0.01f;
	mTimeToNextRequest -= dt;
	auto* const calls = UQPRemoteCallObject::FindLocal<UQPBlueprintRemoteCallObject>(GetWorld());
	if (!calls || mClientAwaitingResponse || mTimeToNextRequest > 0)
	{
		return;
	}
	if (!mHasActiveFileTransfer)
	{
		if (mMissingClientBlueprints.IsEmpty())
		{
			return;
		}
		mPendingFileTransfer = mMissingClientBlueprints[0];
		mFileTransferData.Reset();
		mHasActiveFileTransfer = true;
		if (IsCopied(mPendingFileTransfer))
		{
			// The client already has the file, so all its bytes count as received. The server then sends only the FBlueprintRecord.
			FFileHelper::LoadFileToArray(mFileTransferData, *GetFilePath(mPendingFileTransfer.BlueprintName));
		}
	}
	mClientAwaitingResponse = true;
	mTimeToNextRequest = Interval;
	calls->Server_RequestFileData(mPendingFileTransfer.BlueprintName, mFileTransferData.Num());
}

bool AQPBlueprintSubsystem::IsCopied(const FBlueprintNameAndHash& original) const
{
	const FBlueprintNameAndHash* const copy = mClientManifest.Find(original.BlueprintName);
	return copy && copy->Hash.Equals(original.Hash, ESearchCase::CaseSensitive);
}

void AQPBlueprintSubsystem::EndDownload()
{
	// Removes the entry only if the hash matches. Otherwise, the file has changed on the server and is downloaded again.
	mMissingClientBlueprints.RemoveAll([this](const FBlueprintNameAndHash& entry)
		{ return entry.BlueprintName == mPendingFileTransfer.BlueprintName && entry.Hash == mPendingFileTransfer.Hash; });
	mPendingFileTransfer = FBlueprintNameAndHash();
	mFileTransferData.Empty();
	mHasActiveFileTransfer = false;
	mClientAwaitingResponse = false;
}

bool AQPBlueprintSubsystem::AcceptPiece(const TArray<uint8>& piece)
{
	if (!mClientAwaitingResponse)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("The server sends a piece of a blueprint that nobody has asked for"));
		return false;
	}
	mClientAwaitingResponse = false;
	const int32 size = mFileTransferData.Num() + piece.Num();
	if (piece.Num() > PieceBytes || size > MaxFileBytes || mNumCopiedBytes + size > MaxCopiedBytes ||
		mClientManifest.Entries.Num() > MaxCopiedFiles)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("The blueprint %s is too large"), *mPendingFileTransfer.BlueprintName);
		EndDownload();
		return false;
	}
	mFileTransferData.Append(piece);
	return true;
}

void AQPBlueprintSubsystem::ReceiveFileData(const TArray<uint8>& piece)
{
	if (AcceptPiece(piece))
	{
		UE_LOG(LogFactoryBlueprint, Log, TEXT("Client Recieve Response, fileData total: %i"), mFileTransferData.Num());
		if (piece.IsEmpty())
		{
			// Cancels the download if a piece is empty. Otherwise, a malicious server could send empty pieces forever.
			EndDownload();
		}
	}
}

void AQPBlueprintSubsystem::ReceiveFinalFileData(const TArray<uint8>& piece, const FBlueprintRecord& record)
{
	UE_LOG(LogFactoryBlueprint, Log, TEXT("Client Recieve Final Response, fileData: %i"), piece.Num());
	if (!AcceptPiece(piece))
	{
		return;
	}
	const FBlueprintNameAndHash wanted = mPendingFileTransfer;
	const TArray<uint8> bytes = MoveTemp(mFileTransferData);
	EndDownload();
	FBlueprintHeader header;
	FMemoryReader reader(bytes, true);
	if (record.BlueprintName != wanted.BlueprintName || FMD5::HashBytes(bytes.GetData(), bytes.Num()) != wanted.Hash ||
		!SerializeBlueprintHeader(reader, header))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("The blueprint %s did not arrive as announced"), *wanted.BlueprintName);
		return;
	}
	if (!IsCopied(wanted))
	{
		if (!FFileHelper::SaveArrayToFile(bytes, *GetFilePath(wanted.BlueprintName)))
		{
			UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed Write File: %s with file Size: %i"), *wanted.BlueprintName,
				bytes.Num());
			return;
		}
		mNumCopiedBytes += bytes.Num();
	}
	mClientManifest.AddOrModify(wanted.BlueprintName, wanted.Hash);
	header.BlueprintName = wanted.BlueprintName;
	WriteBlueprintConfigToDisk(StoreBlueprintDescriptor(record, header)->GetDescriptorAsRecord());
}

void AQPBlueprintSubsystem::ReceiveFileFailure(const FString& fileName)
{
	if (mClientAwaitingResponse && fileName == mPendingFileTransfer.BlueprintName)
	{
		EndDownload();
	}
}
