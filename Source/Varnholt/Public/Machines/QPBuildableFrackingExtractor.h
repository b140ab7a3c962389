#pragma once

#include "Machines/QPBuildableResourceExtractor.h"
#include "Resources/QPResourceNodeFrackingSatellite.h"
#include "QPBuildableFrackingExtractor.generated.h"

class AQPBuildableFrackingActivator;

/**
 * Extracts a resource from a satellite of a well while that satellite is active. Needs no power, and uses the potential of the well's
 * activator.
 */
UCLASS()
class VARNHOLT_API AQPBuildableFrackingExtractor : public AQPBuildableResourceExtractor
{
	GENERATED_BODY()
public:
	AQPBuildableFrackingExtractor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	bool Factory_HasPower() const override;
	bool CanProduce_Implementation() const override;

	/** Called by the satellite node. */
	void OnNodeStateChanged_Native(EFrackingSatelliteState newState) { OnNodeStateChanged(newState); }
	UFUNCTION(BlueprintImplementableEvent)
	void OnNodeStateChanged(EFrackingSatelliteState newState);

protected:
	void OnExtractableResourceSet() override;
	void Factory_StartProducing() override;
	void Factory_ProductionCycleCompleted(float overProductionRate) override;

private:
	/** Returns the building that activates the resource well, or null. */
	const AQPBuildableFrackingActivator* GetActivator() const;
	void CalculatePendingPotential();

	TWeakObjectPtr<AQPResourceNodeFrackingSatellite> mSatelliteNode;
};
