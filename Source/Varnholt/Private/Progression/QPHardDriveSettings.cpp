#include "Progression/QPHardDriveSettings.h"

#include "Progression/QPSchematic.h"
#include "Settings/QPGlobalSettings.h"

TSubclassOf<UQPSchematic> UQPHardDriveSettings::GetHardDriveResearchSchematic()
{
	return UQPGlobalSettings::GetHardDriveSettingsCDO()->mHardDriveResearchSchematic;
}
