#include "Items/QPDynamicStruct.h"

#include "Serialization/Archive.h"
#include "UObject/ReferenceCollector.h"

void FQPDynamicStruct::InitializeAsRaw(const UScriptStruct* type, const void* source)
{
	if (type)
	{
		mValue.Initialize(type, source);
	}
	else
	{
		mValue.Reset();
	}
}

FString FQPDynamicStruct::ToString() const
{
	FString text;
	if (IsValid())
	{
		GetStruct()->ExportText(text, GetStructValueRaw(), nullptr, nullptr, 0);
	}
	return text;
}

bool FQPDynamicStruct::Identical(const FQPDynamicStruct* other, uint32 portFlags) const
{
	return GetStruct() == other->GetStruct() &&
		   (!GetStruct() || GetStruct()->CompareScriptStruct(GetStructValueRaw(), other->GetStructValueRaw(), portFlags));
}

void FQPDynamicStruct::AddStructReferencedObjects(FReferenceCollector& collector)
{
	const UScriptStruct* type = GetStruct();
	collector.AddReferencedObject(type);
	if (type != GetStruct())
	{
		InitializeAsRaw(type, nullptr);
	}
}

bool FQPDynamicStruct::Serialize(FArchive& archive)
{
	// The struct may contain items, and each item may contain another FQPDynamicStruct. The limit prevents a stack overflow with damaged
	// data.
	static thread_local int32 depth = 0;
	constexpr int32 maxDepth = 32;
	const TGuardValue<int32> level(depth, depth + 1);
	if (depth > maxDepth)
	{
		Destroy();
		archive.SetError();
		return false;
	}
	if (archive.IsLoading())
	{
		return Load(archive);
	}
	if (archive.IsSaving())
	{
		Save(archive);
	}
	return true;
}

// Format: hasValue, type, payloadSize and the payload. payloadSize is -1 if the archive cannot seek. Without a value, only hasValue is
// written.

void FQPDynamicStruct::Save(FArchive& archive)
{
	bool hasValue = IsValid();
	archive << hasValue;
	if (!hasValue)
	{
		return;
	}
	UObject* type = const_cast<UScriptStruct*>(GetStruct());
	archive << type;

	int32 payloadSize = INDEX_NONE;
	const int64 sizePosition = archive.Tell();
	archive << payloadSize;
	const int64 payloadStart = archive.Tell();
	GetStruct()->SerializeItem(archive, GetStructValueRaw(), nullptr);

	if (sizePosition != INDEX_NONE)
	{
		const int64 payloadEnd = archive.Tell();
		payloadSize = int32(payloadEnd - payloadStart);
		archive.Seek(sizePosition);
		archive << payloadSize;
		archive.Seek(payloadEnd);
	}
}

bool FQPDynamicStruct::Load(FArchive& archive)
{
	Destroy();
	bool hasValue = false;
	archive << hasValue;
	if (!hasValue || archive.IsError())
	{
		return true;
	}
	UObject* type = nullptr;
	int32 payloadSize = INDEX_NONE;
	archive << type << payloadSize;
	if (archive.IsError())
	{
		return true;
	}

	if (const UScriptStruct* const known = Cast<UScriptStruct>(type))
	{
		InitializeAsRaw(known, nullptr);
		known->SerializeItem(archive, GetStructValueRaw(), nullptr);
		if (archive.IsError())
		{
			Destroy();
		}
		return true;
	}

	const int64 position = archive.Tell();
	if (payloadSize < 0 || position == INDEX_NONE)
	{
		UE_LOG(LogSerialization, Error,
			TEXT("Failed to deserialize unknown QPDynamicStruct. Archive '%s' does not support Seeking, so recovery is not "
				 "possible"),
			*archive.GetArchiveName());
		archive.SetError();
		return false;
	}
	UE_LOG(LogSerialization, Warning, TEXT("Skipping over unknown QPDynamicStruct (serialized size: 0x%x)"), payloadSize);
	const int64 bytesLeft = archive.BytesLeft();
	if (bytesLeft != INDEX_NONE && payloadSize > bytesLeft)
	{
		archive.SetError();
		return false;
	}
	archive.Seek(position + payloadSize);
	return true;
}
