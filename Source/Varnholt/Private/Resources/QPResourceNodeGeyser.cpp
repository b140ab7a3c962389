#include "Resources/QPResourceNodeGeyser.h"

#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "VarnholtLog.h"

void AQPResourceNodeGeyser::BeginPlay()
{
	Super::BeginPlay();
	if (mAttachedGeoThermals.Num() <= 1)
	{
		return;
	}
	UE_LOG(LogGame, Log, TEXT("Found Geothermal Abuse. Clearing all attached Geothermals from geyser %s!"), *GetFullName());
	for (AQPBuildableGeneratorGeoThermal* const generator : mAttachedGeoThermals)
	{
		if (IsValid(generator))
		{
			generator->ClearExtractableResource();
		}
	}
	// One of the generators may have begun play before, and occupied the geyser.
	SetIsOccupied(false);
}
