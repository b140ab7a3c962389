#pragma once

#include "Machines/QPBuildableResourceExtractor.h"
#include "Resources/QPResourceNodeFrackingSatellite.h"
#include "QPBuildableFrackingExtractor.generated.h"

class AQPBuildableFrackingActivator;

/** Takes what a satellite of a well gives while that is active. It draws no power, and is as fast as the well's activator. */
UCLASS()
class VARNHOLT_API AQPBuildableFrackingExtractor : public AQPBuildableResourceExtractor
{
	GENERATED_BODY()
public:
	AQPBuildableFrackingExtractor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	bool Factory_HasPower() const override;
	bool CanProduce_Implementation() const override;

	/** For its satellite. */
	void OnNodeStateChanged_Native(EFrackingSatelliteState newState) { OnNodeStateChanged(newState); }
	UFUNCTION(BlueprintImplementableEvent)
	void OnNodeStateChanged(EFrackingSatelliteState newState);

protected:
	void OnExtractableResourceSet() override;
	void Factory_StartProducing() override;
	void Factory_ProductionCycleCompleted(float overProductionRate) override;

private:
	/** Null while the well has none. */
	const AQPBuildableFrackingActivator* GetActivator() const;
	void CalculatePendingPotential();

	TWeakObjectPtr<AQPResourceNodeFrackingSatellite> mSatelliteNode;
};
