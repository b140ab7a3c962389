#include "Blueprints/QPBlueprintSubsystem.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Framework/QPGameState.h"

AQPBlueprintSubsystem::AQPBlueprintSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
}

AQPBlueprintSubsystem* AQPBlueprintSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetBlueprintSubsystem() : nullptr;
}

AQPBuildableBlueprintDesigner* AQPBlueprintSubsystem::IsLocationInsideABlueprintDesigner(const FVector& location) const
{
	for (const TObjectPtr<AQPBuildableBlueprintDesigner>& designer : mBlueprintDesigners)
	{
		if (IsValid(designer.Get()) && designer->IsLocationInsideDesigner(location))
		{
			return designer;
		}
	}
	return nullptr;
}

bool AQPBlueprintSubsystem::IsAllowedInBlueprintDesigner(const UClass* buildClass) const
{
	return buildClass && buildClass->IsChildOf<AQPBuildable>() &&
		   !mBlacklistedDesignerBuildables.ContainsByPredicate(
			   [buildClass](const TSubclassOf<AQPBuildable>& banned) { return banned && buildClass->IsChildOf(banned); });
}
