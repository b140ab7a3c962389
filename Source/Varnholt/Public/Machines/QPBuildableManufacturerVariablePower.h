#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "QPBuildableManufacturerVariablePower.generated.h"

class UCurveFloat;

/** A manufacturer whose power consumption changes during each cycle, along a curve that the recipe scales and raises. */
UCLASS()
class VARNHOLT_API AQPBuildableManufacturerVariablePower : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	AQPBuildableManufacturerVariablePower(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	float GetProducingPowerConsumptionBase() const override { return mCurrentVariableConsumption; }
	float GetHighestPowerConsumption() const override
	{
		return mHighestDraw * CalcPowerScale(GetPendingPotential(), GetPendingProductionBoost());
	}

	/** Lowest and highest consumption with the current recipe, potential and production boost. */
	UFUNCTION(BlueprintPure)
	float GetMinPowerConsumption() const { return mLowestDraw * GetScale(); }
	UFUNCTION(BlueprintPure)
	float GetMaxPowerConsumption() const { return mHighestDraw * GetScale(); }

	// Estimates that are only shown to players. The real consumption is calculated from mPowerConsumptionCurve.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mEstimatedMininumPowerConsumption = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mEstimatedMaximumPowerConsumption = 0;

protected:
	void Factory_StartProducing() override;
	void Factory_TickProducing(float dt) override;
	void OnRep_IsProducing() override;
	void OnRep_CurrentRecipe() override;

	/** Power consumption, depending on the progress of the production cycle. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mPowerConsumptionCurve;

private:
	float ApplyRecipePowerModifications(float consumption) const;
	float GetScale() const { return CalcPowerScale(GetCurrentPotential(), GetCurrentProductionBoost()); }
	void UpdatePowerConsumptionLimits();
	void UpdateVariablePowerConsumption();

	float mCurrentVariableConsumption = 0;
	// Lowest and highest consumption with the current recipe, at normal speed and without a production boost
	float mLowestDraw = 0;
	float mHighestDraw = 0;
};
