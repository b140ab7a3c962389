#pragma once

#include "Components/ActorComponent.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "Saving/QPSaveInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPPowerInfoComponent.generated.h"

class UCanvas;
class UQPBatteryInfo;
class UQPPowerCircuit;
class UQPPowerInfoComponent;
class FDebugDisplayInfo;

/**
 * What one building wants of its circuit and can give to it, and what it gets.
 *
 * The building says the former, from the game thread or from its own step of the factory. The group of its circuit answers once a frame,
 * before the factory works, so workers read the answer without a lock.
 */
UCLASS()
class VARNHOLT_API UQPPowerInfoComponent : public UActorComponent,
										   public IQPSaveInterface,
										   public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	UQPPowerInfoComponent();

	// What the building says. Server.

	UFUNCTION(BlueprintCallable)
	void SetTargetConsumption(float newConsumption) { Set(mTargetConsumption, newConsumption, TEXT("mTargetConsumption")); }
	/** The most that it may ever want. */
	UFUNCTION(BlueprintCallable)
	void SetMaximumTargetConsumption(float newConsumption)
	{
		Set(mMaximumTargetConsumption, newConsumption, TEXT("mMaximumTargetConsumption"));
	}
	/** Given whether anybody wants it or not. */
	UFUNCTION(BlueprintCallable)
	void SetBaseProduction(float newProduction) { Set(mBaseProduction, newProduction, TEXT("mBaseProduction")); }
	/** Given as far as somebody wants it. */
	UFUNCTION(BlueprintCallable)
	void SetDynamicProductionCapacity(float newCapacity)
	{
		Set(mDynamicProductionCapacity, newCapacity, TEXT("mDynamicProductionCapacity"));
	}
	/** By how much all production of the group grows: 0.1 is a tenth. Never less than 0. */
	UFUNCTION(BlueprintCallable)
	void SetProductionBoostFactor(float boostFactor);
	/** Always gives all it can. */
	UFUNCTION(BlueprintCallable)
	void SetFullBlast(bool fullBlast) { Set(mIsFullBlast, fullBlast, TEXT("mIsFullBlast")); }
	/** Makes it a battery. Nothing happens before the circuit subsystem is there. */
	void InitializeBatteryInfo(float powerStoreCapacity, float powerInputCapacity);

	// What stands.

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
	/** The share of that capacity that is wanted. */
	UFUNCTION(BlueprintPure)
	float GetDynamicProductionDemandFactor() const { return mDynamicProductionDemandFactor; }
	UFUNCTION(BlueprintPure)
	float GetRegulatedDynamicProduction() const
	{
		return FMath::Min(mDynamicProductionDemandFactor, 1.f) * mDynamicProductionCapacity;
	}
	UFUNCTION(BlueprintPure)
	float GetProductionBoostFactor() const { return mProductionBoostFactor; }
	/** Its share of what the boost gave. */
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
	/** Null while there is none. */
	UFUNCTION(BlueprintPure)
	UQPPowerCircuit* GetPowerCircuit() const;
	UQPBatteryInfo* GetBatteryInfo() const { return mBatteryInfo; }

	/** For the connection. There is no power until the next balance. */
	void SetCircuitID(int32 circuitID);
	int32 GetCircuitID() const { return mCircuitID; }

	void OnRegister() override;
	void OnUnregister() override;
	/** Its values are then sent to those who get the owner's; without one, to everybody. Not in constructors. */
	void SetReplicationRelevancyOwner(UObject* owner);

	bool ShouldSave_Implementation() const override { return true; }
	/** Never to be asked: it is saved with its building. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos);

	/** Run when the building gets power or loses it, inside the balance. */
	TDelegate<void(UQPPowerInfoComponent*)> mOnHasPowerChanged;

protected:
	friend class UQPPowerCircuit;
	friend class UQPPowerCircuitGroup;
	friend struct FFetchedAhead;

	/** The answer of the group. */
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
	/** What it says has changed, or it needs an answer. Any thread. */
	void TellCircuit();
	/** Clients get the circuits, while the values here are for those who have the building open. */
	bool IsFuseOfCircuitTriggered() const;
	/** Small changes are not worth sending. */
	void SetOutput(float& member, float value, const TCHAR* name);
	void OnRelevancyOwnerInvalidatedRelevantPropertiesCache();

	// What the balance reads stands together.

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
	/** HasAuthority of the building. */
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
	/** The one that asks it. */
	TWeakObjectPtr<UQPPowerCircuit> mCircuit;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
	TWeakObjectPtr<UObject> mReplicationRelevancyOwner;
	FDelegateHandle mRelevancyOwnerHandle;
};
