#pragma once

#include "Saving/SaveRecords.h"
#include "UObject/NameTypes.h"

class AQPWorldSettings;
struct FSaveHeader;

/** Objects of a record (see SaveRecords.h), read from its two blobs. */
struct VARNHOLT_API FUnpackedSaveData
{
	struct FObject
	{
		FAnySaveHeader Header;
		FObjectSaveData Data;
	};
	TArray<FObject> Objects;
	TArray<FObjectReferenceDisc> DestroyedActors;

	/** Reads headers from `toc` and data from `data`. Returns false and adds nothing if the number of headers and data entries differs. */
	bool ReadObjects(FArchive& toc, FArchive& data);
	/** Reads the two blobs of a record. Returns false if they are damaged. */
	bool ReadBlobs(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, int32 saveVersion);
	/** Writes the objects in the latest version of the save format. */
	void WriteObjects(TArray64<uint8>& out_tocBlob, TArray64<uint8>& out_dataBlob);
};

/**
 * Moves saved objects to the cells that contain them now, if the map's cells have changed since the save.
 *
 * Created for each load. Changes the data before any of it is read into the world.
 */
class VARNHOLT_API FWPSaveDataMigrationContext
{
public:
	/** @param header   header of the save. Its save version is set to the latest version after the migration */
	FWPSaveDataMigrationContext(UWorld& world, FSaveHeader& header);

	/** Writes how the world is divided into cells. This is the first part of a save. */
	static void SaveValidationData(FArchive& archive, UWorld& world);
	static void SkipValidationData(FArchive& archive, int32 saveVersion);
	/** Finds the cells that have changed since the save was written. Returns false if this world cannot load the save. */
	bool ValidateSaveData(FArchive& archive);
	/** Migrates the objects of an old save that does not have a record for each level. */
	void MigrateUnpackedData(FUnpackedSaveData&& data, bool isPersistent);
	/** Updates all records. Returns false if one of them is damaged. */
	bool PerformSaveDataMigration(FWorldSaveData& data);

private:
	bool IsOutdated(const FString& cellName) const { return mMigrateAll || mCellsToMigrate.Contains(FName(*cellName)); }
	bool MigrateBlobs(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, bool isPersistent);
	void MigrateDestroyedActors(const TArray<FObjectReferenceDisc>& destroyedActors);
	void RepackSaveData(FWorldSaveData& data);

	UWorld& mWorld;
	/** Null if the world does not support migration. */
	const AQPWorldSettings* const mWorldSettings;
	FSaveHeader& mSaveHeader;
	/** Migrated data, by the name of its cell in the current map. "None" stands for everything that is always loaded. */
	TMap<FName, FUnpackedSaveData> mMigratedData;
	/** Cells of the save that have changed in the map or no longer exist. Their records have to be migrated. */
	TSet<FName> mCellsToMigrate;
	bool mMigrateAll = false;
};
