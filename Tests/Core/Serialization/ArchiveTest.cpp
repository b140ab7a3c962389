#include "Containers/EnumAsByte.h"
#include "Math/Box.h"
#include "Math/Color.h"
#include "Math/Math.h"
#include "Misc/DateTime.h"
#include "Misc/FrameTime.h"
#include "Misc/HexNumber.h"
#include "Serialization/ArchiveProxy.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

#include <gtest/gtest.h>

namespace
{
	constexpr FGuid KnownKey(1, 2, 3, 4);
	constexpr FGuid UnknownKey(5, 6, 7, 8);
	const FCustomVersionRegistration GOldVersion(KnownKey, 9, TEXT("Old"));
	const FCustomVersionRegistration GNewVersion(KnownKey, 12, TEXT("Known"));

	/** Memory writer that contains the array to which it writes. */
	struct FBufferArchive : TArray<uint8>, FMemoryWriter
	{
		FBufferArchive() : FMemoryWriter(static_cast<TArray<uint8>&>(*this)) {}
	};

	template <typename T>
	FString Write(T value, const FPackageFileVersion& version = FPackageFileVersion())
	{
		FBufferArchive archive;
		archive.SetUEVer(version);
		archive << value;
		return BytesToHex(archive.GetData(), archive.Num());
	}

	template <typename T>
	T Read(const TCHAR* hex, bool* outError = nullptr, const FPackageFileVersion& version = FPackageFileVersion())
	{
		TArray<uint8> bytes;
		bytes.SetNum(FString(hex).Len() / 2);
		HexToBytes(hex, bytes.GetData());
		FMemoryReader archive(bytes);
		archive.SetUEVer(version);
		T value{};
		archive << value;
		if (outError)
		{
			*outError = archive.IsError();
		}
		else
		{
			EXPECT_FALSE(archive.IsError());
			EXPECT_TRUE(archive.AtEnd());
		}
		return value;
	}

	/** Expects that the value is written as these bytes, and that reading and writing them again gives the same bytes. */
	template <typename T>
	void ExpectLayout(const T& value, const TCHAR* hex)
	{
		EXPECT_TRUE(Write(value).Equals(hex)) << testing::PrintToString(Write(value));
		EXPECT_TRUE(Write(Read<T>(hex)).Equals(hex));
	}

	enum class EKind : uint8
	{
		Third = 3
	};
}

TEST(Archive, ValuesHaveFixedLayouts)
{
	ExpectLayout<int8>(-2, TEXT("FE"));
	ExpectLayout<int16>(0x0102, TEXT("0201"));
	ExpectLayout<uint32>(0xA0B0C0D0, TEXT("D0C0B0A0"));
	ExpectLayout<int64>(-2, TEXT("FEFFFFFFFFFFFFFF"));
	ExpectLayout(1.5f, TEXT("0000C03F"));
	ExpectLayout(-2.0, TEXT("00000000000000C0"));
	ExpectLayout(EKind::Third, TEXT("03"));
	ExpectLayout(TEnumAsByte<EAxis::Type>(EAxis::Z), TEXT("03"));
	ExpectLayout(true, TEXT("01000000"));

	ExpectLayout(FString(), TEXT("00000000"));
	ExpectLayout(FString(TEXT("Ab")), TEXT("03000000416200"));
	ExpectLayout(FString(TEXT("\u00e9")), TEXT("FEFFFFFFE9000000"));
	ExpectLayout(FName(TEXT("Box_3")), TEXT("06000000426F785F3300"));

	ExpectLayout(TArray<int16>{1, 2}, TEXT("0200000001000200"));
	ExpectLayout(TArray64<uint8>{7}, TEXT("010000000000000007"));
	ExpectLayout(TArray<FString>{TEXT("A"), FString()}, TEXT("0200000002000000410000000000"));
	ExpectLayout(TOptional<uint8>(5), TEXT("0100000005"));

	TMap<FString, uint8> map;
	map.Add(TEXT("B"), 1);
	map.Add(TEXT("A"), 2);
	ExpectLayout(map, TEXT("0200000002000000420001020000004100") TEXT("02"));
	TSet<uint16> set;
	set.Add(9);
	set.Add(4);
	ExpectLayout(set, TEXT("0200000009000400"));

	ExpectLayout(FVector(1, 2, -2), TEXT("000000000000F03F000000000000004000000000000000C0"));
	ExpectLayout(FVector3f(1, 2, -2), TEXT("0000803F00000040000000C0"));
	ExpectLayout(FTransform3f(FQuat4f(0, 0, 0, 1), FVector3f(1, 0, 0)),
		TEXT("0000000000000000000000000000803F") TEXT("0000803F0000000000000000") TEXT("0000803F0000803F0000803F"));
	ExpectLayout(FColor(0x11, 0x22, 0x33, 0x44), TEXT("33221144"));
	ExpectLayout(FGuid(1, 2, 3, 4), TEXT("01000000020000000300000004000000"));
	ExpectLayout(FDateTime(0x0102), TEXT("0201000000000000"));
	ExpectLayout(FTimespan(-1), TEXT("FFFFFFFFFFFFFFFF"));
	ExpectLayout(FFrameTime(2, 0.5f), TEXT("020000000000003F"));
	EXPECT_EQ(Write(FBox(FVector(1, 2, 3), FVector(4, 5, 6))).Len(), 2 * 49);
}

TEST(Archive, LongTextsAndNamesComeBackWhole)
{
	for (const TCHAR* word : {TEXT("Word"), TEXT("W\u00f6rt")})
	{
		FString text;
		for (int32 i = 0; i < 400; ++i)
		{
			text += word;
		}
		FBufferArchive writer;
		FName name(*text);
		writer << text << name;
		FMemoryReader reader(writer);
		FString readText;
		FName readName;
		reader << readText << readName;
		EXPECT_TRUE(readText.Equals(text));
		EXPECT_EQ(readName, name);
		EXPECT_TRUE(reader.AtEnd() && !reader.IsError());
	}
}

TEST(Archive, FourMapsWithOneEntryTake26Bytes)
{
	FBufferArchive archive;
	TMap<FString, bool> flags;
	flags.Add(TEXT("A"), true);
	TMap<FString, int32> numbers;
	TMap<FString, float> fractions;
	TMap<FString, FString> texts;
	archive << flags << numbers << fractions << texts;
	EXPECT_EQ(archive.Num(), 26);
}

TEST(Archive, OldVersionsStoreVectorsAsFloats)
{
	const FPackageFileVersion old(522, 1000);
	const FVector vector(1, 2, -2);
	EXPECT_TRUE(Write(vector, old).Equals(TEXT("0000803F00000040000000C0")));
	EXPECT_EQ(Read<FVector>(TEXT("0000803F00000040000000C0"), nullptr, old), vector);
	EXPECT_EQ(Write(FTransform(), old).Len(), 2 * 40);
	EXPECT_EQ(Write(FTransform(), FPackageFileVersion(522, 1004)).Len(), 2 * 80);
}

TEST(Archive, PackedNumbersTakeSevenBitsAByte)
{
	const struct
	{
		uint32 Value;
		const TCHAR* Hex;
	} cases[] = {
		{0, TEXT("00")},
		{127, TEXT("FE")},
		{128, TEXT("0102")},
		{UINT32_MAX, TEXT("FFFFFFFF1E")},
	};
	for (const auto& [value, hex] : cases)
	{
		FBufferArchive writer;
		uint32 number = value;
		writer.SerializeIntPacked(number);
		EXPECT_TRUE(BytesToHex(writer.GetData(), writer.Num()).Equals(hex)) << value;
		FMemoryReader reader(writer);
		reader.SerializeIntPacked(number);
		EXPECT_EQ(number, value);
		EXPECT_FALSE(reader.IsError());
	}

	// Invalid packed integers: with a sixth byte, and with more than 32 bits
	for (const TArray<uint8>& bytes :
		{TArray<uint8>{0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}, TArray<uint8>{0xFF, 0xFF, 0xFF, 0xFF, 0x20}})
	{
		FMemoryReader reader(bytes);
		uint32 number = 5;
		reader.SerializeIntPacked(number);
		EXPECT_EQ(number, 0u);
		EXPECT_TRUE(reader.IsError());
	}
}

TEST(Archive, DamagedDataSetTheErrorAndReadAsEmpty)
{
	bool failed = false;
	EXPECT_TRUE(Read<bool>(TEXT("02000000"), &failed));
	EXPECT_TRUE(failed);
	EXPECT_EQ(Read<uint32>(TEXT("010203"), &failed), 0u);
	EXPECT_TRUE(failed);

	// Invalid numbers of elements: negative ones, including the smallest, and ones that are too large for the rest of the data
	for (const TCHAR* hex : {TEXT("FFFFFFFF00"), TEXT("0000008000"), TEXT("FFFFFF7F00"), TEXT("0200000000")})
	{
		EXPECT_TRUE(Read<TArray<uint8>>(hex, &failed).IsEmpty());
		EXPECT_TRUE(failed);
		EXPECT_TRUE(Read<TArray<FString>>(hex, &failed).IsEmpty());
		EXPECT_TRUE(failed);
		EXPECT_EQ((Read<TMap<int32, FString>>(hex, &failed)).Num(), 0);
		EXPECT_TRUE(failed);
		EXPECT_EQ(Read<TSet<FString>>(hex, &failed).Num(), 0);
		EXPECT_TRUE(failed);
		EXPECT_TRUE(Read<FString>(hex, &failed).IsEmpty());
		EXPECT_TRUE(failed);
		EXPECT_TRUE(Read<FName>(hex, &failed).IsNone());
		EXPECT_TRUE(failed);
	}
	for (const TCHAR* hex : {TEXT("FFFFFFFFFFFFFFFF00"), TEXT("FFFFFFFFFFFFFF7F00"), TEXT("000000000000008000")})
	{
		EXPECT_TRUE(Read<TArray64<FVector>>(hex, &failed).IsEmpty());
		EXPECT_TRUE(failed);
	}

	// After an error, nothing more is read.
	const TArray<uint8> bytes = {1, 2, 3, 4};
	FMemoryReader reader(bytes);
	reader.SetError();
	uint8 value = 9;
	reader << value;
	EXPECT_EQ(value, 0);
	EXPECT_EQ(reader.Tell(), 0);
}

namespace
{
	/** Knows neither its end nor its position, and its data is not trusted, like that of a network message. */
	class FEndlessReader : public FArchive
	{
	public:
		explicit FEndlessReader(int32 count) : Count(count)
		{
			SetIsLoading(true);
			ArMaxSerializeSize = 16 << 20;
		}
		void Serialize(void* data, int64 length) override
		{
			memset(data, 0, length);
			if (!std::exchange(bHasGivenCount, true))
			{
				memcpy(data, &Count, sizeof(Count));
			}
		}

	private:
		int32 Count;
		bool bHasGivenCount = false;
	};

	struct F72Bytes
	{
		uint8 Bytes[72] = {};
	};
	FArchive& operator<<(FArchive& archive, F72Bytes& value)
	{
		return archive << value.Bytes[0];
	}
}

TEST(Archive, NetworkArraysAreLimitedTo16MiB)
{
	const auto read = [](auto elements, int32 count)
	{
		FEndlessReader reader(count);
		reader << elements;
		EXPECT_EQ(elements.Num(), reader.IsError() ? 0 : count);
		return !reader.IsError();
	};
	EXPECT_TRUE(read(TArray<int64>(), 0x200000));
	EXPECT_FALSE(read(TArray<int64>(), 0x200001));
	EXPECT_TRUE(read(TArray<F72Bytes>(), 233016));
	EXPECT_FALSE(read(TArray<F72Bytes>(), 233017));
}

TEST(Archive, UnsetCustomVersionsDefaultToTheNewest)
{
	TArray<uint8> bytes;
	FMemoryReader reader(bytes);
	reader.UsingCustomVersion(KnownKey);
	EXPECT_EQ(reader.GetCustomVersions().Num(), 0);
	EXPECT_EQ(reader.CustomVer(KnownKey), 12);
	EXPECT_EQ(reader.CustomVer(UnknownKey), -1);
	reader.SetCustomVersion(UnknownKey, 3, TEXT("Unknown"));
	EXPECT_EQ(reader.CustomVer(UnknownKey), 3);
	EXPECT_EQ(reader.CustomVer(KnownKey), 12);

	FMemoryWriter writer(bytes);
	writer.UsingCustomVersion(KnownKey);
	writer.UsingCustomVersion(UnknownKey);
	ASSERT_EQ(writer.GetCustomVersions().Num(), 1);
	EXPECT_EQ(writer.GetCustomVersions()[0].Version, 12);
	FMemoryWriter older(bytes);
	older.SetCustomVersion(KnownKey, 4, TEXT("Known"));
	older.UsingCustomVersion(KnownKey);
	EXPECT_EQ(older.CustomVer(KnownKey), 4);

	// A package stores a complete table of versions. A key that the table lacks is older than every version.
	FMemoryReader package(bytes);
	package.SetCustomVersions(FCustomVersionArray());
	EXPECT_EQ(package.CustomVer(KnownKey), -1);

	{
		const FCustomVersionRegistration late(UnknownKey, 7, TEXT("Late"));
		EXPECT_EQ(package.CustomVer(UnknownKey), -1);
		EXPECT_EQ(writer.CustomVer(UnknownKey), 7);
	}
	EXPECT_EQ(writer.CustomVer(UnknownKey), -1);
}

TEST(Archive, ProxiesShareStateAndErrorsWithTheInnerArchive)
{
	class FUpperCaseNames : public FArchiveProxy
	{
	public:
		using FArchiveProxy::FArchiveProxy;
		using FArchiveProxy::operator<<;
		FArchive& operator<<(FName& value) override
		{
			FString text = value.ToString().ToUpper();
			InnerArchive << text;
			return *this;
		}
	};

	FBufferArchive inner;
	inner.ArIsSaveGame = true;
	inner.SetCustomVersion(UnknownKey, 5, TEXT("Unknown"));
	FUpperCaseNames proxy(inner);
	EXPECT_TRUE(proxy.IsSaving() && proxy.IsSaveGame());
	EXPECT_EQ(proxy.CustomVer(UnknownKey), 5);
	proxy.UsingCustomVersion(KnownKey);
	EXPECT_EQ(inner.GetCustomVersions().Num(), 2);

	TArray<FName> names = {TEXT("ab")};
	proxy << names;
	EXPECT_TRUE(BytesToHex(inner.GetData(), inner.Num()).Equals(TEXT("0100000003000000414200")));
	EXPECT_EQ(proxy.Tell(), 11);

	inner.SetError();
	EXPECT_TRUE(proxy.IsError());
	FBufferArchive other;
	FUpperCaseNames(other).SetError();
	EXPECT_TRUE(other.IsError());
}

TEST(Archive, WritersGoBackToFillInSizes)
{
	TArray<uint8> bytes = {9};
	FMemoryWriter writer(bytes, false, true);
	uint16 size = 0;
	writer << size;
	uint8 value = 7;
	writer << value;
	writer.Seek(1);
	size = 1;
	writer << size;
	EXPECT_EQ(bytes, TArray<uint8>({9, 1, 0, 7}));
}
