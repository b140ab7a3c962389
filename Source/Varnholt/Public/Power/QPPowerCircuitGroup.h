#pragma once

#include "Power/QPPowerCircuit.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPPowerCircuitGroup.generated.h"

class AQPBuildablePriorityPowerSwitch;
class AQPPlayerController;
class UQPBatteryInfo;
class UQPPowerCircuit;

/**
 * Balances the power of circuits that switches have joined, once a frame: first it adds up what all buildings want and can give, and turns
 * off priority switches while that is too much. Then generators give what is missing, batteries take or give the rest, and either all
 * buildings have power, or the fuse of the whole group blows. Server.
 */
UCLASS()
class VARNHOLT_API UQPPowerCircuitGroup : public UQPCircuitGroup
{
	GENERATED_BODY()
public:
	void PushCircuit(UQPCircuit* circuit) override;
	void Reset() override { mCircuits.Reset(); }
	bool PreTickCircuitGroup(float deltaTime) override;
	void TickCircuitGroup(float deltaTime) override;
	void VisitCircuitBridge(AQPBuildableCircuitBridge* circuitBridge) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos, float indent) override;

	void RegisterPrioritySwitch(AQPBuildablePriorityPowerSwitch* prioritySwitch);
	void ResetFuses(AQPPlayerController* instigator);

private:
	void TickPowerCircuitGroup(float deltaTime);
	static UQPPowerCircuit::FPowerSums AddUp(const UQPPowerCircuit& circuit, int32 row);
	void AddUpCircuits();
	/** Answers what flows into the batteries; negative while they give. `netPower` is what is left over or missing. */
	float TickBatteries(float deltaTime, float netPower, bool isFuseTriggered);
	/** Into all batteries together; negative while they give. */
	struct FBatteryFlow
	{
		double Power = 0;
		/** Until they are full or empty. */
		double SecondsLeft = 0;
	};
	FBatteryFlow DrainBatteries(double hours, float wanted);
	FBatteryFlow ChargeBatteries(double hours, float offered);
	/** Players hear of it when much has gone since they began to give, and then only now and then. */
	void WarnOfDepletion(float& inout_storeAtStart, float& inout_sinceWarning) const;
	/** All that are on and have the highest priority. False when there is nothing to turn off. */
	bool TryTurnOffPrioritySwitch();
	void BlowFuse();
	/** Generators stand still behind a blown fuse, but players want to know whether there is enough to reset it. Unboosted. */
	float CountCapacityBehindFuse() const;
	template <typename FunctionType>
	void ForEachActiveBattery(FunctionType&& function) const;

	UPROPERTY()
	TArray<TObjectPtr<UQPPowerCircuit>> mCircuits;

	// Sums over all buildings.

	float mPowerConsumption = 0;
	float mMaximumPowerConsumption = 0;
	float mProductionBoostFactor = 0;
	float mBaseProduction = 0;
	float mDynamicProductionCapacity = 0;
	float mBoostProductionCapacity = 0;
	float mPowerProductionCapacity = 0;
	/** While a fuse is blown. Counting goes through all buildings. */
	float mSecondsUntilCount = 0;
	double mBatterySumPowerStore = 0;
	double mBatterySumPowerStoreCapacity = 0;
	bool mHasBatteries = false;

	/** Of every circuit, and of at least one. */
	bool mIsFuseTriggered = false;
	bool mIsAnyFuseTriggered = false;
	/** What there was for consumers in the last frame. */
	float mLastAvailablePower = 0;
	TSet<TWeakObjectPtr<AQPBuildablePriorityPowerSwitch>> mPrioritySwitches;
};
