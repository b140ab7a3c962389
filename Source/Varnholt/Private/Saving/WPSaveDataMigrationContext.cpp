#include "Saving/WPSaveDataMigrationContext.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "VarnholtLog.h"

static constexpr int32 FirstSaveWithValidation = 38;

static FArchive& operator<<(FArchive& archive, FWPGridValidationData& grid)
{
	return archive << grid.CellSize << grid.GridHash << grid.CellHashes;
}

/** Returns the current cell of the referenced actor or of a component's actor. Null if the actor was not placed in a map. */
static const FWPCellIdentifier* FindCell(const AQPWorldSettings& settings, const FObjectReferenceDisc& reference)
{
	// The path has the form "PersistentLevel.Actor.Component".
	const FString subPath = reference.GetSubPathString();
	const int32 actor = subPath.Find(TEXT(".")) + 1;
	const int32 component = subPath.Find(TEXT("."), ESearchCase::IgnoreCase, ESearchDir::FromStart, actor);
	return settings.WPActorCellMapping.Find(component == INDEX_NONE ? subPath : subPath.Left(component));
}

/** Returns the world settings after updating their list of streaming cells. Null if the world has no settings. */
static AQPWorldSettings* FindSettings(UWorld& world)
{
	AQPWorldSettings* const settings = AQPWorldSettings::Get(&world);
	if (settings)
	{
		settings->DescribeCells();
	}
	return settings;
}

FWPSaveDataMigrationContext::FWPSaveDataMigrationContext(UWorld& world, FSaveHeader& header)
	: mWorld(world), mWorldSettings(FindSettings(world)), mSaveHeader(header)
{
}

// Validation data

void FWPSaveDataMigrationContext::SaveValidationData(FArchive& archive, UWorld& world)
{
	const AQPWorldSettings* const settings = FindSettings(world);
	FWorldPartitionValidationData data = settings ? settings->SaveGameValidationData : FWorldPartitionValidationData();
	archive << data.Grids;
}

void FWPSaveDataMigrationContext::SkipValidationData(FArchive& archive, int32 saveVersion)
{
	FWorldPartitionValidationData saved;
	if (saveVersion >= FirstSaveWithValidation)
	{
		archive << saved.Grids;
	}
}

bool FWPSaveDataMigrationContext::ValidateSaveData(FArchive& archive)
{
	const bool isPartitioned = mWorld.IsPartitionedWorld();
	if (mSaveHeader.SaveVersion < FirstSaveWithValidation)
	{
		mMigrateAll = isPartitioned;
		return true;
	}
	if (mSaveHeader.IsPartitionedWorld && !isPartitioned)
	{
		UE_LOG(LogSave, Error,
			TEXT("Loading a save game that was created for a partitioned world into a non-partitioned world is not possibe."));
		return false;
	}
	FWorldPartitionValidationData saved;
	archive << saved.Grids;
	if (!isPartitioned || !mWorldSettings)
	{
		return true;
	}
	mMigrateAll = saved.Grids.IsEmpty();
	for (const auto& [gridName, savedGrid] : saved.Grids)
	{
		const FWPGridValidationData* const grid = mWorldSettings->SaveGameValidationData.Grids.Find(gridName);
		const bool isCutAnew = !grid || grid->CellSize != savedGrid.CellSize;
		if (!isCutAnew && grid->GridHash == savedGrid.GridHash)
		{
			continue;
		}
		for (const auto& [cellName, savedHash] : savedGrid.CellHashes)
		{
			const uint32* const hash = isCutAnew ? nullptr : grid->CellHashes.Find(cellName);
			if (!hash || *hash != savedHash)
			{
				mCellsToMigrate.Add(cellName);
			}
		}
	}
	return true;
}

// Migration of the saved levels

bool FWPSaveDataMigrationContext::PerformSaveDataMigration(FWorldSaveData& data)
{
	if (!mMigrateAll && mCellsToMigrate.IsEmpty())
	{
		// Converts all old records now. Otherwise, records of levels that are never loaded would keep the old format.
		for (const auto& [levelName, record] : data.PerLevelDataMap)
		{
			if (record->SaveVersion < FObjectSaveData::FirstSaveWithVersions)
			{
				FUnpackedSaveData unpacked;
				if (!unpacked.ReadBlobs(record->TOCBlob64, record->DataBlob64, mSaveHeader.SaveVersion))
				{
					UE_LOG(LogSave, Error, TEXT("The saved state of %s is damaged"), *levelName);
					return false;
				}
				unpacked.WriteObjects(record->TOCBlob64, record->DataBlob64);
				record->SaveVersion = FSaveCustomVersion::LatestVersion;
			}
		}
		return true;
	}
	if (!mWorldSettings)
	{
		UE_LOG(LogSave, Error,
			TEXT("The world has no data about its cells, so a save from before the world was divided into cells cannot be "
				 "loaded"));
		return false;
	}
	for (const auto& [cellName, record] : data.PerLevelDataMap)
	{
		if (IsOutdated(cellName))
		{
			if (!MigrateBlobs(record->TOCBlob64, record->DataBlob64, false))
			{
				UE_LOG(LogSave, Error, TEXT("The saved state of %s is damaged"), *cellName);
				return false;
			}
			MigrateDestroyedActors(record->DestroyedActors);
		}
	}
	const FPersistentAndRuntimeSaveData& persistent = data.PersistentAndRuntimeData;
	if (IsOutdated(FName().ToString()))
	{
		if (!MigrateBlobs(persistent.TOCBlob64, persistent.DataBlob64, true))
		{
			UE_LOG(LogSave, Error, TEXT("The saved state of the persistent level is damaged"));
			return false;
		}
		for (const auto& [levelName, destroyedActors] : persistent.LevelToDestroyedActors)
		{
			MigrateDestroyedActors(destroyedActors);
		}
	}
	MigrateDestroyedActors(data.UnresolvedWorldSaveData.DestroyedActors);
	data.UnresolvedWorldSaveData.DestroyedActors.Empty();
	RepackSaveData(data);
	return true;
}

bool FUnpackedSaveData::ReadObjects(FArchive& toc, FArchive& data)
{
	TArray<FAnySaveHeader> headers;
	TArray<FObjectSaveData> objectData;
	toc << headers;
	data << objectData;
	if (toc.IsError() || data.IsError() || headers.Num() != objectData.Num())
	{
		return false;
	}
	Objects.Reserve(headers.Num());
	for (int32 index = 0; index < headers.Num(); ++index)
	{
		Objects.Add({MoveTemp(headers[index]), MoveTemp(objectData[index])});
	}
	return true;
}

bool FUnpackedSaveData::ReadBlobs(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, int32 saveVersion)
{
	FQPMemoryReader64 toc(tocBlob, true);
	FQPMemoryReader64 data(dataBlob, true);
	toc.SetCustomVersion(FSaveCustomVersion::GUID, saveVersion, TEXT("SaveVersion"));
	data.SetCustomVersion(FSaveCustomVersion::GUID, saveVersion, TEXT("SaveVersion"));
	return tocBlob.IsEmpty() || ReadObjects(toc, data);
}

void FUnpackedSaveData::WriteObjects(TArray64<uint8>& out_tocBlob, TArray64<uint8>& out_dataBlob)
{
	out_tocBlob.Empty();
	out_dataBlob.Empty();
	FMemoryWriter64 toc(out_tocBlob, true);
	FMemoryWriter64 data(out_dataBlob, true);
	int32 count = Objects.Num();
	toc << count;
	data << count;
	for (FObject& object : Objects)
	{
		toc << object.Header;
		data << object.Data;
	}
}

bool FWPSaveDataMigrationContext::MigrateBlobs(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, bool isPersistent)
{
	FUnpackedSaveData unpacked;
	const bool isSound = unpacked.ReadBlobs(tocBlob, dataBlob, mSaveHeader.SaveVersion);
	if (isSound)
	{
		MigrateUnpackedData(MoveTemp(unpacked), isPersistent);
	}
	return isSound;
}

void FWPSaveDataMigrationContext::MigrateUnpackedData(FUnpackedSaveData&& data, bool isPersistent)
{
	if (!mWorldSettings)
	{
		// Cannot happen, because PerformSaveDataMigration() checks mWorldSettings before this function is called.
		return;
	}
	for (FUnpackedSaveData::FObject& object : data.Objects)
	{
		object.Data.NeedsPartitionedWorldFixup = true;

		const FActorSaveHeader* const actorHeader = object.Header.TryGet<FActorSaveHeader>();
		FObjectSaveHeader* const objectHeader = object.Header.TryGet<FObjectSaveHeader>();
		FObjectBaseSaveHeader& header = Visit([](auto& any) -> FObjectBaseSaveHeader& { return any; }, object.Header);
		const UClass* const type = header.ResolveClass();
		if (!type)
		{
			UE_LOG(LogSave, Log, TEXT("Cannot resolve class name '%s'"), *header.ClassName);
			continue;
		}
		if (!isPersistent && type->IsChildOf<AQPWorldSettings>())
		{
			continue;
		}
		if (objectHeader)
		{
			const FObjectReferenceDisc outer(header.Reference.LevelName, objectHeader->OuterPathName);
			objectHeader->OuterPathName =
				UQPSaveSession::FixupObjectReferenceForPartitionedWorld(outer, *mWorldSettings).PathName;
		}
		header.Reference = UQPSaveSession::FixupObjectReferenceForPartitionedWorld(header.Reference, *mWorldSettings);
		const FWPCellIdentifier* const cell = FindCell(*mWorldSettings, header.Reference);
		// Leaves out placed actors that are in no cell now, because they were removed from the map.
		if (cell || !actorHeader || !actorHeader->WasPlacedInLevel)
		{
			mMigratedData.FindOrAdd(cell ? cell->CellName : FName()).Objects.Add(MoveTemp(object));
		}
	}
	MigrateDestroyedActors(data.DestroyedActors);
}

void FWPSaveDataMigrationContext::MigrateDestroyedActors(const TArray<FObjectReferenceDisc>& destroyedActors)
{
	for (const FObjectReferenceDisc& reference : destroyedActors)
	{
		if (const FWPCellIdentifier* const cell = FindCell(*mWorldSettings, reference))
		{
			mMigratedData.FindOrAdd(cell->CellName)
				.DestroyedActors.Add(UQPSaveSession::FixupObjectReferenceForPartitionedWorld(reference, *mWorldSettings));
		}
		else
		{
			UE_LOG(LogSave, Log, TEXT("Actor %s was removed from world in save file but does not exist in the world currently"),
				*reference.ToString());
		}
	}
}

// Writing the migrated records

void FWPSaveDataMigrationContext::RepackSaveData(FWorldSaveData& data)
{
	for (auto record = data.PerLevelDataMap.CreateIterator(); record; ++record)
	{
		if (IsOutdated(record->Key))
		{
			record.RemoveCurrent();
		}
	}

	// Objects that no longer belong to a streaming cell are stored with the objects that are always loaded.
	FPersistentAndRuntimeSaveData& persistent = data.PersistentAndRuntimeData;
	FUnpackedSaveData cellless;
	const bool hasCellless = mMigratedData.RemoveAndCopyValue(FName(), cellless);
	if (IsOutdated(FName().ToString()))
	{
		persistent = FPersistentAndRuntimeSaveData();
	}
	if (hasCellless)
	{
		FUnpackedSaveData all;
		if (all.ReadBlobs(persistent.TOCBlob64, persistent.DataBlob64, mSaveHeader.SaveVersion))
		{
			all.Objects.Append(MoveTemp(cellless.Objects));
			all.WriteObjects(persistent.TOCBlob64, persistent.DataBlob64);
		}
		persistent.LevelToDestroyedActors.FindOrAdd(mWorld.PersistentLevel->GetFullName()).Append(cellless.DestroyedActors);
	}

	for (auto& [cellName, unpacked] : mMigratedData)
	{
		TUniquePtr<FPerStreamingLevelSaveData> record = MakeUnique<FPerStreamingLevelSaveData>();
		unpacked.WriteObjects(record->TOCBlob64, record->DataBlob64);
		record->DestroyedActors = MoveTemp(unpacked.DestroyedActors);
		record->HasUnappliedState = true;
		data.PerLevelDataMap.Add(cellName.ToString(), MoveTemp(record));
	}
	mSaveHeader.SaveVersion = FSaveCustomVersion::LatestVersion;
}

FObjectReferenceDisc UQPSaveSession::FixupObjectReferenceForPartitionedWorld(
	const FObjectReferenceDisc& reference, const AQPWorldSettings& worldSettings)
{
	if (!reference.IsInLevel())
	{
		return reference;
	}
	const FString worldName = worldSettings.GetWorld()->GetName();
	const FWPCellIdentifier* const cell = FindCell(worldSettings, reference);
	return FObjectReferenceDisc(cell && !cell->CellName.IsNone() ? cell->CellName.ToString() : worldName,
		worldName + TEXT(":") + reference.GetSubPathString());
}
