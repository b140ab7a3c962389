#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableCircuitBridge.generated.h"

class UQPCircuitConnectionComponent;
class UQPCircuitGroup;
class UQPPowerCircuitGroup;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCircuitsChanged);

/** Stands between two circuits. While it is active they work as one group, though each stays a circuit of its own. */
UCLASS()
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
	/** Both sides are in a circuit. */
	bool IsBridgeConnected() const { return mIsBridgeConnected; }
	void CalculateBridgeConnected();

	virtual bool IsBridgeActive() const { return true; }
	/** For the circuit subsystem: the circuits may be others now. */
	virtual void OnCircuitsRebuilt() { CalculateBridgeConnected(); }
	/** For the circuit subsystem: the bridge meets its group. */
	void OnCircuitGroupCreated();
	virtual void AcceptCircuitGroup(UQPCircuitGroup* circuitGroup) {}
	virtual void AcceptCircuitGroup(UQPPowerCircuitGroup* circuitGroup) {}

	/** Server: the groups are new. */
	UPROPERTY(BlueprintAssignable)
	FOnCircuitsChanged mOnCircuitsChanged;

protected:
	UFUNCTION()
	virtual void OnRep_IsBridgeConnected() {}
	/** Server: the groups have to be made anew. */
	void TellSubsystemOfChange() const;

	UPROPERTY(ReplicatedUsing = OnRep_IsBridgeConnected)
	bool mIsBridgeConnected = false;
	/** Two. */
	UPROPERTY()
	TArray<TObjectPtr<UQPCircuitConnectionComponent>> mConnections;
};
