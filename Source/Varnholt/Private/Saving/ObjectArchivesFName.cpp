#include "Saving/ObjectArchivesFName.h"

#include "Common/QPSubsystem.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"
#include "Misc/CoreGlobals.h"
#include "Saving/ObjectArchiveProxies.h"
#include "Saving/QPSaveSession.h"
#include "VarnholtLog.h"

FObjectWriterFName::FObjectWriterFName(UObject* object, TArray<uint8>& bytes, int32 saveVersion) : FObjectWriter(bytes)
{
	ArIsSaveGame = true;
	SetCustomVersion(FSaveCustomVersion::GUID, saveVersion, TEXT("SaveVersion"));
	object->Serialize(*this);
}

FArchive& FObjectWriterFName::operator<<(UObject*& value)
{
	uint8 text[256];
	const int64 start = Tell();
	if (const FRecentReferences::FEntry* const recent =
			mRecent.Find([value](const FRecentReferences::FEntry& entry) { return entry.Object == value; }))
	{
		// Copies the text to a buffer first, because the array may be reallocated while it grows.
		FMemory::Memcpy(text, Bytes.GetData() + recent->Start, recent->Size);
		Serialize(text, recent->Size);
		return *this;
	}
	// Static, so that its memory is reused: there may be millions of references.
	static thread_local FObjectReferenceDisc reference;
	reference.Set(value);
	*this << reference;
	if (const int64 size = Tell() - start; size <= int64(sizeof(text)))
	{
		mRecent.Add({value, int32(start), int32(size)});
	}
	return *this;
}

FObjectReaderFName::FObjectReaderFName(const UObject& object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world,
	const FPackageFileVersion& packageVersion)
	: FObjectReader(bytes), mWorld(world), mObject(object)
{
	ArIsSaveGame = true;
	SetUEVer(saveVersion < FirstSaveWithPackageVersion ? OldSavePackageVersion : packageVersion);
	SetCustomVersion(FSaveCustomVersion::GUID, saveVersion, TEXT("SaveVersion"));
}

FObjectReaderFName::FObjectReaderFName(UObject* object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world,
	const FPackageFileVersion& packageVersion, bool needsPartitionedWorldFixup)
	: FObjectReaderFName(*object, bytes, saveVersion, world, packageVersion)
{
	mNeedsPartitionedWorldFixup = needsPartitionedWorldFixup;
	object->Serialize(*this);
}

void FObjectReaderFName::Replace(UObject*& value, UObject* found) const
{
	// The code of the object relies on its parts, and on the subsystems of the world.
	const bool isOwnPart = value && value->IsIn(&mObject);
	const bool isKept = isOwnPart ? value->HasAnyFlags(RF_DefaultSubObject) || !found || !found->IsIn(&mObject)
								  : value && !found && value->IsA<AQPSubsystem>();
	if (!isKept)
	{
		value = found;
	}
}

FArchive& FObjectReaderFName::operator<<(UObject*& value)
{
	const int64 start = Tell();
	const uint8* const bytes = Bytes.GetData();
	if (const FRecentReferences::FEntry* const recent = mRecent.Find(
			[&](const FRecentReferences::FEntry& entry) {
				return entry.Size <= Bytes.Num() - start && FMemory::Memcmp(bytes + entry.Start, bytes + start, entry.Size) == 0;
			}))
	{
		Seek(start + recent->Size);
		Replace(value, recent->Object);
		return *this;
	}
	FObjectReferenceDisc reference;
	*this << reference;
	if (IsError() || (reference.LevelName.IsEmpty() && reference.PathName.IsEmpty()))
	{
		Replace(value, nullptr);
		if (!IsError())
		{
			mRecent.Add({nullptr, int32(start), int32(Tell() - start)});
		}
		return *this;
	}
	const int32 size = int32(Tell() - start);
	if (mNeedsPartitionedWorldFixup)
	{
		const AQPWorldSettings* const settings = AQPWorldSettings::Get(mWorld);
		check(settings);
		reference = UQPSaveSession::FixupObjectReferenceForPartitionedWorld(reference, *settings);
	}
	UObject* found = nullptr;
	if (IsInGameThread())
	{
		found = reference.Resolve(mWorld);
		found = found ? found : ResolveObjectWithRedirect(reference);
	}
	else
	{
		found = reference.FindInMemory(mWorld);
		if (!found)
		{
			SetError();
			return *this;
		}
	}
	if (found)
	{
		mRecent.Add({found, int32(start), size});
	}
	Replace(value, found);
	return *this;
}

UObject* FObjectReaderFName::ResolveObjectWithRedirect(FObjectReferenceDisc& reference) const
{
	UE_LOG(LogSave, Verbose, TEXT("Failed to Resolve Object Ref in ObjectReader with name %s"), *reference.PathName);
	FString outerPath;
	FString name;
	reference.ParseObjectNameAndPath(outerPath, name);
	FString newOuterPath;
	if (!FObjectReferenceDisc::FindRedirect(outerPath, newOuterPath))
	{
		return nullptr;
	}
	UE_LOG(LogSave, VeryVerbose, TEXT("Found Redirect for Outer %s with new outer %s"), *outerPath, *newOuterPath);
	reference.PathName = newOuterPath + TEXT(".") + name;
	UObject* const object = reference.Resolve(mWorld);
	UE_CLOG(object, LogSave, Verbose, TEXT("Object Ref in ObjectReader was resolved using Redirect with name %s"), *outerPath);
	return object;
}

void FObjectReaderFName::SerializeObjectWithoutLoading(FArchive& archive, FSoftObjectPath& out_path)
{
	FObjectReferenceDisc reference;
	archive << reference;
	const bool isAsset = !reference.IsInLevel() && !reference.IsNullptr();
	out_path.SetPath(isAsset ? reference.PathName : FString());
}
