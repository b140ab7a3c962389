#include "UObject/ObjectVersions.h"
#include "Serialization/CustomVersion.h"

const FGuid FMainBranchObjectVersion::GUID(0x1B52D9C4, 0x4E0A47F1, 0x9C3B6E25, 0xD0718AF6);
const FGuid FEditorObjectVersion::GUID(0x6A90C3E7, 0x51DB4C08, 0x8FE42B17, 0x3D65A9C2);

static const FCustomVersionRegistration MainBranchVersion(
	FMainBranchObjectVersion::GUID, FMainBranchObjectVersion::LatestVersion, TEXT("Main-Branch"));
static const FCustomVersionRegistration EditorVersion(
	FEditorObjectVersion::GUID, FEditorObjectVersion::LatestVersion, TEXT("Editor-Objects"));
