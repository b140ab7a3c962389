#pragma once

#include "Saving/SaveRecords.h"
#include "UObject/NameTypes.h"

class AQPWorldSettings;
struct FSaveHeader;

/** The blobs of a record, taken apart. */
struct VARNHOLT_API FUnpackedSaveData
{
	struct FObject
	{
		FAnySaveHeader Header;
		FObjectSaveData Data;
	};
	TArray<FObject> Objects;
	TArray<FObjectReferenceDisc> DestroyedActors;

	/** Headers and data, which may follow each other in one archive. False, and no objects, when they do not fit each other. */
	bool ReadObjects(FArchive& toc, FArchive& data);
	/** As blobs of the newest version. */
	void WriteObjects(TArray64<uint8>& out_tocBlob, TArray64<uint8>& out_dataBlob);
};

/**
 * Sorts saved objects into the cells that hold them today, when a world was cut anew since it was saved.
 *
 * Lives for one load, and changes what was read before anything of it goes into the world.
 */
class VARNHOLT_API FWPSaveDataMigrationContext
{
public:
	/** @param header   of the save; its version becomes the newest once everything was migrated */
	FWPSaveDataMigrationContext(UWorld& world, FSaveHeader& header);

	/** How the cells of the world are cut: the first thing in a save. */
	static void SaveValidationData(FArchive& archive, UWorld& world);
	static void SkipValidationData(FArchive& archive, int32 saveVersion);
	/** Reads it, and finds out which records are out of date. False for a save that this world cannot load. */
	bool ValidateSaveData(FArchive& archive);
	/** Objects of a save from before there were records. */
	void MigrateUnpackedData(FUnpackedSaveData&& data, bool isPersistent);
	/** Brings all records up to date. False, and no change, when one of them is damaged. */
	bool PerformSaveDataMigration(FWorldSaveData& data);

private:
	bool IsOutdated(const FString& cellName) const { return mMigrateAll || mCellsToMigrate.Contains(FName(*cellName)); }
	FUnpackedSaveData Unpack(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, bool& out_isSound) const;
	bool MigrateBlobs(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, bool isPersistent);
	void MigrateDestroyedActors(const TArray<FObjectReferenceDisc>& destroyedActors);
	void RepackSaveData(FWorldSaveData& data);

	UWorld& mWorld;
	/** Null in worlds that cannot be migrated to. */
	const AQPWorldSettings* const mWorldSettings;
	FSaveHeader& mSaveHeader;
	/** By the cells of today. The name "None" stands for all that is always there. */
	TMap<FName, FUnpackedSaveData> mMigratedData;
	/** By the cells of the save. */
	TSet<FName> mCellsToMigrate;
	bool mMigrateAll = false;
};
