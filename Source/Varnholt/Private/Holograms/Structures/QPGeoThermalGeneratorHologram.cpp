#include "Holograms/Structures/QPGeoThermalGeneratorHologram.h"

#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "Resources/QPResourceDescriptor.h"

bool AQPGeoThermalGeneratorHologram::CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const
{
	return resource && !resource->IsOccupied() &&
		   UQPItemDescriptor::GetForm(resource->GetResourceClass()) == EResourceForm::RF_HEAT;
}

void AQPGeoThermalGeneratorHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	AQPFactoryHologram::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableGeneratorGeoThermal>(inBuildable)->SetExtractableResource(mSnappedExtractableResource);
}
