#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableGenerator.generated.h"

/**
 * Generates power for its circuit.
 *
 * A generator produces whenever it can, like other machines. Subclasses, in C++ or as Blueprint classes, define how it generates power. The
 * circuit decides how much of that power is used.
 */
UCLASS()
class VARNHOLT_API AQPBuildableGenerator : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableGenerator(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Called on the worker threads of the factory tick, server only

	bool CanProduce_Implementation() const override;
	/** Returns true even without power in the circuit if the generator can start by itself. */
	bool Factory_HasPower() const override { return Super::Factory_HasPower() || CanStartPowerProduction(); }
	UFUNCTION(BlueprintNativeEvent)
	bool CanStartPowerProduction() const;
	virtual bool CanStartPowerProduction_Implementation() const { return false; }
	UFUNCTION(BlueprintNativeEvent)
	void Factory_StartPowerProduction();
	virtual void Factory_StartPowerProduction_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void Factory_TickPowerProduction(float dt);
	virtual void Factory_TickPowerProduction_Implementation(float dt) {}
	UFUNCTION(BlueprintNativeEvent)
	void Factory_StopPowerProduction();
	virtual void Factory_StopPowerProduction_Implementation() {}

	EProductionStatus GetProductionIndicatorStatus() const override;
	UFUNCTION(BlueprintPure)
	float GetPowerProductionCapacity() const { return mPowerProduction * GetCurrentPotential(); }
	/** Power that the generator could supply immediately, whether it is running or not. Server only. */
	virtual float GetReadyCapacity() const { return CanStartPowerProduction() ? GetPowerProductionCapacity() : 0.f; }
	/** Capacity at normal speed (a potential of 1), as configured for the class. */
	UFUNCTION(BlueprintPure)
	float GetDefaultPowerProductionCapacity() const { return mPowerProduction; }
	UFUNCTION(BlueprintPure)
	float CalcPowerProductionCapacityForPotential(float potential) const
	{
		return float(FMath::RoundToInt(potential * 100)) * 0.01f * mPowerProduction;
	}
	/** Fraction of the capacity that is used, 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetLoadPercentage() const { return mLoadPercentage; }
	void BeginPlay() override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	void Factory_StartProducing() override;
	void Factory_TickProducing(float dt) override;
	void Factory_StopProducing() override;
	void OnPotentialInventoryItemChanged(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numChanged, UQPInventoryComponent* sourceOrTargetInventory) override;

	UPROPERTY(EditDefaultsOnly)
	float mPowerProduction = 0;

private:
	void UpdateHasShards();

	UPROPERTY()
	float mLoadPercentage = 0;
	/** True if power shards are inserted. Replicated for the status light, because most players do not receive the inventory. */
	UPROPERTY(Replicated)
	bool mHasShards = false;
};
