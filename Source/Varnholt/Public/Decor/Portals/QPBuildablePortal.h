#pragma once

#include "Decor/Portals/QPBuildablePortalBase.h"
#include "QPBuildablePortal.generated.h"

/**
 * The main portal of a pair. It burns fuel and heats up for a while. Then both portals open. They close when fuel, power or the link is
 * missing.
 *
 * When the portal stops, it loses its heat. Starting again takes more fuel than the first start.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePortal : public AQPBuildablePortalBase
{
	GENERATED_BODY()
public:
	AQPBuildablePortal(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	EQPPortalLinkCandidateState CanLinkToPortal(const AQPBuildablePortalBase* other) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetFuelItemClass() const { return mFuelItemClass; }
	/** Minimum number of fuel items with which the portal starts. At least 1, because an empty portal must not stay open. */
	UFUNCTION(BlueprintPure)
	int32 GetMinFuelToStart(bool isAfterStop) const
	{
		return FMath::Max(isAfterStop ? mMinFuelToStartProducingAfterAbruptStop : mMinFuelToStartProducing, 1);
	}
	UFUNCTION(BlueprintPure)
	bool IsHeatUpComplete() const { return mHeatUpComplete; }
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetCurrentHeatUpProgress() const { return mCurrentHeatUpProgress; }
	/** Burnt share of the current fuel item, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetCurrentProductionProgress() const { return mCurrentProductionProgress; }
	/** Burning time of the current fuel item in seconds. 0 while no fuel burns. */
	UFUNCTION(BlueprintPure)
	float GetCurrentProductionCycleTime() const { return mCurrentProductionCycleTime; }
	/** Seconds until the portal has heated up, if it does not stop before. */
	float GetHeatUpTimeLeft() const { return (1 - mCurrentHeatUpProgress) * mHeatUpCycleTime / GetCurrentPotential(); }
	/** Returns how many seconds the fuel in the portal lasts. Includes the time in which the portal heats up. */
	float GetFuelTimeLeft() const;

	bool CanProduce_Implementation() const override;
	void Factory_CollectInput_Implementation() override { Factory_CollectInto(mFuelInventory); }
	void Factory_Tick(float dt) override;
	float GetDefaultProductionCycleTime() const override { return mCurrentProductionCycleTime * GetCurrentPotential(); }
	float CalcProductionCycleTimeForPotential(float potential) const override;
	float GetMaximumPowerConsumption() const override;

protected:
	void Factory_StartProducing() override;
	void Factory_TickProducing(float dt) override;
	void Factory_ProductionCycleCompleted(float overProductionRate) override;
	void Factory_StopProducing() override;
	float GetProducingPowerConsumptionBase_ForPortal() const override;
	void FillCachedFactoryTickData(FQPPortalCachedFactoryTickData& out_data) const override;
	void OnLinkedPortalDisconnected(AQPBuildablePortalBase* otherPortal) override;

	UFUNCTION()
	void OnRep_HeatUpComplete() { TellOfHeat(mHeatUpComplete); }

	/** The portal accepts no other fuel. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mFuelItemClass;
	UPROPERTY(EditDefaultsOnly)
	int32 mFuelSlotSize = 0;
	/** Number of fuel items that a new portal needs to start. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMinFuelToStartProducing = 0;
	/** Number of fuel items that the portal needs to start again after a stop, whatever the reason of the stop was. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMinFuelToStartProducingAfterAbruptStop = 0;
	/** Seconds until the portal can start again after its link was cut. */
	UPROPERTY(EditDefaultsOnly)
	float mPortalDisconnectedCooldownTime = 5.f;

	/** Duration of heating up, in seconds, if the portal is not overclocked. */
	UPROPERTY(EditDefaultsOnly)
	float mHeatUpCycleTime = 0.f;
	/** Fuel consumption in items per minute, depending on the number of seconds since heating up began. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mHeatUpFuelConsumptionCurve;
	/** Power consumption in megawatts, depending on the number of seconds since heating up began. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mHeatUpPowerConsumptionCurve;

private:
	float GetElapsedHeatUpTime() const { return mCurrentHeatUpProgress * mHeatUpCycleTime; }
	void SetHeatUp(float progress, bool isComplete);
	void OnFuelInventorySlotUpdated(int32) { UpdateHasEnoughFuel(); }
	void UpdateHasEnoughFuel();
	/** Returns how many seconds one fuel item burns if it is lit after `heatUpTime` seconds of heating up. */
	float GetBurningTime(float heatUpTime) const;
	void SetBurning(float progress, float cycleTime);
	/** Starts to burn the next fuel item, of which the fraction `progress` is already burnt. Returns false without fuel. */
	bool TryBurnNext(float progress);
	void RunOutOfFuel();
	void WarnOfMissingSettings() const;

	// Game thread only

	/** Opens both portals if this portal has heated up and the linked portal has power. */
	void TryOpen();
	void HeatUpCycleCompleted_MainThread();
	void StopProducing_MainThread(bool wasHeatedUp);
	/** Broadcasts mOnHeatUpStateChanged for both portals. If `isHeatedUp` is true, also calls their Blueprint events. */
	void TellOfHeat(bool isHeatedUp);

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_HeatUpComplete)
	bool mHeatUpComplete = false;
	UPROPERTY(SaveGame, Replicated)
	float mCurrentHeatUpProgress = 0.f;
	UPROPERTY(SaveGame)
	float mCurrentProductionProgress = 0.f;
	UPROPERTY(SaveGame)
	float mCurrentProductionCycleTime = 0.f;
	UPROPERTY(SaveGame)
	float mLinkedPortalDisconnectCooldownTimeLeft = 0.f;
	/** True after a stop, until the portal starts again. */
	UPROPERTY(SaveGame)
	bool mTrippedProductionStop = false;
	UPROPERTY(SaveGame)
	bool mCachedHasEnoughFuelForProduce = false;
};
