#include "Environment/QPWaterVolume.h"

#include "Components/BrushComponent.h"
#include "Framework/QPWorldSettings.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceSettings.h"
#include "Vehicles/QPVehicle.h"

AQPWaterVolume::AQPWaterVolume()
{
	bWaterVolume = true;
}

void AQPWaterVolume::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	mResourceClass = UQPResourceSettings::Get()->mWaterResourceDescriptor.LoadSynchronous();
}

void AQPWaterVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mWaterVolumes.AddUnique(this);
	}
}

void AQPWaterVolume::PostUnregisterAllComponents()
{
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mWaterVolumes.Remove(this);
	}
}

bool AQPWaterVolume::IsOverlapInVolume(const USceneComponent& component) const
{
	return Cast<AQPVehicle>(component.GetOwner()) || Super::IsOverlapInVolume(component);
}

float AQPWaterVolume::GetExtractionSpeedMultiplier() const
{
	return UQPResourceDescriptor::GetCollectSpeedMultiplier(mResourceClass);
}

FVector AQPWaterVolume::GetPlacementLocation(const FVector& hitLocation) const
{
	FVector closest;
	return GetBrushComponent()->GetClosestPointOnCollision(hitLocation, closest) >= 0 ? closest : hitLocation;
}
