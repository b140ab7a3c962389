#include "Serialization/MemoryArchive.h"

#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

#include <string.h>

/** Common sizes need no function call, because nearly all values are single numbers. */
static FORCEINLINE void CopyBytes(void* to, const void* from, int64 length)
{
	switch (length)
	{
	case 1:
		memcpy(to, from, 1);
		break;
	case 4:
		memcpy(to, from, 4);
		break;
	case 8:
		memcpy(to, from, 8);
		break;
	default:
		memcpy(to, from, length);
	}
}

void FMemoryArchive::Seek(int64 position)
{
	if (position < 0)
	{
		SetError();
		return;
	}
	Offset = position;
}

FMemoryReader::FMemoryReader(const TArray<uint8>& bytes, bool isPersistent) : Bytes(bytes)
{
	SetIsLoading(true);
	SetIsPersistent(isPersistent);
}

void FMemoryReader::Serialize(void* data, int64 length)
{
	if (length <= 0)
	{
		return;
	}
	if (UNLIKELY(ArIsError || length > Bytes.Num() - Offset))
	{
		ArIsError = true;
		memset(data, 0, length);
		return;
	}
	CopyBytes(data, Bytes.GetData() + Offset, length);
	Offset += length;
}

FMemoryWriter::FMemoryWriter(TArray<uint8>& bytes, bool isPersistent, bool setOffset, FName archiveName)
	: Bytes(bytes), ArchiveName(archiveName)
{
	SetIsSaving(true);
	SetIsPersistent(isPersistent);
	Offset = setOffset ? bytes.Num() : 0;
}

void FMemoryWriter::Serialize(void* data, int64 length)
{
	const int64 end = Offset + length;
	if (length <= 0)
	{
		return;
	}
	if (LIKELY(Offset == Bytes.Num() && end <= Bytes.Max()))
	{
		Bytes.SetNumUnsafeInternal(int32(end));
	}
	else if (end > Bytes.Num() && !Grow(end))
	{
		return;
	}
	CopyBytes(Bytes.GetData() + Offset, data, length);
	Offset = end;
}

bool FMemoryWriter::Grow(int64 end)
{
	if (end > INT32_MAX)
	{
		SetError();
		return false;
	}
	const int64 present = Bytes.Num();
	Bytes.AddUninitialized(int32(end - present));
	if (Offset > present)
	{
		memset(Bytes.GetData() + present, 0, Offset - present);
	}
	return true;
}

FString FMemoryWriter::GetArchiveName() const
{
	return ArchiveName.IsNone() ? FString(TEXT("FMemoryWriter")) : ArchiveName.ToString();
}
