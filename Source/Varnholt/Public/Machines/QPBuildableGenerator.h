#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableGenerator.generated.h"

/**
 * Feeds power into its circuit.
 *
 * Its cycle is that of every machine: it produces while it can. How it makes power is up to its class, or to content, and how much of
 * that is wanted up to its circuit.
 */
UCLASS()
class VARNHOLT_API AQPBuildableGenerator : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableGenerator(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Factory workers, on the server.

	bool CanProduce_Implementation() const override;
	/** What can make power needs none to begin. */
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
	/** What it would make at once if somebody wanted it, whether it stands still or not. Server. */
	virtual float GetReadyCapacity() const { return CanStartPowerProduction() ? GetPowerProductionCapacity() : 0.f; }
	/** As configured. */
	UFUNCTION(BlueprintPure)
	float GetDefaultPowerProductionCapacity() const { return mPowerProduction; }
	UFUNCTION(BlueprintPure)
	float CalcPowerProductionCapacityForPotential(float potential) const
	{
		return float(FMath::RoundToInt(potential * 100)) * 0.01f * mPowerProduction;
	}
	/** The share of its capacity that is wanted. */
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
	/** Its light tells everybody, while only its window has the inventory. */
	UPROPERTY(Replicated)
	bool mHasShards = false;
};
