#pragma once

#include "Items/QPItemDescriptorPowerBoosterFuel.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildablePowerBooster.generated.h"

/** Increases all power production of its circuit group by a percentage. The percentage is higher while the building burns fuel. */
UCLASS()
class VARNHOLT_API AQPBuildablePowerBooster : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildablePowerBooster(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	bool CanProduce_Implementation() const override { return Super::CanProduce_Implementation() && HasPower() && HasFuel(); }
	/** Ignores UQPPowerInfoComponent::HasPower, because this building consumes no power. Needs only a connection and an intact fuse. */
	bool Factory_HasPower() const override;
	void Factory_CollectInput_Implementation() override;
	float GetProductionCycleTime() const override { return mCurrentFuelDuration; }
	float GetDefaultProductionCycleTime() const override { return mCurrentFuelDuration; }
	float GetProductionProgress() const override;
	float GetProductivity() const override { return (Super::GetProductivity() + 1) * 0.5f; }

	UFUNCTION(BlueprintPure)
	float GetBasePowerProduction() const { return mBasePowerProduction; }
	/** Boost as a fraction: 0.1 is 10 %. */
	UFUNCTION(BlueprintPure)
	float GetBoostPercentage() const { return mBaseBoostPercentage + mCurrentFuelBoostPercentage; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	UFUNCTION(BlueprintPure)
	bool HasFuel() const;
	UFUNCTION(BlueprintPure)
	bool IsValidFuel(TSubclassOf<UQPItemDescriptor> resource) const;

protected:
	void Factory_TickProducing(float dt) override;
	void Factory_StopProducing() override;
	virtual void LoadFuel();
	bool FilterFuelClasses(TSubclassOf<UObject> object, int32 idx) const { return IsValidFuel(object.Get()); }

	UPROPERTY(EditDefaultsOnly)
	float mBasePowerProduction = 0;
	UPROPERTY(EditDefaultsOnly)
	float mBaseBoostPercentage = 0;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPItemDescriptorPowerBoosterFuel>> mDefaultFuelClasses;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;

private:
	void MarkFuelDirty();
	/** Passes the current boost to the circuit. */
	void UpdateGivenBoost();

	UPROPERTY()
	TArray<TSubclassOf<UQPItemDescriptorPowerBoosterFuel>> mAvailableFuelClasses;
	UPROPERTY(SaveGame, Replicated)
	mutable bool mHasFuelCached = false;
	// Properties of the burning fuel. Saved, so that it continues to burn after loading.
	UPROPERTY(SaveGame)
	TSubclassOf<UQPItemDescriptorPowerBoosterFuel> mCurrentFuelClass;
	UPROPERTY(SaveGame)
	float mCurrentFuelBoostPercentage = 0;
	UPROPERTY(SaveGame)
	float mCurrentFuelDuration = 0;
	UPROPERTY(SaveGame)
	float mCurrentFuelDurationLeft = 0;
};
