#include "Serialization/BitWriter.h"

#include "Containers/String.h"

#include <algorithm>
#include <string.h>

FBitWriter::FBitWriter(int64 initialBits)
{
	SetIsSaving(true);
	SetIsNetArchive(true);
	ArMaxSerializeSize = MaxContainerBytes;
	Buffer.Reserve(int32((initialBits + 7) / 8) + WordSlack);
}

void FBitWriter::SerializeBits(void* data, int64 lengthBits)
{
	if (lengthBits <= 0 || !Grow(lengthBits))
	{
		return;
	}
	const uint8* source = static_cast<const uint8*>(data);
	const int32 shift = int32(NumBits % 8);
	uint8* target = Buffer.GetData() + NumBits / 8;
	NumBits += lengthBits;

	if (shift == 0)
	{
		memcpy(target, source, (lengthBits + 7) / 8);
	}
	else
	{
		// The new bits may begin in the middle of a byte. `before` contains the bits of this byte that precede `word`.
		uint64 before = *target & ((1u << shift) - 1);
		for (int64 bits = lengthBits; bits > 0; bits -= 64, source += 8, target += 8)
		{
			uint64 word = 0;
			if (bits >= 64)
			{
				memcpy(&word, source, 8);
			}
			else
			{
				memcpy(&word, source, (bits + 7) / 8);
			}
			const uint64 stored = before | word << shift;
			before = word >> (64 - shift);
			memcpy(target, &stored, 8);
			target[8] = uint8(before);
		}
	}
	if (NumBits % 8)
	{
		Buffer[Buffer.Num() - 1] &= (1u << NumBits % 8) - 1;
	}
}

void FBitWriter::SerializeInt(uint32& value, uint32 max)
{
	const uint32 wanted = max ? std::min(value, max - 1) : 0;
	uint32 sent = 0;
	int32 count = 0;
	for (uint32 bit = 1; bit && sent + bit < max; bit <<= 1, ++count)
	{
		sent |= wanted & bit;
	}
	SerializeBits(&sent, count);
}

void FBitWriter::WriteBit(uint8 bit)
{
	bit = bit != 0;
	SerializeBits(&bit, 1);
}

void FBitWriter::AppendTo(FArchive& other) const
{
	other.SerializeBits(const_cast<uint8*>(GetData()), NumBits);
}

void FBitWriter::Truncate(int64 numBits)
{
	check(numBits >= 0 && numBits <= NumBits);
	NumBits = numBits;
	Buffer.SetNumUnsafeInternal(int32(GetNumBytes()));
	if (NumBits % 8)
	{
		Buffer[Buffer.Num() - 1] &= (1u << NumBits % 8) - 1;
	}
}

bool FBitWriter::Grow(int64 lengthBits)
{
	const int64 bytes = (NumBits + lengthBits + 7) / 8;
	if (bytes > INT32_MAX - WordSlack)
	{
		SetError();
		return false;
	}
	if (bytes + WordSlack > Buffer.Max())
	{
		Buffer.Reserve(int32(std::min<int64>(bytes + bytes / 2, INT32_MAX - WordSlack)) + WordSlack);
	}
	Buffer.SetNumUnsafeInternal(int32(bytes));
	return true;
}

FString FBitWriter::GetArchiveName() const
{
	return TEXT("FBitWriter");
}
