#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "QPBuildableManufacturerVariablePower.generated.h"

class UCurveFloat;

/** A manufacturer whose draw goes up and down with each cycle: along a curve, which the recipe raises and stretches. */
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

	/** With the present recipe, speed and yield. */
	UFUNCTION(BlueprintPure)
	float GetMinPowerConsumption() const { return mLowestDraw * GetScale(); }
	UFUNCTION(BlueprintPure)
	float GetMaxPowerConsumption() const { return mHighestDraw * GetScale(); }

	// For players to read; the machine works out its draw itself.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mEstimatedMininumPowerConsumption = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mEstimatedMaximumPowerConsumption = 0;

protected:
	void Factory_StartProducing() override;
	void Factory_TickProducing(float dt) override;
	void OnRep_IsProducing() override;
	void OnRep_CurrentRecipe() override;

	/** Over the progress of a cycle. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mPowerConsumptionCurve;

private:
	float ApplyRecipePowerModifications(float consumption) const;
	float GetScale() const { return CalcPowerScale(GetCurrentPotential(), GetCurrentProductionBoost()); }
	void UpdatePowerConsumptionLimits();
	void UpdateVariablePowerConsumption();

	float mCurrentVariableConsumption = 0;
	// With the present recipe, at normal speed and yield.
	float mLowestDraw = 0;
	float mHighestDraw = 0;
};
