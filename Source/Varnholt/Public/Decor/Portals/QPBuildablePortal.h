#pragma once

#include "Decor/Portals/QPBuildablePortalBase.h"
#include "QPBuildablePortal.generated.h"

/**
 * The main portal of a pair. It burns fuel and heats up for a while; then both are open, until fuel, power or the link is gone.
 *
 * Whatever stops it, the heat is lost, and it takes more fuel to start again than it took the first time.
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
	/** Pieces that must be there for it to start, the first time or after a stop. */
	UFUNCTION(BlueprintPure)
	int32 GetMinFuelToStart(bool isAfterStop) const
	{
		return isAfterStop ? mMinFuelToStartProducingAfterAbruptStop : mMinFuelToStartProducing;
	}
	UFUNCTION(BlueprintPure)
	bool IsHeatUpComplete() const { return mHeatUpComplete; }
	/** 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetCurrentHeatUpProgress() const { return mCurrentHeatUpProgress; }
	/** Of the piece of fuel that burns, 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetCurrentProductionProgress() const { return mCurrentProductionProgress; }
	/** The seconds that it lasts; 0 while none burns. */
	UFUNCTION(BlueprintPure)
	float GetCurrentProductionCycleTime() const { return mCurrentProductionCycleTime; }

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

	/** The only one that it takes. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mFuelItemClass;
	UPROPERTY(EditDefaultsOnly)
	int32 mFuelSlotSize = 0;
	/** Pieces that must be there for it to start: the first time, and after each stop. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMinFuelToStartProducing = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mMinFuelToStartProducingAfterAbruptStop = 0;
	/** Seconds until it starts again after its link was cut. */
	UPROPERTY(EditDefaultsOnly)
	float mPortalDisconnectedCooldownTime = 5.f;

	/** Seconds, at normal speed. */
	UPROPERTY(EditDefaultsOnly)
	float mHeatUpCycleTime = 0.f;
	/** Pieces a minute, and megawatts, over these seconds. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mHeatUpFuelConsumptionCurve;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mHeatUpPowerConsumptionCurve;

private:
	float GetElapsedHeatUpTime() const { return mCurrentHeatUpProgress * mHeatUpCycleTime; }
	void SetHeatUp(float progress, bool isComplete);
	void OnFuelInventorySlotUpdated(int32) { UpdateHasEnoughFuel(); }
	void UpdateHasEnoughFuel();
	void SetBurning(float progress, float cycleTime);
	/** Takes the next piece, which has burnt so far already. False when there is none. */
	bool TryBurnNext(float progress);
	void RunOutOfFuel();
	void WarnOfMissingSettings() const;

	// Game thread.

	/** Both ends, once everything is there. */
	void TryOpen();
	void HeatUpCycleCompleted_MainThread();
	void StopProducing_MainThread(bool wasHeatedUp);
	/** Both ends. */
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
	/** It has stopped and not started since. */
	UPROPERTY(SaveGame)
	bool mTrippedProductionStop = false;
	UPROPERTY(SaveGame)
	bool mCachedHasEnoughFuelForProduce = false;
};
