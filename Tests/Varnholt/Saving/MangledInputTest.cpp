#include "Mangle.h"
#include "SavedGame.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "TestFactory.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in the save code. See Mangle.h.

TEST(MangledInput, HeaderOfASave)
{
	TArray<uint8> sample;
	FMemoryWriter writer(sample);
	FSaveHeader header;
	header.SaveVersion = FSaveCustomVersion::LatestVersion;
	header.HasHash = true;
	ASSERT_TRUE(UQPSaveSession::SerializeHeader(writer, header));
	ReadMangled(sample,
		[](const TArray<uint8>& bytes)
		{
			FMemoryReader reader(bytes);
			FSaveHeader read;
			EXPECT_FALSE(UQPSaveSession::SerializeHeader(reader, read) && reader.IsError());
		});
}

/** Returns the body of a save with only one object of each class, so that each class gets enough damage. */
static TArray<uint8> PickOneOfEachClass(const FSavedGame& save)
{
	const FPersistentAndRuntimeSaveData& all = save.World.PersistentAndRuntimeData;
	FQPMemoryReader64 toc(all.TOCBlob64);
	FQPMemoryReader64 data(all.DataBlob64);
	FUnpackedSaveData unpacked;
	EXPECT_TRUE(unpacked.ReadObjects(toc, data));
	TSet<FString> classes;
	unpacked.Objects.RemoveAll(
		[&](const FUnpackedSaveData::FObject& object)
		{
			const FString& name = Visit([](auto& any) -> const FString& { return any.ClassName; }, object.Header);
			const bool isKnown = classes.Contains(name);
			classes.Add(name);
			return isKnown;
		});
	FWorldSaveData few;
	unpacked.WriteObjects(few.PersistentAndRuntimeData.TOCBlob64, few.PersistentAndRuntimeData.DataBlob64);
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	int32 numGrids = 0;
	writer << numGrids << few;
	return bytes;
}

/** Damages the uncompressed data, where no checksum helps. */
TEST(MangledInput, BodyOfASave)
{
	const FTestRecipes recipes;
	{
		FSavedWorld world(TEXT("FlatGround"));
		const FTestPlayer ann(world);
		BuildTestFactory(world);
		world.Step(1.f / 16, 16 * 5);
		world.Save(TEXT("Sound"));
	}
	const FSavedGame save(TEXT("Sound"));
	FSavedWorld world(TEXT("FlatGround"));
	int32 round = 0;
	ReadMangled(PickOneOfEachClass(save),
		[&](const TArray<uint8>& mangled)
		{
			const TArray64<uint8> bytes(mangled);
			if (++round % 30 == 0)
			{
				// In some rounds, a whole world is loaded.
				WriteSave(TEXT("Mangled"), save.Header, bytes);
				FSavedWorld started(TEXT("FlatGround"), TEXT("?loadgame=Mangled"));
				started.Step();
				return;
			}
			FQPMemoryReader64 reader(bytes, true);
			reader.ArIsSaveGame = true;
			world.GetSession().SerializeLoadedObjects(reader, save.Header);
			world.Step();
		});
}
