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
	// The save contains several generators on this geyser, which is not allowed. None of them keeps it.
	SetIsOccupied(false);
}
