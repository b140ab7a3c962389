#pragma once

#include "Power/QPPowerCircuit.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPPowerCircuitGroup.generated.h"

class AQPBuildablePriorityPowerSwitch;
class AQPPlayerController;
class UQPBatteryInfo;
class UQPPowerCircuit;

/**
 * Balances the power of circuits that are joined by switches, once a frame. Server only.
 *
 * First, the group adds up what all buildings consume and can produce. While that is not enough, it turns off priority switches. Then
 * generators produce what is missing, and batteries take or supply the difference. If there is enough power, all buildings get it.
 * Otherwise the fuse of the whole group blows.
 */
UCLASS()
class VARNHOLT_API UQPPowerCircuitGroup : public UQPCircuitGroup
{
	GENERATED_BODY()
public:
	void PushCircuit(UQPCircuit* circuit) override;
	void Reset() override;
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
	/**
	 * Returns the power that flows into the batteries, negative while they are drained. `netPower` is the surplus, or negative for a
	 * shortage.
	 */
	float TickBatteries(float deltaTime, float netPower, bool isFuseTriggered);
	/**
	 * Result of DrainBatteries and ChargeBatteries. Power is what flows into all batteries together, and negative while they are drained.
	 */
	struct FBatteryFlow
	{
		double Power = 0;
		/** Seconds until the batteries are full or empty. */
		double SecondsLeft = 0;
	};
	FBatteryFlow DrainBatteries(double hours, float wanted);
	FBatteryFlow ChargeBatteries(double hours, float offered);
	/** Warns players if the batteries have lost much charge since they started to be drained. Limits how often the warning appears. */
	void WarnOfDepletion(float& inout_storeAtStart, float& inout_sinceWarning) const;
	/** Turns off the switches with the highest priority value among those that are on. Returns false if there are none. */
	bool TryTurnOffPrioritySwitch();
	void BlowFuse();
	/** Returns the production capacity that is available after a reset of the fuse, without mProductionBoostFactor. */
	float CountCapacityBehindFuse() const;
	template <typename FunctionType>
	void ForEachActiveBattery(FunctionType&& function) const;

	UPROPERTY()
	TArray<TObjectPtr<UQPPowerCircuit>> mCircuits;

	// Sums over all buildings in mCircuits

	float mPowerConsumption = 0;
	float mMaximumPowerConsumption = 0;
	float mProductionBoostFactor = 0;
	float mBaseProduction = 0;
	float mDynamicProductionCapacity = 0;
	float mBoostProductionCapacity = 0;
	float mPowerProductionCapacity = 0;
	/**
	 * Seconds until CountCapacityBehindFuse is called again while a fuse is blown. Not called in every frame, because it visits all
	 * buildings.
	 */
	float mSecondsUntilCount = 0;
	double mBatterySumPowerStore = 0;
	double mBatterySumPowerStoreCapacity = 0;
	bool mHasBatteries = false;

	/** True if the fuses of all circuits are blown. */
	bool mIsFuseTriggered = false;
	/** True if at least one fuse is blown. */
	bool mIsAnyFuseTriggered = false;
	/** Power that was available to consumers in the last frame. */
	float mLastAvailablePower = 0;
	TSet<TWeakObjectPtr<AQPBuildablePriorityPowerSwitch>> mPrioritySwitches;
};
