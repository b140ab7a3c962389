#include "Progression/QPSchematic.h"

#include "Items/QPClassDefaults.h"
#include "Misc/PackageName.h"
#include "Progression/QPUnlock.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"

FPrimaryAssetId UQPSchematic::GetPrimaryAssetId() const
{
	return FPrimaryAssetId(StaticClass()->GetFName(), FName(*FPackageName::GetShortName(GetPackage()->GetName())));
}

TArray<UQPUnlock*> UQPSchematic::GetUnlocks(TSubclassOf<UQPSchematic> inClass)
{
	TArray<UQPUnlock*> unlocks;
	if (const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetUnlocks")))
	{
		unlocks.Append(schematic->mUnlocks);
	}
	return unlocks;
}
