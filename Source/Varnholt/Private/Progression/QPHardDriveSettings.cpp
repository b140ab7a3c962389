#include "Progression/QPHardDriveSettings.h"

#include "Progression/QPSchematicManager.h"
#include "Settings/QPGlobalSettings.h"

TSubclassOf<UQPSchematic> UQPHardDriveSettings::GetHardDriveResearchSchematic()
{
	return UQPGlobalSettings::GetHardDriveSettingsCDO()->mHardDriveResearchSchematic;
}

TArray<TSubclassOf<UQPSchematic>> UQPHardDriveSettings::GetResearchRewardPackages(UWorld* world)
{
	TArray<TSubclassOf<UQPSchematic>> package;
	AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
	if (!manager)
	{
		return package;
	}
	TArray<TSubclassOf<UQPSchematic>> candidates;
	manager->GetAllSchematicsOfTypeFilteredOnDependency(ESchematicType::EST_Alternate, candidates);
	candidates.RemoveAll([manager](TSubclassOf<UQPSchematic> schematic) { return manager->IsSchematicPurchased(schematic); });
	const int32 count = UQPGlobalSettings::GetHardDriveSettingsCDO()->mUniqueItemCount;
	while (package.Num() < count && !candidates.IsEmpty())
	{
		const int32 index = FMath::RandRange(0, candidates.Num() - 1);
		package.Add(candidates[index]);
		candidates.RemoveAt(index);
	}
	return package;
}
