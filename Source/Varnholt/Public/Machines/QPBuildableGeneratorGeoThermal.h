#pragma once

#include "Machines/QPBuildableGenerator.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPBuildableGeneratorGeoThermal.generated.h"

class AQPResourceNode;
class UCurveFloat;

/**
 * Stands on a geyser and always generates as much power as possible.
 *
 * The power follows a repeating curve, which depends on the geyser's purity. Each generator starts at a random point of the curve.
 */
UCLASS()
class VARNHOLT_API AQPBuildableGeneratorGeoThermal : public AQPBuildableGenerator
{
	GENERATED_BODY()
public:
	AQPBuildableGeneratorGeoThermal(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** The resource must not be occupied. Server only. */
	void SetExtractableResource(const TScriptInterface<IQPExtractableResourceInterface>& extractableInterface);
	/** Clears the reference to the resource, but does not mark the resource as free. */
	void ClearExtractableResource() { mExtractableResource = nullptr; }
	UFUNCTION(BlueprintPure)
	float GetMinPowerProduction() const { return mMinPowerProduction; }
	UFUNCTION(BlueprintPure)
	float GetMaxPowerProduction() const { return mMaxPowerProduction; }
	float GetReadyCapacity() const override { return CanStartPowerProduction() ? CalculateCurrentPowerProduction() : 0.f; }

	// Called on the worker threads of the factory tick

	void Factory_Tick(float dt) override;
	bool CanStartPowerProduction_Implementation() const override { return bool(mExtractableResource); }
	void Factory_StartPowerProduction_Implementation() override { UpdatePowerProduction(); }
	void Factory_TickPowerProduction_Implementation(float dt) override { UpdatePowerProduction(); }
	void Factory_StopPowerProduction_Implementation() override { SetPowerProduction(0); }

protected:
	const TScriptInterface<IQPExtractableResourceInterface>& GetExtractableResource() const { return mExtractableResource; }
	float CalculatePowerProduction(float curveValue) const
	{
		return curveValue * mVariablePowerProductionFactor + mVariablePowerProductionConstant;
	}
	void UpdatePowerProduction() { SetPowerProduction(CalculateCurrentPowerProduction()); }
	void OnRep_IsProducing() override;

	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerProductionConstant = 100;
	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerProductionFactor = 200;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerProductionCycleLength = 60;

private:
	void OnExtractableResourceSet();
	void SetPowerProduction(float production);
	float CalculateCurrentPowerProduction() const;

	UPROPERTY(SaveGame, Replicated)
	TScriptInterface<IQPExtractableResourceInterface> mExtractableResource;
	UPROPERTY(Replicated)
	TObjectPtr<UCurveFloat> mPowerOutputCurve;
	UPROPERTY(Replicated)
	float mMinPowerProduction = 0;
	UPROPERTY(Replicated)
	float mMaxPowerProduction = 0;
	/** Random time by which the power curve of this generator is shifted, in seconds. */
	UPROPERTY(SaveGame, Replicated)
	float mVariablePowerProductionCycleOffset = 0;
	/** Geyser in saves of older versions. Newer saves contain mExtractableResource. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPResourceNode> mExtractResourceNode;
};
