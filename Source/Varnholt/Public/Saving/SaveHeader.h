#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"
#include "Misc/Guid.h"
#include "UObject/ObjectMacros.h"
#include "SaveHeader.generated.h"

class FArchive;
class UPackageMap;

/** The kind of folder that a save was found in. */
UENUM(BlueprintType)
enum class ESaveLocationInfo : uint8
{
	SLI_Default = 0,
	SLI_Common = 1,
	SLI_Server = 2
};

/** Version of the header itself. Only archives that hold a header know it. */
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

/** What a save file says of itself before its body is read: lists show it, and clients get it from servers. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSaveHeader
{
	GENERATED_BODY()

	/** The versions that this build still opens begin here. */
	static constexpr int32 OldestUsableSave = 10;
	/** From here on the file's body is compressed. */
	static constexpr int32 FirstCompressedSave = 21;

	/** The header of a world that was never saved. */
	FSaveHeader();
	FSaveHeader(int32 saveVersion, int32 buildVersion, const FString& mapName, const FString& mapOptions,
		const FString& sessionName, int32 playDurationSeconds, const FDateTime& saveDateTime, int32 editorObjectVersion,
		const FString& modMetadata, bool isModdedSave, const FString& saveIdentifier, bool isPartitionedWorld,
		bool isCreativeModeEnabled);

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	/** Of the body. */
	UPROPERTY(BlueprintReadOnly)
	int32 SaveVersion = -1;
	UPROPERTY(BlueprintReadOnly)
	int32 BuildVersion = -1;
	/** The file's name without extension. Not in the file. */
	UPROPERTY(BlueprintReadOnly)
	FString SaveName;
	/** Not in the file. */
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
	/** The engine's own version of the body. */
	int32 EditorObjectVersion = 0;
	/** Free text of mods. */
	FString ModMetadata;
	/** The world was once saved with mods. */
	UPROPERTY(BlueprintReadOnly)
	bool IsModdedSave = false;
	/** The same in all saves of one world. */
	FString SaveIdentifier;
	bool IsPartitionedWorld = false;
	bool HasHash = false;
	/** Of the compressed body. */
	uint8 SaveDataHash[16] = {};
	/** The body is not the one that was written. Found out when it is read. */
	UPROPERTY(BlueprintReadOnly)
	bool IsEditedSave = false;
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
