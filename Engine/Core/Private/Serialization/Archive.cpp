#include "Serialization/Archive.h"

#include "Containers/String.h"
#include "Internationalization/Text.h"

#include <algorithm>

FString FArchive::GetArchiveName() const
{
	return TEXT("FArchive");
}

bool FArchive::AtEnd()
{
	const int64 position = Tell();
	return position >= 0 && position >= TotalSize();
}

int64 FArchive::BytesLeft()
{
	const int64 position = Tell();
	const int64 size = TotalSize();
	return position >= 0 && size >= 0 ? std::max<int64>(size - position, 0) : -1;
}

FArchive& FArchive::operator<<(FText& value)
{
	FText::SerializeText(*this, value);
	return *this;
}

FArchive& operator<<(FArchive& archive, bool& value)
{
	uint32 number = value;
	archive << number;
	if (archive.IsLoading())
	{
		value = number != 0;
		if (number > 1)
		{
			archive.SetError();
		}
	}
	return archive;
}

void FArchive::SerializeIntPacked(uint32& value)
{
	uint64 number = value;
	SerializeIntPacked64(number);
	if (IsLoading())
	{
		value = uint32(number);
		if (number > UINT32_MAX)
		{
			value = 0;
			SetError();
		}
	}
}

void FArchive::SerializeIntPacked64(uint64& value)
{
	// Each byte contains seven bits of the number, the lowest ones first. Bit 0 of the byte is set if another byte follows.
	if (!IsLoading())
	{
		uint8 bytes[10];
		int32 count = 0;
		uint64 rest = value;
		do
		{
			bytes[count] = uint8((rest & 0x7F) << 1);
			rest >>= 7;
			bytes[count++] |= rest != 0;
		} while (rest);
		Serialize(bytes, count);
		return;
	}

	value = 0;
	uint8 byte = 1;
	for (int32 shift = 0; byte & 1; shift += 7)
	{
		byte = 0;
		Serialize(&byte, 1);
		const uint64 bits = byte >> 1;
		if (shift > 63 || bits << shift >> shift != bits)
		{
			value = 0;
			SetError();
			return;
		}
		value |= bits << shift;
	}
}

void FArchive::SerializeBits(void* data, int64 lengthBits)
{
	Serialize(data, (lengthBits + 7) / 8);
	if (IsLoading() && lengthBits % 8)
	{
		static_cast<uint8*>(data)[lengthBits / 8] &= (1 << lengthBits % 8) - 1;
	}
}

void FArchive::SerializeInt(uint32& value, uint32 max)
{
	uint32 number = IsLoading() ? 0 : std::min(value, max - 1);
	*this << number;
	if (IsLoading())
	{
		value = number;
		if (number >= max)
		{
			value = 0;
			SetError();
		}
	}
}

int64 FArchive::SerializeCount(int64 count, bool wide, int64 minElementBytes, int64 elementSize)
{
	const int64 present = count;
	if (wide)
	{
		*this << count;
	}
	else
	{
		int32 narrow = int32(count);
		*this << narrow;
		count = narrow;
	}
	if (!IsLoading())
	{
		count = present;
	}
	return AcceptCount(count, minElementBytes, elementSize) ? count : 0;
}

bool FArchive::AcceptCount(int64 count, int64 minElementBytes, int64 elementSize)
{
	const int64 limit = ArMaxSerializeSize > 0 ? ArMaxSerializeSize : INT64_MAX;
	bool accepted = count >= 0 && count <= limit / elementSize;
	if (accepted && count > 0 && IsLoading())
	{
		const int64 left = BytesLeft();
		accepted = left < 0 || minElementBytes == 0 || count <= left / minElementBytes;
	}
	if (!accepted)
	{
		SetError();
	}
	return accepted && !IsError();
}

int64 FArchive::GetLongLoadStep(int64 count, int64 elementSize)
{
	return std::min(count, std::max(BytesLeft(), LoadStepBytes) / elementSize + 1);
}
