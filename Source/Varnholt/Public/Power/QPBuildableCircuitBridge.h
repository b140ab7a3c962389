#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableCircuitBridge.generated.h"

class UQPCircuitConnectionComponent;
class UQPCircuitGroup;
class UQPPowerCircuitGroup;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCircuitsChanged);

/** Connects two circuits. While the bridge is active, the two circuits share their power as one group, but remain separate circuits. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableCircuitBridge : public AQPBuildable
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	UQPCircuitConnectionComponent* GetConnection0() const { return mConnections[0]; }
	UFUNCTION(BlueprintPure)
	UQPCircuitConnectionComponent* GetConnection1() const { return mConnections[1]; }
	UFUNCTION(BlueprintPure)
	int32 GetCircuitID0() const;
	UFUNCTION(BlueprintPure)
	int32 GetCircuitID1() const;
	/** Returns true if each of the two connections belongs to a circuit. */
	bool IsBridgeConnected() const { return mIsBridgeConnected; }
	void CalculateBridgeConnected();

	virtual bool IsBridgeActive() const { return true; }
	/** Called by the circuit subsystem after circuits have changed. */
	virtual void OnCircuitsRebuilt() { CalculateBridgeConnected(); }
	/**
	 * Called by the circuit subsystem after it has rebuilt the circuit groups. An active bridge receives its group through
	 * AcceptCircuitGroup.
	 */
	void OnCircuitGroupCreated();
	virtual void AcceptCircuitGroup(UQPCircuitGroup* circuitGroup) {}
	virtual void AcceptCircuitGroup(UQPPowerCircuitGroup* circuitGroup) {}

	/** Server: broadcast after the circuit groups were rebuilt. */
	UPROPERTY(BlueprintAssignable)
	FOnCircuitsChanged mOnCircuitsChanged;

protected:
	UFUNCTION()
	virtual void OnRep_IsBridgeConnected() {}
	/** Requests a rebuild of the circuit groups. Does nothing on clients. */
	void TellSubsystemOfChange() const;

	UPROPERTY(ReplicatedUsing = OnRep_IsBridgeConnected)
	bool mIsBridgeConnected = false;
	/** Contains exactly two connections after BeginPlay. */
	UPROPERTY()
	TArray<TObjectPtr<UQPCircuitConnectionComponent>> mConnections;
};
