#include "Saving/SaveCustomVersion.h"
#include "Saving/VarnholtCustomVersion.h"

#include "Serialization/CustomVersion.h"

const FGuid FSaveCustomVersion::GUID(0x21043E2F, 0x13E61FD6, 0x513B9D51, 0x3636A230);
const FGuid FVarnholtCustomVersion::GUID(0xF4E61DC1, 0x7C029ACE, 0x85D7D561, 0xE42F6A3D);

static const FCustomVersionRegistration SaveVersion(
	FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, TEXT("SaveVersion"));
static const FCustomVersionRegistration FrameworkVersion(
	FVarnholtCustomVersion::GUID, FVarnholtCustomVersion::LatestVersion, TEXT("Dev-Framework"));
