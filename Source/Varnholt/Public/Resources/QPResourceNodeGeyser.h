#pragma once

#include "Resources/QPResourceNode.h"
#include "QPResourceNodeGeyser.generated.h"

class AQPBuildableGeneratorGeoThermal;

/** Gives its heat to one geothermal generator. */
UCLASS()
class VARNHOLT_API AQPResourceNodeGeyser : public AQPResourceNode
{
	GENERATED_BODY()
public:
	AQPResourceNodeGeyser()
	{
		mResourceNodeType = EResourceNodeType::Geyser;
		mCanPlacePortableMiner = false;
	}
	void BeginPlay() override;

	/** Called by each generator that was loaded from a save and stands on this geyser. If there are several, none of them gets its heat. */
	void NotifyNodeOfGeoThermal(AQPBuildableGeneratorGeoThermal* generator) { mAttachedGeoThermals.AddUnique(generator); }

private:
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableGeneratorGeoThermal>> mAttachedGeoThermals;
};
