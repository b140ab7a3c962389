#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Engine/HitResult.h"
#include "Holograms/Logistics/QPSplineHologram.h"
#include "Holograms/QPHologram.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

bool AQPHologram::IsValidHitActor(const AActor* hitActor) const
{
	return hitActor && mValidHitClasses.ContainsByPredicate(
						   [hitActor](const TSubclassOf<AActor>& hitClass) { return hitClass && hitActor->IsA(hitClass); });
}

bool AQPHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const AActor* const actor = hitResult.GetActor();
	const bool mustBeKnown = actor && (actor->IsA<AQPBuildable>() || actor->IsA<AQPVehicle>());
	return hitResult.bBlockingHit && (!mustBeKnown || IsValidHitActor(actor));
}

void AQPHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->PreHologramPlacement(hitResult);
		}
	}
}

void AQPHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	UpdateBlueprintDesigner();
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->PostHologramPlacement(hitResult);
		}
	}
}

void AQPHologram::UpdateBlueprintDesigner()
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	mBlueprintDesigner = blueprints ? blueprints->IsLocationInsideABlueprintDesigner(GetActorLocation()) : nullptr;
}

void AQPHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	SetScrollRotateValue(hologram->GetScrollRotateValue());
	if (takeOverTransform && !IsA<AQPSplineHologram>())
	{
		SetActorTransform(hologram->GetActorTransform());
	}
}

AActor* AQPHologram::GetDefaultBuildable(const UClass* type) const
{
	if (mBuildClass && mBuildClass->IsChildOf(type))
	{
		return mBuildClass.GetDefaultObject();
	}
	UE_LOG(LogBuilding, Warning,
		TEXT("\"%s\": Tried to GetDefaultBuildable of class \"%s\" but was not able to. BuildClass is \"%s\""), *GetName(),
		*type->GetName(), *GetNameSafe(mBuildClass.Get()));
	return nullptr;
}

void AQPHologram::GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	if (mDefaultBuildMode)
	{
		out_buildmodes.AddUnique(mDefaultBuildMode);
	}
}

bool AQPHologram::IsCurrentBuildMode(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) const
{
	const AQPBuildGun* const gun = GetBuildGun();
	return gun && gun->IsCurrentBuildGunMode(buildMode);
}
