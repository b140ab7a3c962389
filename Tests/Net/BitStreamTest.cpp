#include "Math/RandomStream.h"
#include "Misc/DateTime.h"
#include "UObject/CoreNet.h"

#include <gtest/gtest.h>

TEST(BitStreams, WriteIntegersWithMinimalBits)
{
	const struct
	{
		uint32 Value, Max;
		int64 Bits;
		uint32 Read;
	} cases[] = {
		{0, 1, 0, 0},
		{5, 256, 8, 5},
		{300, 256, 8, 255},
		{40000, 65536, 16, 40000},
		{32767, 65535, 15, 32767},
		{32768, 65535, 16, 32768},
		{65535, 65535, 16, 65534},
		{2147483647, 4294967295u, 31, 2147483647},
		{4294967295u, 4294967295u, 32, 4294967294u},
	};
	for (const auto& [value, max, bits, read] : cases)
	{
		FNetBitWriter writer;
		uint32 number = value;
		writer.SerializeInt(number, max);
		EXPECT_EQ(writer.GetNumBits(), bits) << value << " of " << max;
		FNetBitReader reader(nullptr, writer.GetData(), writer.GetNumBits());
		reader.SerializeInt(number, max);
		EXPECT_EQ(number, read) << value << " of " << max;
		EXPECT_TRUE(reader.AtEnd() && !reader.IsError());
	}
}

TEST(BitStreams, ReadBackAllValuesAtAnyBitOffset)
{
	FRandomStream random(7);
	for (int32 round = 0; round < 200; ++round)
	{
		// Values of random length, at random positions
		FNetBitWriter writer(nullptr, 1024);
		const int32 before = random.RandRange(0, 70), length = random.RandRange(1, 300);
		TArray<uint8> bytes;
		for (int32 index = 0; index < 40; ++index)
		{
			bytes.Add(uint8(random.RandRange(0, 255)));
		}
		for (int32 index = 0; index < before; ++index)
		{
			writer.WriteBit(index % 3 == 0);
		}
		int32 count = -before;
		uint32 packed = uint32(random.RandRange(0, INT32_MAX)) >> random.RandRange(0, 30);
		uint64 packed64 = uint64(packed) << random.RandRange(0, 32);
		FString text = FString::Printf(TEXT("%*dß"), before, round);
		FName name(TEXT("Box_3"));
		bool flag = true;
		writer << count;
		writer.SerializeBits(bytes.GetData(), length);
		writer.SerializeIntPacked(packed);
		writer.SerializeIntPacked64(packed64);
		writer << text << name << flag << bytes;

		// Messages are written separately, and then appended.
		FNetBitWriter message;
		message.WriteBit(1);
		writer.AppendTo(message);
		ASSERT_EQ(message.GetNumBits(), writer.GetNumBits() + 1);

		FNetBitReader whole(nullptr, message.GetData(), message.GetNumBits());
		EXPECT_EQ(whole.ReadBit(), 1);
		FNetBitReader reader(whole, writer.GetNumBits());
		EXPECT_TRUE(whole.AtEnd());
		for (int32 index = 0; index < before; ++index)
		{
			ASSERT_EQ(reader.ReadBit(), index % 3 == 0);
		}
		TArray<uint8> readBytes, bits;
		bits.SetNumZeroed(40);
		uint32 readPacked = 0;
		uint64 readPacked64 = 0;
		FString readText;
		FName readName;
		bool readFlag = false;
		reader << count;
		reader.SerializeBits(bits.GetData(), length);
		reader.SerializeIntPacked(readPacked);
		reader.SerializeIntPacked64(readPacked64);
		reader << readText << readName << readFlag << readBytes;
		EXPECT_EQ(count, -before);
		for (int32 index = 0; index < length; ++index)
		{
			ASSERT_EQ(bits[index / 8] >> index % 8 & 1, bytes[index / 8] >> index % 8 & 1);
		}
		EXPECT_TRUE(readPacked == packed && readPacked64 == packed64 && readText == text && readName == name && readFlag);
		EXPECT_EQ(readBytes, bytes);
		EXPECT_TRUE(reader.AtEnd() && !reader.IsError());
	}
}

TEST(BitStreams, RejectTruncatedDataAndInvalidCounts)
{
	FNetBitWriter writer;
	int32 value = -1;
	writer << value;
	FNetBitReader reader(nullptr, writer.GetData(), 31);
	reader << value;
	EXPECT_EQ(value, 0);
	EXPECT_TRUE(reader.IsError());
	EXPECT_EQ(reader.ReadBit(), 0);

	// Invalid counts: negative, larger than the rest of the data, and larger than the limit
	for (const int32 count : {-1, 100, 1 << 22})
	{
		FNetBitWriter list;
		int32 number = count;
		list << number;
		for (int64 left = count == 1 << 22 ? count / 16 : 4; left > 0; --left)
		{
			uint8 zeros[64] = {};
			list.Serialize(zeros, sizeof(zeros));
		}
		FNetBitReader from(nullptr, list.GetData(), list.GetNumBits());
		TArray<double> doubles;
		from << doubles;
		EXPECT_TRUE(from.IsError()) << count;
		EXPECT_TRUE(doubles.IsEmpty());
	}
}
