#include "Saving/SaveHeader.h"

#include "Serialization/Archive.h"

const FGuid FSaveHeaderVersion::GUID(0xC8C4A4F3, 0x3E26BC10, 0x53F8040C, 0x724A7A38);

FSaveHeader::FSaveHeader()
	: MapName(TEXT("INVALID_MAP"))
	, MapOptions(TEXT("INVALID_OPTIONS"))
	, SessionName(TEXT("INVALID_SESSIONNAME"))
	, SaveDateTime(0)
	, ModMetadata(TEXT("INVALID_METADATA"))
	, SaveIdentifier(FGuid::NewGuid().ToString(EGuidFormats::Short))
{
}

FSaveHeader::FSaveHeader(int32 saveVersion, int32 buildVersion, const FString& mapName, const FString& mapOptions,
	const FString& sessionName, int32 playDurationSeconds, const FDateTime& saveDateTime, int32 editorObjectVersion,
	const FString& modMetadata, bool isModdedSave, const FString& saveIdentifier, bool isPartitionedWorld,
	bool isCreativeModeEnabled)
	: SaveVersion(saveVersion)
	, BuildVersion(buildVersion)
	, MapName(mapName)
	, MapOptions(mapOptions)
	, SessionName(sessionName)
	, PlayDurationSeconds(playDurationSeconds)
	, SaveDateTime(saveDateTime)
	, EditorObjectVersion(editorObjectVersion)
	, ModMetadata(modMetadata)
	, IsModdedSave(isModdedSave)
	, SaveIdentifier(saveIdentifier)
	, IsPartitionedWorld(isPartitionedWorld)
	, IsCreativeModeEnabled(isCreativeModeEnabled)
{
}

bool FSaveHeader::NetSerialize(FArchive& archive, UPackageMap*, bool& outSuccess)
{
	archive << SaveVersion << BuildVersion << MapName << MapOptions << SessionName << PlayDurationSeconds << SaveDateTime
			<< SaveName << SaveIdentifier << IsPartitionedWorld << IsCreativeModeEnabled;
	outSuccess = true;
	return true;
}
