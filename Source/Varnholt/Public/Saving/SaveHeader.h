#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"
#include "Misc/Guid.h"
#include "UObject/ObjectMacros.h"
#include "SaveHeader.generated.h"

class FArchive;
class UPackageMap;

/** Kind of folder that contains the save. */
UENUM(BlueprintType)
enum class ESaveLocationInfo : uint8
{
	SLI_Default = 0,
	SLI_Common = 1,
	SLI_Server = 2
};

/** Version of the header itself, not of the saved world. */
struct VARNHOLT_API FSaveHeaderVersion
{
	enum Type
	{
		SessionNumber = 2,
		PlayDuration = 3,
		SessionNameAndDate = 4,
		ReservedByte = 5,
		EditorObjectVersion = 7,
		Mods = 8,
		SaveIdentifier = 10,
		PartitionedWorld = 11,
		Hash = 12,
		CreativeMode = 13,

		LatestVersion = 13
	};
	static const FGuid GUID;
};

/** Describes a save in menus, without the saved world itself. Also sent from servers to clients. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSaveHeader
{
	GENERATED_BODY()

	/** Oldest save version that this build can load. */
	static constexpr int32 OldestUsableSave = 10;
	static constexpr int32 FirstCompressedSave = 21;

	/** Creates the header of a world that was never saved. */
	FSaveHeader();
	FSaveHeader(int32 saveVersion, int32 buildVersion, const FString& mapName, const FString& mapOptions,
		const FString& sessionName, int32 playDurationSeconds, const FDateTime& saveDateTime, int32 editorObjectVersion,
		const FString& modMetadata, bool isModdedSave, const FString& saveIdentifier, bool isPartitionedWorld,
		bool isCreativeModeEnabled);

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	/** Version of the saved world data. */
	UPROPERTY(BlueprintReadOnly)
	int32 SaveVersion = -1;
	UPROPERTY(BlueprintReadOnly)
	int32 BuildVersion = -1;
	/** File name without extension. Not stored in the file. */
	UPROPERTY(BlueprintReadOnly)
	FString SaveName;
	/** Not stored in the file. */
	UPROPERTY(BlueprintReadOnly)
	ESaveLocationInfo SaveLocationInfo = ESaveLocationInfo::SLI_Default;
	UPROPERTY(BlueprintReadOnly)
	FString MapName;
	UPROPERTY(BlueprintReadOnly)
	FString MapOptions;
	UPROPERTY(BlueprintReadOnly)
	FString SessionName;
	UPROPERTY(BlueprintReadOnly)
	int32 PlayDurationSeconds = 0;
	/** In UTC. */
	UPROPERTY(BlueprintReadOnly)
	FDateTime SaveDateTime;
	/** Engine version with which the world data was written. */
	int32 EditorObjectVersion = 0;
	/** Free text for mods. */
	FString ModMetadata;
	/** True if the world was ever saved with mods. */
	UPROPERTY(BlueprintReadOnly)
	bool IsModdedSave = false;
	/** Identifies the world. All saves of a world have the same identifier. */
	FString SaveIdentifier;
	bool IsPartitionedWorld = false;
	bool HasHash = false;
	/** Hash of the compressed world data. */
	uint8 SaveDataHash[16] = {};
	/** True if the world data was changed after it was written. Determined when the save is loaded. */
	UPROPERTY(BlueprintReadOnly)
	bool IsEditedSave = false;
	/** True if the file is unchanged since this computer has written it. Determined when the save is loaded. */
	bool IsFromThisComputer = false;
	UPROPERTY(BlueprintReadOnly)
	bool IsCreativeModeEnabled = false;
};

template <>
struct TStructOpsTypeTraits<FSaveHeader> : TStructOpsTypeTraitsBase2<FSaveHeader>
{
	enum
	{
		WithNetSerializer = true
	};
};
