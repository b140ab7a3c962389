#pragma once

#include "Power/QPCircuit.h"
#include "Power/QPPowerCircuitStats.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPPowerCircuit.generated.h"

class AQPPlayerController;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

/**
 * A circuit of power lines.
 *
 * UQPPowerCircuitGroup balances consumption and production of all circuits that are joined by switches. It writes the results into the
 * members of this class, which clients read.
 */
UCLASS()
class VARNHOLT_API UQPPowerCircuit : public UQPCircuit
{
	GENERATED_BODY()
public:
	bool IsTrivial() const override { return mPowerInfos.IsEmpty() && Super::IsTrivial(); }
	void OnRemoved() override;
	void OnCircuitChanged() override;
	bool OnLeafJoined(UQPCircuitConnectionComponent* component) override;
	bool OnLeafLeft(UQPCircuitConnectionComponent* component) override;
	UQPCircuit* SplitCircuit(AQPCircuitSubsystem* subsystem) const override;
	UQPCircuitGroup* CreateCircuitGroup(AQPCircuitSubsystem* subsystem) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos, float indent) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	/** Resets the fuses of all circuits in the group. The fuses blow again immediately if consumption is still too high. */
	UFUNCTION(BlueprintCallable)
	void ResetFuse(AQPPlayerController* instigator);
	bool IsNoPowerCheatOn() const;

	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	UFUNCTION(BlueprintPure)
	bool IsFuseTriggered() const { return mIsFuseTriggered; }
	UFUNCTION(BlueprintPure)
	bool HasBatteries() const { return mHasBatteries; }
	UFUNCTION(BlueprintPure)
	float GetPowerProductionCapacity() const { return mPowerProductionCapacity; }
	UFUNCTION(BlueprintPure)
	float GetMaximumPowerConsumption() const { return mMaximumPowerConsumption; }
	UFUNCTION(BlueprintPure)
	float GetProductionBoost() const { return mBoostProduced; }
	UFUNCTION(BlueprintPure)
	float GetProductionBoostPercent() const { return mProductionBoostFactor; }
	UFUNCTION(BlueprintPure)
	float GetBatterySumPowerStore() const { return mBatterySumPowerStore; }
	UFUNCTION(BlueprintPure)
	float GetBatterySumPowerStoreCapacity() const { return mBatterySumPowerStoreCapacity; }
	UFUNCTION(BlueprintPure)
	float GetBatterySumPowerStorePercent() const
	{
		return mBatterySumPowerStoreCapacity > 0 ? mBatterySumPowerStore / mBatterySumPowerStoreCapacity : 0;
	}
	UFUNCTION(BlueprintPure)
	float GetBatterySumPowerInput() const { return FMath::Max(mBatterySumPowerInput, 0.f); }
	UFUNCTION(BlueprintPure)
	float GetBatterySumPowerOutput() const { return FMath::Max(-mBatterySumPowerInput, 0.f); }
	/** Seconds until the batteries are empty or full. 0 while they are not being drained or charged, respectively. */
	UFUNCTION(BlueprintPure)
	float GetTimeToBatteriesEmpty() const { return mBatterySumPowerInput < 0 ? mTimeToBatteriesEmpty : 0; }
	UFUNCTION(BlueprintPure)
	float GetTimeToBatteriesFull() const { return mBatterySumPowerInput > 0 ? mTimeToBatteriesFull : 0; }

	// Graph of the last minute (QPPowerCircuitStats.cpp). Only sent to players who have opened the menu of a building in this circuit.

	UFUNCTION(BlueprintCallable)
	void GetStats(FPowerCircuitStats& out_stats) const { out_stats = mPowerStats; }
	UFUNCTION(BlueprintPure)
	static int32 GetNumGraphPoint(const FPowerCircuitStats& stats) { return stats.Items.Num(); }
	UFUNCTION(BlueprintPure)
	static bool GetGraphPointAtIndex(const FPowerCircuitStats& stats, int32 index, FPowerGraphPoint& out_point)
	{
		return stats.GetGraphPointAtIndex(index, out_point);
	}
	// Values of the graph, oldest first
	UFUNCTION(BlueprintCallable)
	static void GetConsumedPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);
	UFUNCTION(BlueprintCallable)
	static void GetProducedPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);
	UFUNCTION(BlueprintCallable)
	static void GetProductionCapacityPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);
	UFUNCTION(BlueprintCallable)
	static void GetMaximumConsumptionPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);
	UFUNCTION(BlueprintCallable)
	static void GetBoostProducedPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);
	UFUNCTION(BlueprintCallable)
	static void GetBatteryPowerInputPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);
	UFUNCTION(BlueprintCallable)
	static void GetBatteryPowerOutputPoints(const FPowerCircuitStats& stats, TArray<float>& out_points);

	/** Broadcast when the circuit gains or loses power. Power connections do not use this delegate, but register with AddListener. */
	TMulticastDelegate<void(bool)> mOnHasPowerChanged;

private:
	friend class UQPPowerCircuitGroup;
	friend class UQPPowerConnectionComponent;

	void SetHasPower(bool hasPower);
	void AddListener(UQPPowerConnectionComponent* connection);
	void RemoveListener(UQPPowerConnectionComponent* connection);

	/** Copies the current values into mPowerStats. */
	void UpdateStatsGeneral();
	/** Adds a point to the graph if StatIntervalTime has passed since the last one. */
	void UpdateStatsGraph();
	/** Called when a fuse blows. Stores the current values for the next point of the graph, before they change. */
	void PinStatsGraphPoint();
	void StatFuseTriggered();

	friend class UQPPowerInfoComponent;

	/** Sums over up to InfosPerSum consecutive entries of mPowerInfos. Only calculated again after one of these entries has changed. */
	struct FPowerSums
	{
		float TargetConsumption = 0;
		float MaximumConsumption = 0;
		float BaseProduction = 0;
		float DynamicCapacity = 0;
		float BoostFactor = 0;
		bool HasGenerators = false;
		bool HasBatteries = false;
		bool NeedsAnswer = true;
	};
	/** Last results from the circuit group. If they stay the same, the buildings are not updated. */
	struct FAnswer
	{
		float Demand = 0;
		float BoostPerFactor = 0;
		bool IsFuseTriggered = false;
		bool HasPower = false;
	};
	static constexpr int32 InfosPerSum = 64;

	bool IsKnown(const UQPPowerInfoComponent* info) const;
	void AddInfo(UQPPowerInfoComponent* info);
	void OnInfoChanged(int32 index)
	{
		if (uint8* const isOutdated =
				mOutdatedSums.IsValidIndex(index / InfosPerSum) && index >= 0 ? &mOutdatedSums[index / InfosPerSum] : nullptr;
			isOutdated && !__atomic_load_n(isOutdated, __ATOMIC_RELAXED))
		{
			__atomic_store_n(isOutdated, 1, __ATOMIC_RELAXED);
		}
	}

	TArray<FPowerSums> mSums;
	/** One flag for each entry of mSums: not 0 if the sums are outdated. Factory workers set the flags. */
	TArray<uint8> mOutdatedSums;
	FAnswer mLastAnswer;

	/** Power infos of all buildings in the circuit, without duplicates. Each power info stores its index in this array. */
	UPROPERTY()
	TArray<TObjectPtr<UQPPowerInfoComponent>> mPowerInfos;
	/**
	 * Connections that are informed when the circuit gains or loses power. Each connection stores its index in this array. Null for a
	 * destroyed connection that was never registered, because its building does not have it any more.
	 */
	TArray<TWeakObjectPtr<UQPPowerConnectionComponent>> mListeners;

	UPROPERTY(Replicated)
	float mPowerProductionCapacity = 0;
	UPROPERTY()
	float mPowerProduced = 0;
	UPROPERTY()
	float mPowerConsumed = 0;
	UPROPERTY(Replicated)
	float mBoostProduced = 0;
	UPROPERTY(Replicated)
	float mMaximumPowerConsumption = 0;
	UPROPERTY(Replicated)
	bool mHasPower = false;
	UPROPERTY(Replicated)
	bool mHasBatteries = false;
	UPROPERTY(Replicated)
	float mBatterySumPowerStore = 0;
	UPROPERTY(Replicated)
	float mBatterySumPowerStoreCapacity = 0;
	UPROPERTY(Replicated)
	float mBatterySumPowerInput = 0;
	UPROPERTY(Replicated)
	float mTimeToBatteriesEmpty = 0;
	UPROPERTY(Replicated)
	float mTimeToBatteriesFull = 0;
	UPROPERTY(Replicated)
	bool mIsFuseTriggered = false;
	UPROPERTY(Replicated)
	float mProductionBoostFactor = 0;
	UPROPERTY()
	FPowerCircuitStats mPowerStats;
	/** Energy in the batteries when they started to be drained, in MWh; 0 while they are not being drained. */
	float mPowerStoreAtBatteryDepletionStart = 0;
	float mTimeSinceLastWarning = 0;
};
