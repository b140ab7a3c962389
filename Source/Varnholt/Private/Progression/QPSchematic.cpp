#include "Progression/QPSchematic.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Items/QPClassDefaults.h"
#include "Misc/PackageName.h"
#include "Progression/QPUnlock.h"
#include "Settings/QPAdvancedGameSettings.h"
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

static bool AreUnlocksFree()
{
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		if (context.WorldType == EWorldType::Game && context.World())
		{
			const UQPAdvancedGameSettings* const rules = context.World()->GetSubsystem<UQPAdvancedGameSettings>();
			return rules && rules->GetBoolOptionValue(TEXT("QP.GameRules.NoUnlockCost"));
		}
	}
	return false;
}

TArray<FItemAmount> UQPSchematic::GetCost(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetCost"));
	return schematic && !AreUnlocksFree() ? schematic->mCost : TArray<FItemAmount>();
}
