#include "Saving/MemoryArchives64.h"

#include <string.h>

FMemoryWriter64::FMemoryWriter64(TArray64<uint8>& bytes, bool isPersistent, bool setOffset, FName archiveName)
	: Bytes(bytes), ArchiveName(archiveName)
{
	SetIsSaving(true);
	SetIsPersistent(isPersistent);
	Offset = setOffset ? bytes.Num() : 0;
}

void FMemoryWriter64::Serialize(void* data, int64 length)
{
	if (length <= 0)
	{
		return;
	}
	const int64 present = Bytes.Num();
	const int64 end = Offset + length;
	if (end > present)
	{
		Bytes.AddUninitialized(end - present);
		if (Offset > present)
		{
			memset(Bytes.GetData() + present, 0, Offset - present);
		}
	}
	memcpy(Bytes.GetData() + Offset, data, length);
	Offset = end;
}

FString FMemoryWriter64::GetArchiveName() const
{
	return ArchiveName.IsNone() ? FString(TEXT("FMemoryWriter64")) : ArchiveName.ToString();
}

FString FBufferArchive64::GetArchiveName() const
{
	return TEXT("FBufferArchive64 ") + ArchiveName.ToString();
}

FQPMemoryReader64::FQPMemoryReader64(const TArray64<uint8>& bytes, bool isPersistent, int64 limit)
	: Bytes(bytes), LimitSize(limit)
{
	SetIsLoading(true);
	SetIsPersistent(isPersistent);
}

void FQPMemoryReader64::Serialize(void* data, int64 length)
{
	if (length <= 0)
	{
		return;
	}
	if (ArIsError || length > FMath::Min(Bytes.Num(), LimitSize) - Offset)
	{
		ArIsError = true;
		memset(data, 0, length);
		return;
	}
	memcpy(data, Bytes.GetData() + Offset, length);
	Offset += length;
}
