#include "Async/Async.h"
#include "Common/QPSaveInterface.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/Actor.h"
#include "HAL/PlatformTime.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/ObjectArchiveProxies.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/SaveErrors.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "VarnholtLog.h"

TMap<const UObject*, int32> UQPSaveSession::mObjectToSerailizedVersion;
int32 UQPSaveSession::mRedirectedSingletonCount = 0;

/** First save version that stores the data of each level separately. */
static constexpr int32 FirstSaveWithRecords = 29;

bool UQPSaveSession::LoadGame(const FString& saveName, bool isInCommon)
{
	UE_LOG(LogSave, Log, TEXT("LoadGame %s"), *saveName);
	FString fileName;
	if (!UQPSaveSystem::GetAbsolutePathForSaveGame(GetWorld(), saveName, fileName, isInCommon))
	{
		return false;
	}
	UE_LOG(LogSave, Log, TEXT("LoadGame saveFile: %s"), *fileName);
	return FQPSavePlatform::IsDeprecatedSave(fileName) ? LoadDeprecatedFileFromDisk(fileName)
													   : LoadCompressedFileFromDisk(fileName);
}

/**
 * Returns true if the hash proves that the data is not damaged. Always false for older versions: the hash does not include the header, so
 * the version number itself may be damaged.
 */
static bool IsProven(const FSaveHeader& header)
{
	return header.HasHash && !header.IsEditedSave && header.SaveVersion == FSaveCustomVersion::LatestVersion;
}

/** Returns true if the objects of all records can be read. */
static bool AreRecordsSound(const FWorldSaveData& data, int32 saveVersion)
{
	const FPersistentAndRuntimeSaveData& persistent = data.PersistentAndRuntimeData;
	bool isSound = FUnpackedSaveData().ReadBlobs(persistent.TOCBlob64, persistent.DataBlob64, saveVersion);
	for (const auto& [key, record] : data.PerLevelDataMap)
	{
		isSound = isSound && FUnpackedSaveData().ReadBlobs(record->TOCBlob64, record->DataBlob64, saveVersion);
	}
	return isSound;
}

bool UQPSaveSession::IsWorldSound(FArchive& archive, const FSaveHeader& header)
{
	if (IsProven(header))
	{
		return true;
	}
	archive.SetCustomVersion(FSaveCustomVersion::GUID, header.SaveVersion, TEXT("SaveVersion"));
	WithPackageVersion(archive);
	if (header.SaveVersion < FirstSaveWithRecords)
	{
		return FUnpackedSaveData().ReadObjects(archive, archive);
	}
	FWPSaveDataMigrationContext::SkipValidationData(archive, header.SaveVersion);
	FWorldSaveData data;
	archive << data;
	return !archive.IsError() && AreRecordsSound(data, header.SaveVersion);
}

bool UQPSaveSession::SerializeLoadedObjects(FArchive& archive, const FSaveHeader& savedHeader)
{
	const double startTime = FPlatformTime::Seconds();
	UWorld* const world = GetWorld();
	const UQPGameInstance* const game = world->GetGameInstance<UQPGameInstance>();
	FObjectReferenceDisc::ClearRedirects();
	FObjectReferenceDisc::IsModdingModuleLoaded = game && game->IsModLoaderLoaded();
	UE_CLOG(
		FObjectReferenceDisc::IsModdingModuleLoaded, LogGame, Log, TEXT("Loading with the additional static loading for mods"));
	mRedirectedSingletonCount = 0;

	FSaveHeader header = savedHeader;
	archive.SetCustomVersion(FSaveCustomVersion::GUID, header.SaveVersion, TEXT("SaveVersion"));
	WithPackageVersion(archive);
	const bool hasRecords = header.SaveVersion >= FirstSaveWithRecords;
	FWPSaveDataMigrationContext migration(*world, header);
	FWorldSaveData data;
	if (!hasRecords)
	{
		const int64 start = archive.Tell();
		FUnpackedSaveData unpacked;
		const bool isRead = unpacked.ReadObjects(archive, archive);
		archive << unpacked.DestroyedActors;
		if (!isRead || archive.IsError())
		{
			UE_LOG(LogSave, Error, TEXT("The save is damaged: it is not loaded"));
			return false;
		}
		if (!world->IsPartitionedWorld())
		{
			// So far, the objects were only read to check the save. Reads them again, this time into the world.
			archive.Seek(start);
			GoOnFrom(header);
			SerializeLoadedObjectsLegacy(archive);
			return true;
		}
		migration.MigrateUnpackedData(MoveTemp(unpacked), true);
	}
	if (!migration.ValidateSaveData(archive))
	{
		return false;
	}
	if (hasRecords)
	{
		archive << data;
	}

	// Checks the data before changing the world. Otherwise, the next save could replace the damaged file with an incomplete world.
	if (archive.IsError() || (!IsProven(header) && !AreRecordsSound(data, header.SaveVersion)))
	{
		UE_LOG(LogSave, Error, TEXT("The save is damaged: it is not loaded"));
		return false;
	}
	if (!migration.PerformSaveDataMigration(data))
	{
		return false;
	}
	GoOnFrom(header);
	mWorldSaveData = MoveTemp(data);
	UE_LOG(
		LogGame, Log, TEXT("Serialize Loaded (up to persistent and runtime) time: %.03f "), FPlatformTime::Seconds() - startTime);
	DeserializePersistentAndRuntimeState();
	return true;
}

void UQPSaveSession::SerializeLoadedObjectsLegacy(FArchive& archive)
{
	UE_LOG(LogSave, Log, TEXT("--- Loading a Legacy (PreSublevel Migration) Save File ---"));
	mObjectToSerailizedVersion.Empty();
	FArchiveObjectTOCProxy toc(archive, GetWorld());
	FArchiveObjectDataProxy data(archive, GetWorld());
	TArray<UObject*> objects = toc.ReadObjects();
	data.SerializeObjects(objects);
	archive << mLegacyDestroyedActors;
	mLegacyLoadedObjects = TArray<TObjectPtr<UObject>>(objects);
	LoadLegacyDestroyedActors();
	DeserializePersistentAndRuntimeState();
}

void UQPSaveSession::RoutePostLoadGame()
{
	TArray<UObject*> objects(MoveTemp(mLegacyLoadedObjects));
	mLegacyLoadedObjects.Empty();
	PostLoadObjects(objects);
}

void UQPSaveSession::DeserializePersistentAndRuntimeState()
{
	UWorld* const world = GetWorld();
	FPersistentAndRuntimeSaveData& data = mWorldSaveData.PersistentAndRuntimeData;
	UE_LOG(LogGame, Log, TEXT("Waiting for level streaming on persistent and always loaded levels"));
	world->BlockTillLevelStreamingCompleted();
	UE_LOG(LogGame, Log, TEXT("Start persistent and runtime deserialization"));
	const double startTime = FPlatformTime::Seconds();

	FSaveErrors::SetCurrentLoadLevel(nullptr);
	const TArray<UObject*> objects = ReadObjects(data.TOCBlob64, data.DataBlob64, mSaveHeader.SaveVersion);

	double phaseTime = FPlatformTime::Seconds();
	TArray<ULevel*> alwaysLoaded;
	for (ULevel* const level : world->GetLevels())
	{
		if (level && !IsLODLevel(level) && (level->IsPersistentLevel() || IsAlwaysLoadedLevel(level)))
		{
			alwaysLoaded.Add(level);
			if (TArray<FObjectReferenceDisc>* const destroyedActors = data.LevelToDestroyedActors.Find(level->GetFullName()))
			{
				GetLevelSaveData(level).DestroyedActors.Append(MoveTemp(*destroyedActors));
				data.LevelToDestroyedActors.Remove(level->GetFullName());
			}
		}
	}
	// Remembers which actors were destroyed in levels that were not found, for example renamed ones.
	for (const auto& [levelName, destroyedActors] : data.LevelToDestroyedActors)
	{
		mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors.Append(destroyedActors);
	}
	// Freed by a background task, because releasing gigabytes of memory takes a while.
	AsyncTask(ENamedThreads::AnyThread, [read = MoveTemp(data)] {});
	data = FPersistentAndRuntimeSaveData();
	for (ULevel* const level : alwaysLoaded)
	{
		LoadDestroyActors(level);
		TryResolveLegacyDestroyedActors(level);
	}
	UE_LOG(LogGame, Log, TEXT("Total Destroyed time: %.03f "), FPlatformTime::Seconds() - phaseTime);

	phaseTime = FPlatformTime::Seconds();
	PostLoadObjects(objects);
	if (objects.Contains(nullptr) || FSaveErrors::IsAnyContentUnknown())
	{
		// Buildings, items or progress are missing, for example because of a mistake in a content file.
		KeepLoadedSaves();
		UE_LOG(LogSave, Warning,
			TEXT("Some buildings, items or phases of the saved game are unknown, and missing now. If their entries in Content "
				 "were renamed, see \"Rename an entry\" in Content/README.md"));
	}
	UE_LOG(LogGame, Log, TEXT("Total PostLoad time: %.03f "), FPlatformTime::Seconds() - phaseTime);
	for (ULevel* const level : alwaysLoaded)
	{
		level->bSaveMarker = true;
	}
	// Applies the saved state to streaming levels that were loaded before the save was read.
	for (int32 index = 0; index < world->GetNumLevels(); ++index)
	{
		ULevel* const level = world->GetLevel(index);
		if (!alwaysLoaded.Contains(level) && !IsLODLevel(level) && GetLevelSaveData(level).HasUnappliedState)
		{
			DeserializeStreamingLevelState(level);
		}
	}
	FObjectReferenceDisc::ClearRedirects();
	FSaveErrors::DumpSaveErrors();
	UE_LOG(LogGame, Log, TEXT("Total Deserialize time: %.03f "), FPlatformTime::Seconds() - startTime);
}

TArray<UObject*> UQPSaveSession::ReadObjects(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, int32 saveVersion)
{
	TArray<UObject*> objects;
	FObjectReferenceDisc::ClearRedirects();
	if (tocBlob.IsEmpty())
	{
		return objects;
	}
	mObjectToSerailizedVersion.Empty();
	FQPMemoryReader64 tocReader(tocBlob);
	FQPMemoryReader64 dataReader(dataBlob);
	for (FArchive* const reader : {&tocReader, &dataReader})
	{
		reader->SetCustomVersion(FSaveCustomVersion::GUID, saveVersion, TEXT("SaveVersion"));
		reader->ArIsSaveGame = true;
	}
	const double startTime = FPlatformTime::Seconds();
	FArchiveObjectTOCProxy toc(tocReader, GetWorld());
	objects = toc.ReadObjects();
	const double dataTime = FPlatformTime::Seconds();
	UE_LOG(LogGame, Log, TEXT("Total TOC time: %.03f "), dataTime - startTime);
	FArchiveObjectDataProxy data(dataReader, GetWorld());
	data.SerializeObjects(objects);
	UE_LOG(LogGame, Log, TEXT("Total Data time: %.03f "), FPlatformTime::Seconds() - dataTime);
	return objects;
}

void UQPSaveSession::PostLoadObjects(const TArray<UObject*>& objects) const
{
	for (int32 index = 0; index < objects.Num(); ++index)
	{
		UObject* const object = objects[index];
		if (!IsValid(object))
		{
			// Logs only null pointers. Other invalid objects were destroyed intentionally, for example with a dead player's character.
			UE_CLOG(!object, LogSave, Warning, TEXT("Failed to load item %i"), index);
			continue;
		}
		const int32* const version = mObjectToSerailizedVersion.Find(object);
		IQPSaveInterface::Execute_PostLoadGame(
			object, version ? *version : FSaveCustomVersion::LatestVersion, mSaveHeader.BuildVersion);
		AActor* const actor = Cast<AActor>(object);
		if (actor && actor->bNetStartup && actor->NetDormancy == DORM_Initial)
		{
			// Clients have the actor as it is in the map, without the changes by players, so it has to be replicated.
			actor->SetNetDormancy(DORM_DormantAll);
			actor->FlushNetDormancy();
		}
	}
}
