#include "SavedGame.h"

#include "Async/TaskGraphInterfaces.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/GameStateBase.h"
#include "Misc/FileHelper.h"
#include "SampleContent.h"
#include "Saving/CompressedArchives64.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "Serialization/MemoryReader.h"

#include <gtest/gtest.h>

static FString GetFileName(const FString& saveName)
{
	return UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common") / saveName + TEXT(".sav");
}

void WriteSave(const FString& saveName, FSaveHeader header, const TArray64<uint8>& body)
{
	TArray64<uint8> file;
	FMemoryWriter64 writer(file);
	header.HasHash = false;
	UQPSaveSession::SerializeHeader(writer, header);
	TArray64<uint8> written = body;
	if (header.SaveVersion < FSaveHeader::FirstCompressedSave)
	{
		file.Append(written);
	}
	else
	{
		TArray64<uint8> compressed;
		FArchiveSaveCompressedProxy64 compressor(compressed);
		if (header.SaveVersion >= 41)
		{
			compressor << written;
		}
		else
		{
			TArray<uint8> smallBody(written);
			compressor << smallBody;
		}
		compressor.Flush();
		file.Append(compressed);
		// Older builds have written a copy of the header behind the body.
		writer.Seek(file.Num());
		UQPSaveSession::SerializeHeader(writer, header);
	}
	EXPECT_TRUE(FFileHelper::SaveArrayToFile(file, *GetFileName(saveName)));
}

/** Splits the data of an object into its members. */
static TMap<FString, TArray<uint8>> ReadMembers(const TArray<uint8>& data)
{
	TMap<FString, TArray<uint8>> members;
	FMemoryReader reader(data);
	FString name;
	for (reader << name; name != TEXT("None") && !reader.IsError(); reader << name)
	{
		enum
		{
			HasArrayIndex = 1,
			HasDetail = 2
		};
		FString kind;
		FString detail;
		uint8 flags = 0;
		int32 element = 0;
		int32 size = 0;
		reader << kind << flags;
		if (flags & HasDetail)
		{
			reader << detail;
		}
		if (flags & HasArrayIndex)
		{
			reader << element;
		}
		reader << size;
		TArray<uint8> value;
		value.SetNumZeroed(size);
		reader.Serialize(value.GetData(), size);
		members.FindOrAdd(name).Append(value);
	}
	EXPECT_FALSE(reader.IsError());
	members.Add(FString(), TArray<uint8>(data.GetData() + reader.Tell(), data.Num() - int32(reader.Tell())));
	return members;
}

static FString Show(const TArray<uint8>& bytes)
{
	FString text;
	for (const uint8 byte : bytes)
	{
		text += byte >= ' ' && byte < 127 ? FString::Chr(byte) : FString::Printf(TEXT("<%d>"), byte);
	}
	return text.Left(300);
}

FSavedGame::FSavedGame(const TCHAR* saveName)
{
	TArray64<uint8> file;
	const FString path = GetFileName(saveName);
	EXPECT_TRUE(FFileHelper::LoadFileToArray(file, *path)) << path;
	FQPMemoryReader64 reader(file);
	EXPECT_TRUE(UQPSaveSession::SerializeHeader(reader, Header));

	const TArray64<uint8> body(file.GetData() + reader.Tell(), file.Num() - reader.Tell());
	FArchiveLoadCompressedProxy64 decompressor(body);
	decompressor << Bytes;
	FQPMemoryReader64 world(Bytes);
	int32 numGrids = 0;
	world << numGrids;
	EXPECT_EQ(numGrids, 0);
	world << World;
	EXPECT_FALSE(decompressor.IsError() || world.IsError());
	EXPECT_TRUE(world.AtEnd());

	const auto read = [this](const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob)
	{
		FQPMemoryReader64 toc(tocBlob);
		FQPMemoryReader64 data(dataBlob);
		FUnpackedSaveData unpacked;
		EXPECT_TRUE(unpacked.ReadObjects(toc, data));
		for (FUnpackedSaveData::FObject& object : unpacked.Objects)
		{
			const FObjectBaseSaveHeader& header =
				Visit([](auto& any) -> const FObjectBaseSaveHeader& { return any; }, object.Header);
			const FString path = header.Reference.ToString();
			EXPECT_FALSE(Objects.Contains(path)) << path << " is there twice";
			Objects.Add(path, {header.ClassName, ReadMembers(object.Data.Bytes)});
		}
	};
	read(World.PersistentAndRuntimeData.TOCBlob64, World.PersistentAndRuntimeData.DataBlob64);
	for (const auto& [key, record] : World.PerLevelDataMap)
	{
		read(record->TOCBlob64, record->DataBlob64);
	}
}

TArray<FString> FSavedGame::FindDifferences(const FSavedGame& other) const
{
	static const TSet<FString> clocks = {TEXT("mDaySeconds"), TEXT("mPlayDurationWhenLoaded"), TEXT("mLastSafeGroundPositions")};
	TArray<FString> differences;
	for (const auto& [path, object] : Objects)
	{
		const FObject* const there = other.Objects.Find(path);
		if (!there || there->Class != object.Class)
		{
			differences.Add(path + TEXT(" is gone"));
			continue;
		}
		for (const auto& [name, value] : object.Members)
		{
			const TArray<uint8> otherValue = there->Members.FindRef(name);
			if (otherValue != value && !clocks.Contains(name))
			{
				differences.Add(FString::Printf(TEXT("%s, %s:\n  %s\n  %s"), *path, *name, *Show(value), *Show(otherValue)));
			}
		}
	}
	for (const auto& [path, object] : other.Objects)
	{
		if (!Objects.Contains(path))
		{
			differences.Add(path + TEXT(" is new"));
		}
	}
	return differences;
}

FSavedWorld::FSavedWorld(const TCHAR* map, const FString& options)
	: FTestWorld({.Map = map,
		  .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
		  .Options = options,
		  .GameInstance = UQPGameInstance::StaticClass()})
{
}

UQPSaveSession& FSavedWorld::GetSession() const
{
	return *(*this)->GetAuthGameMode<AQPGameMode>()->GetSaveSession();
}

void FSavedWorld::Save(const TCHAR* saveName)
{
	// These actors are created for each world, and would get other names in each.
	(*this)->GetAuthGameMode()->Rename(TEXT("Mode"));
	(*this)->GetGameState()->Rename(TEXT("State"));
	GetSession().SaveWorldImplementation(saveName);
	WaitForBackgroundTasks();
}
