#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/ActorComponent.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPPowerInfoComponent.generated.h"

class UCanvas;
class UQPBatteryInfo;
class UQPPowerCircuit;
class UQPPowerInfoComponent;
class FDebugDisplayInfo;

/**
 * Power that a building consumes and produces.
 *
 * The building sets what it needs and what it can produce. Once per frame, UQPPowerCircuitGroup sets what it gets and delivers. Worker
 * threads update the factory afterwards, so they can read these results without a lock.
 */
UCLASS()
class VARNHOLT_API UQPPowerInfoComponent : public UActorComponent,
										   public IQPSaveInterface,
										   public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	UQPPowerInfoComponent();

	// Functions that the building calls on the server

	UFUNCTION(BlueprintCallable)
	void SetTargetConsumption(float newConsumption) { Set(mTargetConsumption, newConsumption, TEXT("mTargetConsumption")); }
	UFUNCTION(BlueprintCallable)
	void SetMaximumTargetConsumption(float newConsumption)
	{
		Set(mMaximumTargetConsumption, newConsumption, TEXT("mMaximumTargetConsumption"));
	}
	/** Sets the power that is produced whether it is needed or not. */
	UFUNCTION(BlueprintCallable)
	void SetBaseProduction(float newProduction) { Set(mBaseProduction, newProduction, TEXT("mBaseProduction")); }
	/** Sets the power that can be produced on demand. */
	UFUNCTION(BlueprintCallable)
	void SetDynamicProductionCapacity(float newCapacity)
	{
		Set(mDynamicProductionCapacity, newCapacity, TEXT("mDynamicProductionCapacity"));
	}
	/** Sets the fraction by which the power production of the whole circuit group increases: 0.1 is 10 %. Negative values count as 0. */
	UFUNCTION(BlueprintCallable)
	void SetProductionBoostFactor(float boostFactor);
	/** If true, the dynamic capacity is always produced in full. */
	UFUNCTION(BlueprintCallable)
	void SetFullBlast(bool fullBlast) { Set(mIsFullBlast, fullBlast, TEXT("mIsFullBlast")); }
	/** Turns the building into a battery. Does nothing if the circuit subsystem does not exist yet. */
	void InitializeBatteryInfo(float powerStoreCapacity, float powerInputCapacity);

	UFUNCTION(BlueprintPure)
	float GetTargetConsumption() const { return mTargetConsumption; }
	UFUNCTION(BlueprintPure)
	float GetMaximumTargetConsumption() const { return mMaximumTargetConsumption; }
	UFUNCTION(BlueprintPure)
	float GetActualConsumption() const { return mActualConsumption; }
	UFUNCTION(BlueprintPure)
	float GetBaseProduction() const { return mBaseProduction; }
	UFUNCTION(BlueprintPure)
	float GetDynamicProductionCapacity() const { return mDynamicProductionCapacity; }
	/** Fraction of the dynamic capacity that is needed. */
	UFUNCTION(BlueprintPure)
	float GetDynamicProductionDemandFactor() const { return mDynamicProductionDemandFactor; }
	UFUNCTION(BlueprintPure)
	float GetRegulatedDynamicProduction() const
	{
		return FMath::Min(mDynamicProductionDemandFactor, 1.f) * mDynamicProductionCapacity;
	}
	UFUNCTION(BlueprintPure)
	float GetProductionBoostFactor() const { return mProductionBoostFactor; }
	/** Power that the circuit group gains through the production boost of this building. */
	UFUNCTION(BlueprintPure)
	float GetActualProductionBoost() const { return mActualProductionBoost; }
	UFUNCTION(BlueprintPure)
	bool IsConnected() const { return mCircuitID != INDEX_NONE; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	UFUNCTION(BlueprintPure)
	bool IsFuseTriggered() const { return mIsSimulated ? mIsFuseTriggered : IsFuseOfCircuitTriggered(); }
	UFUNCTION(BlueprintPure)
	bool IsFullBlast() const { return mIsFullBlast; }
	/** Returns null if the building belongs to no circuit. */
	UFUNCTION(BlueprintPure)
	UQPPowerCircuit* GetPowerCircuit() const;
	UQPBatteryInfo* GetBatteryInfo() const { return mBatteryInfo; }

	/** Called when the connection's circuit changes. A newly connected building has no power until the circuit group is ticked. */
	void SetCircuitID(int32 circuitID);
	int32 GetCircuitID() const { return mCircuitID; }

	void OnRegister() override;
	void OnUnregister() override;
	/**
	 * Limits replication to players who also receive the properties of `owner`. Null for all players. Must not be called in constructors.
	 */
	void SetReplicationRelevancyOwner(UObject* owner);

	bool ShouldSave_Implementation() const override { return true; }
	/** Never called, because the component is saved together with its building. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos);

	/** Called on the server when the building gains or loses power. */
	TDelegate<void(UQPPowerInfoComponent*)> mOnHasPowerChanged;

protected:
	friend class UQPPowerCircuit;
	friend class UQPPowerCircuitGroup;
	friend struct FFetchedAhead;

	/** Called by the circuit group with the results for this building. */
	virtual void UpdateSimulationData(float dynamicProductionDemandFactor, float actualConsumption, bool isFuseTriggered,
		bool hasPower, float actualProductionBoost);

private:
	template <typename T>
	void Set(T& member, T value, const TCHAR* name)
	{
		if (Exchange(member, value) != value)
		{
			TellCircuit();
		}
		mPropertyReplicator.MarkPropertyDirty(name);
	}
	/** Tells the circuit that this building has changed, so that the circuit distributes its power again. Thread-safe. */
	void TellCircuit();
	bool IsFuseOfCircuitTriggered() const;
	/** Sets `member` to `value` and marks it as changed for replication. Does nothing if both are almost equal. */
	void SetOutput(float& member, float value, const TCHAR* name);
	void OnRelevancyOwnerInvalidatedRelevantPropertiesCache();

	// Values that the circuit group reads in each tick. Kept together for the processor's cache.

	UPROPERTY(SaveGame)
	float mTargetConsumption = 0;
	UPROPERTY()
	float mMaximumTargetConsumption = 0;
	UPROPERTY(SaveGame)
	float mBaseProduction = 0;
	UPROPERTY(SaveGame)
	float mDynamicProductionCapacity = 0;
	UPROPERTY()
	float mProductionBoostFactor = 0;
	UPROPERTY(SaveGame)
	bool mIsFullBlast = false;
	UPROPERTY()
	bool mHasPower = false;
	UPROPERTY()
	bool mIsFuseTriggered = false;
	/** True on the server, which simulates the power of the building. False on clients. */
	bool mIsSimulated = true;
	UPROPERTY()
	TObjectPtr<UQPBatteryInfo> mBatteryInfo;
	UPROPERTY()
	float mActualConsumption = 0;
	UPROPERTY()
	float mDynamicProductionDemandFactor = 0;
	UPROPERTY()
	float mActualProductionBoost = 0;

	UPROPERTY(Replicated)
	int32 mCircuitID = INDEX_NONE;
	int32 mIndexInCircuit = INDEX_NONE;
	/** Circuit whose array mPowerInfos contains this component. */
	TWeakObjectPtr<UQPPowerCircuit> mCircuit;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
	TWeakObjectPtr<UObject> mReplicationRelevancyOwner;
	FDelegateHandle mRelevancyOwnerHandle;
};
