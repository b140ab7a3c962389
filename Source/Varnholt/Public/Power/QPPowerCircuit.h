#pragma once

#include "Power/QPCircuit.h"
#include "Power/QPPowerCircuitStats.h"
#include "QPPowerCircuit.generated.h"

class AQPPlayerController;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

/**
 * One network of power lines. What its buildings want and give is balanced together with the circuits that switches join to it: see
 * UQPPowerCircuitGroup, which also writes the values here. Clients read them.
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

	/** For all circuits of the group. It blows again at once if they still want too much. */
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
	/** In seconds; 0 while they are not being drained. */
	UFUNCTION(BlueprintPure)
	float GetTimeToBatteriesEmpty() const { return mBatterySumPowerInput < 0 ? mTimeToBatteriesEmpty : 0; }
	UFUNCTION(BlueprintPure)
	float GetTimeToBatteriesFull() const { return mBatterySumPowerInput > 0 ? mTimeToBatteriesFull : 0; }

	// The graph of the last minute (QPPowerCircuitStats.cpp). Sent to those who look at a building of the circuit.

	UFUNCTION(BlueprintCallable)
	void GetStats(FPowerCircuitStats& out_stats) const { out_stats = mPowerStats; }
	UFUNCTION(BlueprintPure)
	static int32 GetNumGraphPoint(const FPowerCircuitStats& stats) { return stats.Items.Num(); }
	UFUNCTION(BlueprintPure)
	static bool GetGraphPointAtIndex(const FPowerCircuitStats& stats, int32 index, FPowerGraphPoint& out_point)
	{
		return stats.GetGraphPointAtIndex(index, out_point);
	}
	// Oldest first.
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

	/** Connections hear of it by themselves. */
	TMulticastDelegate<void(bool)> mOnHasPowerChanged;

private:
	friend class UQPPowerCircuitGroup;
	friend class UQPPowerConnectionComponent;

	void SetHasPower(bool hasPower);
	void AddListener(UQPPowerConnectionComponent* connection);
	void RemoveListener(UQPPowerConnectionComponent* connection);

	/** The present values. */
	void UpdateStatsGeneral();
	/** Adds a point to the graph when it is time. */
	void UpdateStatsGraph();
	/** The next point shows how things stand now. */
	void PinStatsGraphPoint();
	void StatFuseTriggered();

	friend class UQPPowerInfoComponent;

	/** What some neighbours in mPowerInfos say in all. While none of them says anything else, nobody has to ask them. */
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
	/** What the group answered last: who hears the same again is left alone. */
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
	/** Workers write here. */
	TArray<uint8> mOutdatedSums;
	FAnswer mLastAnswer;

	/** Of all buildings of the circuit, each once and knowing its index. */
	UPROPERTY()
	TArray<TObjectPtr<UQPPowerInfoComponent>> mPowerInfos;
	/** Each knows its index. */
	TArray<UQPPowerConnectionComponent*> mListeners;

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
	/** What the batteries held when they began to give; 0 while they do not. */
	float mPowerStoreAtBatteryDepletionStart = 0;
	float mTimeSinceLastWarning = 0;
};
