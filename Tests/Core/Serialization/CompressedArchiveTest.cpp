#include "Serialization/ArchiveLoadCompressedProxy.h"
#include "Serialization/ArchiveSaveCompressedProxy.h"
#include "UObject/NameTypes.h"

#include <gtest/gtest.h>

namespace
{
	TArray<uint8> MakeBytes(int32 count)
	{
		TArray<uint8> bytes;
		for (int32 i = 0; i < count; ++i)
		{
			bytes.Add(uint8(i / 100 + i % 3));
		}
		return bytes;
	}

	TArray<uint8> Compress(TArray<uint8> bytes)
	{
		TArray<uint8> compressed;
		FArchiveSaveCompressedProxy writer(compressed, NAME_Zlib);
		writer << bytes;
		EXPECT_EQ(writer.Tell(), bytes.Num() + 4);
		return compressed;
	}

	TArray<uint32> GetBlockSizes(const TArray<uint8>& compressed)
	{
		TArray<uint32> sizes;
		for (int32 offset = 0; offset < compressed.Num();)
		{
			uint32 header[2];
			memcpy(header, compressed.GetData() + offset, sizeof(header));
			sizes.Add(header[0]);
			offset += sizeof(header) + header[1];
		}
		return sizes;
	}
}

TEST(CompressedArchive, StreamsAreBlocksOf131072Bytes)
{
	const TArray<uint8> bytes = MakeBytes(300000);
	TArray<uint8> compressed;
	{
		FArchiveSaveCompressedProxy writer(compressed, NAME_Zlib);
		int32 part = 200000;
		writer.Serialize(const_cast<uint8*>(bytes.GetData()), part);
		writer.Serialize(const_cast<uint8*>(bytes.GetData()) + part, bytes.Num() - part);
	}
	EXPECT_EQ(GetBlockSizes(compressed), TArray<uint32>({131072, 131072, 37856}));
	EXPECT_LT(compressed.Num(), bytes.Num() / 2);

	FArchiveLoadCompressedProxy reader(compressed, NAME_Zlib);
	reader.Seek(150000);
	TArray<uint8> read;
	read.SetNum(150000);
	reader.Serialize(read.GetData(), read.Num());
	EXPECT_FALSE(reader.IsError());
	EXPECT_EQ(memcmp(read.GetData(), bytes.GetData() + 150000, read.Num()), 0);
	EXPECT_EQ(reader.Tell(), 300000);

	uint8 beyond = 1;
	reader << beyond;
	EXPECT_TRUE(reader.IsError());
	EXPECT_EQ(beyond, 0);
}

TEST(CompressedArchive, EmptyContentIsOneBlock)
{
	const TArray<uint8> compressed = Compress({});
	EXPECT_EQ(GetBlockSizes(compressed), TArray<uint32>({4}));
	TArray<uint8> read = {1};
	FArchiveLoadCompressedProxy reader(compressed, NAME_Zlib);
	reader << read;
	EXPECT_TRUE(read.IsEmpty());
	EXPECT_FALSE(reader.IsError());
}

TEST(CompressedArchive, DamagedBlocksSetTheError)
{
	const TArray<uint8> good = Compress(MakeBytes(1000));
	const auto read = [&](int32 place, uint8 value, int32 count)
	{
		TArray<uint8> bad = good;
		bad[place] = value;
		bad.SetNum(count);
		FArchiveLoadCompressedProxy reader(bad, NAME_Zlib);
		TArray<uint8> bytes;
		reader << bytes;
		EXPECT_EQ(bytes.IsEmpty(), reader.IsError());
		return !reader.IsError();
	};
	EXPECT_TRUE(read(0, good[0], good.Num()));
	EXPECT_FALSE(read(0, good[0], good.Num() - 1)) << "cut off";
	EXPECT_FALSE(read(0, good[0], 5)) << "cut off in the header";
	EXPECT_FALSE(read(2, 3, good.Num())) << "more raw bytes than a block may have";
	EXPECT_FALSE(read(0, good[0] + 1, good.Num())) << "a wrong number of raw bytes";
	EXPECT_FALSE(read(7, 0x7F, good.Num())) << "more compressed bytes than there are";
	EXPECT_FALSE(read(good.Num() - 5, good[good.Num() - 5] ^ 1, good.Num())) << "a flipped bit";
}

TEST(CompressedArchive, AFalseCountClaimsNoMoreMemoryThanThereAreData)
{
	TArray<uint8> compressed;
	{
		FArchiveSaveCompressedProxy writer(compressed, NAME_Zlib);
		int64 count = int64(1) << 60;
		writer << count;
	}
	FArchiveLoadCompressedProxy reader(compressed, NAME_Zlib);
	TArray64<uint8> bytes;
	reader << bytes;
	EXPECT_TRUE(reader.IsError());
	EXPECT_TRUE(bytes.IsEmpty());
}
