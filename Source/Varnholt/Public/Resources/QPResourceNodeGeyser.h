#pragma once

#include "Resources/QPResourceNode.h"
#include "QPResourceNodeGeyser.generated.h"

class AQPBuildableGeneratorGeoThermal;

/** Gives its heat to one generator. */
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

	/** A generator that was loaded names the geyser that it stands on. If several do, none of them keeps it. */
	void NotifyNodeOfGeoThermal(AQPBuildableGeneratorGeoThermal* generator) { mAttachedGeoThermals.AddUnique(generator); }

private:
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableGeneratorGeoThermal>> mAttachedGeoThermals;
};
