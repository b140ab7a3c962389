#include "Saving/SaveRecords.h"

#include "Common/QPSaveInterface.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/SaveErrors.h"
#include "Serialization/Archive.h"
#include "UObject/Class.h"
#include "UObject/CoreRedirects.h"
#include "VarnholtLog.h"

/** First save version in which blobs may be larger than 2 GB. */
static constexpr int32 FirstSaveWithLargeBlobs = 41;

// Reading and writing level and world data

static void SerializeBlob(FArchive& archive, TArray64<uint8>& blob)
{
	if (archive.CustomVer(FSaveCustomVersion::GUID) >= FirstSaveWithLargeBlobs)
	{
		archive << blob;
		return;
	}
	check(archive.IsLoading());
	TArray<uint8> smallBlob;
	archive << smallBlob;
	blob.Append(smallBlob.GetData(), smallBlob.Num());
}

FArchive& operator<<(FArchive& archive, FPerStreamingLevelSaveData& data)
{
	SerializeBlob(archive, data.TOCBlob64);
	SerializeBlob(archive, data.DataBlob64);
	return data.IsRuntimeData ? archive : archive << data.DestroyedActors;
}

FArchive& operator<<(FArchive& archive, FPersistentAndRuntimeSaveData& data)
{
	check(archive.IsSaving() || archive.IsLoading());
	SerializeBlob(archive, data.TOCBlob64);
	SerializeBlob(archive, data.DataBlob64);
	archive << data.LevelToDestroyedActors;
	if (archive.IsLoading())
	{
		int32 index = 0;
		for (const auto& [level, destroyedActors] : data.LevelToDestroyedActors)
		{
			UE_LOG(LogSave, Log, TEXT("[%i] Loading Destroyed actors for level: %s"), index++, *level);
		}
	}
	return archive;
}

void SerializeLevelRecords(FArchive& archive, FLevelRecords& records)
{
	int32 numRecords = 0;
	for (const auto& [key, record] : records)
	{
		numRecords += !record->IsPersistentLevelData;
	}
	archive << numRecords;
	if (archive.IsLoading())
	{
		UE_LOG(LogSave, Log, TEXT("Serialize Loaded Object | PerLevelData count == %i"), numRecords);
		for (; numRecords > 0 && !archive.IsError(); --numRecords)
		{
			FString key;
			TUniquePtr<FPerStreamingLevelSaveData> record = MakeUnique<FPerStreamingLevelSaveData>();
			archive << key << *record;
			record->SaveVersion = archive.CustomVer(FSaveCustomVersion::GUID);
			record->HasUnappliedState = true;
			UE_LOG(LogSave, Log, TEXT("Loaded PerLevelData for %s with a IsRuntimeData state of %d"), *key,
				int32(record->IsRuntimeData));
			records.Add(key, MoveTemp(record));
		}
	}
	else
	{
		for (auto& [key, record] : records)
		{
			if (!record->IsPersistentLevelData)
			{
				FString name = key;
				archive << name << *record;
			}
		}
	}
}

FArchive& operator<<(FArchive& archive, FWorldSaveData& data)
{
	SerializeLevelRecords(archive, data.PerLevelDataMap);
	return archive << data.PersistentAndRuntimeData << data.UnresolvedWorldSaveData.DestroyedActors;
}

// Headers of saved objects

void FObjectBaseSaveHeader::Set(const UObject* object)
{
	Reference.Set(object);
	ClassName = object ? object->GetClass()->GetPathName() : FString();
}

UClass* FObjectBaseSaveHeader::ResolveClass() const
{
	if (UClass* const type = StaticLoadClass(UObject::StaticClass(), nullptr, *ClassName))
	{
		return type;
	}
	FString newName;
	return UQPSaveSystem::FindNewClassName(ClassName, newName) ? StaticLoadClass(UObject::StaticClass(), nullptr, *newName)
															   : nullptr;
}

UClass* FObjectBaseSaveHeader::ResolveSavedClass(FString& out_problem) const
{
	// Classes by name. Cached, because a save has millions of objects, but only a few hundred classes.
	static TMap<FString, TWeakObjectPtr<UClass>> knownTypes;
	const TWeakObjectPtr<UClass>* const known = knownTypes.Find(ClassName);
	if (UClass* const type = known ? known->Get() : nullptr)
	{
		return type;
	}
	if (FCoreRedirects::IsKnownMissing(FCoreRedirectObjectName(ClassName), ECoreRedirectFlags::Type_Class))
	{
		return nullptr;
	}
	UClass* const type = ResolveClass();
	if (!type)
	{
		FSaveErrors::AddUnknownClass(ClassName);
		out_problem = FString::Printf(TEXT("Got object [%s] of deleted class [%s]"), *Reference.ToString(), *ClassName);
		return nullptr;
	}
	if (!type->ImplementsInterface(UQPSaveInterface::StaticClass()))
	{
		out_problem =
			FString::Printf(TEXT("Got object [%s] of class [%s] that doesn't implement the save interface, must have been "
								 "removed after save, discarding"),
				*Reference.ToString(), *ClassName);
		return nullptr;
	}
	knownTypes.Add(ClassName, type);
	return type;
}

void FObjectBaseSaveHeader::Reset()
{
	ClassName.Reset();
	Reference.Reset();
}

void FObjectSaveHeader::Set(const UObject* object)
{
	FObjectBaseSaveHeader::Set(object);
	FObjectReferenceDisc::GetRelativePath(object ? object->GetOuter() : nullptr, OuterPathName);
}

void FObjectSaveHeader::Reset()
{
	FObjectBaseSaveHeader::Reset();
	OuterPathName.Reset();
}

FArchive& operator<<(FArchive& archive, FObjectSaveHeader& header)
{
	return archive << header.ClassName << header.Reference << header.OuterPathName;
}

bool FActorSaveHeader::Set(UObject* object)
{
	const AActor* const actor = Cast<AActor>(object);
	return Set(object, actor ? actor->GetTransform() : FTransform::Identity);
}

bool FActorSaveHeader::Set(UObject* object, const FTransform& transform)
{
	FObjectBaseSaveHeader::Set(object);
	if (!object || !object->IsA<AActor>())
	{
		return false;
	}
	Transform = FTransform3f(transform);
	NeedTransform = IQPSaveInterface::Execute_NeedTransform(object);
	WasPlacedInLevel = object->HasAnyFlags(RF_WasLoaded);
	return true;
}

void FActorSaveHeader::Reset()
{
	FObjectBaseSaveHeader::Reset();
	NeedTransform = false;
	WasPlacedInLevel = false;
}

void FActorSaveHeader::RepairTransform()
{
	const FQuat4f rotation = Transform.GetRotation();
	const bool isRotation = FMath::Abs(1.f - rotation.SizeSquared()) <= 0.01f;
	// In cm. Actors fall out of the world long before.
	constexpr float farthest = 1e8f;
	constexpr float largestScale = 1e4f;
	if (!isRotation || Transform.ContainsNaN() || Transform.GetTranslation().GetAbsMax() > farthest)
	{
		UE_LOG(LogSave, Error, TEXT("Found object [%s] with invalid transform: %s. Object will have it's transform reset."),
			*ClassName, *Transform.ToString());
		Transform = FTransform3f::Identity;
	}
	else if (Transform.GetScale3D().Size() < 1e-8f || Transform.GetScale3D().GetAbsMax() > largestScale)
	{
		UE_LOG(LogSave, Warning,
			TEXT("Found Object [%s] with a strange transform, %s, trying to repair it by resetting scale to 1."),
			*Reference.ToString(), *Transform.ToString());
		Transform.SetScale3D(FVector3f(1.f, 1.f, 1.f));
	}
}

FTransform FActorSaveHeader::GetTransform() const
{
	// Normalizes the rotation. The saved floats are rounded, so the length of the quaternion is not exactly 1.
	return FTransform(
		FQuat(Transform.GetRotation()).GetNormalized(), FVector(Transform.GetTranslation()), FVector(Transform.GetScale3D()));
}

FArchive& operator<<(FArchive& archive, FActorSaveHeader& header)
{
	return archive << header.ClassName << header.Reference << header.NeedTransform << header.Transform << header.WasPlacedInLevel;
}

FArchive& operator<<(FArchive& archive, FAnySaveHeader& header)
{
	bool isActor = header.IsType<FActorSaveHeader>();
	archive << isActor;
	if (archive.IsLoading() && isActor != header.IsType<FActorSaveHeader>())
	{
		header = isActor ? FAnySaveHeader(TInPlaceType<FActorSaveHeader>()) : FAnySaveHeader(TInPlaceType<FObjectSaveHeader>());
	}
	return isActor ? archive << header.Get<FActorSaveHeader>() : archive << header.Get<FObjectSaveHeader>();
}

FArchive& operator<<(FArchive& archive, FObjectSaveData& data)
{
	const int32 archiveVersion = archive.CustomVer(FSaveCustomVersion::GUID);
	if (archiveVersion >= FObjectSaveData::FirstSaveWithVersions)
	{
		archive << data.SaveVersion << data.NeedsPartitionedWorldFixup;
	}
	else
	{
		data.SaveVersion = archiveVersion;
	}
	return archive << data.Bytes;
}
