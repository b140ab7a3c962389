#include "Serialization/BitReader.h"

#include "Containers/String.h"
#include "Serialization/BitWriter.h"

#include <string.h>

FBitReader::FBitReader(const uint8* data, int64 begin, int64 end) : Data(data), Begin(begin), Position(begin), End(end)
{
	SetIsLoading(true);
	SetIsNetArchive(true);
	ArMaxSerializeSize = FBitWriter::MaxContainerBytes;
}

FBitReader::FBitReader(FBitReader& source, int64 numBits) : FBitReader(source.Data, source.Position, source.Position)
{
	if (source.Skip(numBits) >= 0)
	{
		End = source.Position;
	}
	else
	{
		SetError();
	}
}

int64 FBitReader::Skip(int64 lengthBits)
{
	if (ArIsError || lengthBits < 0 || lengthBits > End - Position)
	{
		SetError();
		return -1;
	}
	const int64 start = Position;
	Position += lengthBits;
	return start;
}

void FBitReader::SerializeBits(void* data, int64 lengthBits)
{
	if (lengthBits <= 0)
	{
		return;
	}
	uint8* target = static_cast<uint8*>(data);
	const int64 start = Skip(lengthBits);
	if (start < 0)
	{
		memset(target, 0, (lengthBits + 7) / 8);
		return;
	}

	const uint8* source = Data + start / 8;
	const int32 shift = int32(start % 8);
	if (shift == 0)
	{
		memcpy(target, source, (lengthBits + 7) / 8);
	}
	else
	{
		int64 bits = lengthBits;
		// Copies 64 bits at a time. They can span 9 bytes.
		for (; bits >= 64; bits -= 64, source += 8, target += 8)
		{
			uint64 word;
			memcpy(&word, source, 8);
			word = word >> shift | uint64(source[8]) << (64 - shift);
			memcpy(target, &word, 8);
		}
		for (; bits > 0; bits -= 8, ++source, ++target)
		{
			const bool reachesNext = shift + bits > 8;
			*target = uint8(source[0] >> shift | (reachesNext ? source[1] << (8 - shift) : 0));
		}
	}
	if (lengthBits % 8)
	{
		static_cast<uint8*>(data)[lengthBits / 8] &= (1u << lengthBits % 8) - 1;
	}
}

void FBitReader::SerializeInt(uint32& value, uint32 max)
{
	value = 0;
	for (uint32 bit = 1; bit && value + bit < max && !ArIsError; bit <<= 1)
	{
		value |= ReadBit() ? bit : 0;
	}
}

uint8 FBitReader::ReadBit()
{
	const int64 position = Skip(1);
	return position < 0 ? 0 : Data[position / 8] >> position % 8 & 1;
}

FString FBitReader::GetArchiveName() const
{
	return TEXT("FBitReader");
}
