#include "Engine/Level.h"
#include "Inventory/QPInventoryComponent.h"
#include "Misc/CoreDelegates.h"
#include "Misc/FileHelper.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/ObjectArchivesFName.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Storage/QPBuildableStorage.h"

#include <gtest/gtest.h>

namespace
{
	/** Writes a container and its inventory in the format of this version. */
	void WriteObjects(FArchive& toc, FArchive& data, AQPBuildableStorage* container, int32 version)
	{
		TArray<UObject*> objects = {container, container->GetStorageInventory()};
		int32 count = objects.Num();
		toc << count;
		for (UObject* const object : objects)
		{
			bool isActor = object->IsA<AActor>();
			toc << isActor;
			FActorSaveHeader actorHeader;
			FObjectSaveHeader objectHeader;
			actorHeader.Set(object);
			objectHeader.Set(object);
			isActor ? toc << actorHeader : toc << objectHeader;
		}
		data << count;
		for (UObject* const object : objects)
		{
			FObjectSaveData written;
			written.SaveVersion = version;
			FObjectWriterFName(object, written.Bytes, version);
			data << written;
		}
	}

	TArray64<uint8> WriteBody(AQPBuildableStorage* container, int32 version)
	{
		TArray64<uint8> bytes;
		FMemoryWriter64 body(bytes);
		body.SetCustomVersion(FSaveCustomVersion::GUID, version, TEXT("SaveVersion"));
		int32 none = 0;
		if (version < 29)
		{
			WriteObjects(body, body, container, version);
			body << none;
			return bytes;
		}
		if (version >= 38)
		{
			body << none;
		}
		TArray64<uint8> blobs[2];
		FMemoryWriter64 toc(blobs[0]);
		FMemoryWriter64 data(blobs[1]);
		data.SetCustomVersion(FSaveCustomVersion::GUID, version, TEXT("SaveVersion"));
		WriteObjects(toc, data, container, version);
		const auto writeBlobs = [&]
		{
			for (TArray64<uint8>& blob : blobs)
			{
				if (version >= 41)
				{
					body << blob;
				}
				else
				{
					TArray<uint8> smallBlob(blob);
					body << smallBlob;
				}
			}
		};
		int32 numLevels = 1;
		FString level(TEXT("Nobody comes here"));
		body << numLevels << level;
		writeBlobs();
		body << none;
		writeBlobs();
		body << none << none;
		return bytes;
	}

	AQPBuildableStorage* FindContainer(UWorld* world)
	{
		return FindObject<AQPBuildableStorage>(world->PersistentLevel, TEXT("Container"));
	}
}

TEST(OldSaves, OfAllVersionsLoad)
{
	constexpr int32 versions[] = {9, 10, 20, 21, 28, 29, 36, 37, 38, 40, 41, 44, 46};
	const FInventoryStack plates(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")));
	const auto getName = [](int32 version) { return FString::Printf(TEXT("Version%i"), version); };
	{
		FSavedWorld world(TEXT("Camp"));
		FindContainer(world)->GetStorageInventory()->AddStack(plates);
		for (const int32 version : versions)
		{
			FSaveHeader header;
			header.SaveVersion = version;
			WriteSave(getName(version), header, WriteBody(FindContainer(world), version));
		}
	}
	for (const int32 version : versions)
	{
		for (const FString& name : {getName(version), FString(TEXT("SavedAgain"))})
		{
			FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=") + name);
			const UQPInventoryComponent* const inventory = FindContainer(world)->GetStorageInventory();
			EXPECT_EQ(version >= 10 ? 5 : 0, inventory->GetNumItems(plates.Item.GetItemClass())) << "version " << version << name;
			world.Save(TEXT("SavedAgain"));
		}
	}
}

/** Earlier builds have written more data behind the world. Their hash does not include it. */
TEST(OldSaves, AreNotReportedAsEdited)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		world.Save(TEXT("Earlier"));
	}
	const FString path = UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common/Earlier.sav");
	TArray64<uint8> file;
	ASSERT_TRUE(FFileHelper::LoadFileToArray(file, *path));
	const uint64 end[] = {0, 8, 0x6579705f72646548};
	file.Append(reinterpret_cast<const uint8*>(end), sizeof(end));
	ASSERT_TRUE(FFileHelper::SaveArrayToFile(file, *path));
	bool isEdited = true;
	const FDelegateHandle handle = FCoreDelegates::LoadedSaveGameChanged.AddLambda([&](bool isChanged) { isEdited = isChanged; });
	const FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Earlier"));
	FCoreDelegates::LoadedSaveGameChanged.Remove(handle);
	EXPECT_FALSE(isEdited);
}

TEST(OldSaves, HeadersOfOldVersionsCanBeRead)
{
	// Version 2 has added the session name to the header, and version 3 the played time.
	const auto read = [](int32 version, FSaveHeader& header)
	{
		TArray64<uint8> bytes;
		FMemoryWriter64 writer(bytes);
		int32 saveVersion = 30;
		int32 build = 7;
		FString map(TEXT("Camp"));
		FString options(TEXT("?a"));
		int32 number = 7;
		writer << version << saveVersion << build << map << options;
		if (version >= 2)
		{
			writer << number;
		}
		if (version >= 3)
		{
			writer << number;
		}
		FQPMemoryReader64 reader(bytes);
		return UQPSaveSession::SerializeHeader(reader, header) && reader.AtEnd();
	};
	FSaveHeader header;
	EXPECT_FALSE(read(0, header));
	EXPECT_TRUE(read(1, header));
	EXPECT_EQ(TEXT("INVALID_SESSIONNAME"), header.SessionName);
	EXPECT_TRUE(read(2, header));
	EXPECT_EQ(TEXT("7"), header.SessionName);
	EXPECT_EQ(0, header.PlayDurationSeconds);
	EXPECT_TRUE(read(3, header));
	EXPECT_EQ(7, header.PlayDurationSeconds);
	EXPECT_FALSE(read(14, header));
	EXPECT_FALSE(header.IsEditedSave) << "headers without a hash had none to lose";
}
