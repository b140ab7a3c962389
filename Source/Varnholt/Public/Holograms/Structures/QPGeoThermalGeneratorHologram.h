#pragma once

#include "Holograms/Structures/QPResourceExtractorHologram.h"
#include "QPGeoThermalGeneratorHologram.generated.h"

/** Preview of a geothermal generator, which is placed on a free geyser */
UCLASS()
class VARNHOLT_API AQPGeoThermalGeneratorHologram : public AQPResourceExtractorHologram
{
	GENERATED_BODY()
protected:
	bool CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
};
