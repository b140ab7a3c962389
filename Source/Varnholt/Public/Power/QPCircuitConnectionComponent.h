#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "Templates/SubclassOf.h"
#include "QPCircuitConnectionComponent.generated.h"

class AQPBuildableWire;
class UQPCircuit;
class UQPCircuitConnectionComponent;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnCircuitConnectionChanged, UQPCircuitConnectionComponent*);

/**
 * Component to which wires are attached. Hidden links join two connections without a wire.
 *
 * The component stores its own wires and links, and reports changes to the circuit subsystem, which combines connections into circuits.
 * Game thread, but factory workers may read the circuit.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPCircuitConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	UQPCircuitConnectionComponent();

	void OnComponentDestroyed(bool destroyingHierarchy) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Transient connections and their links are not saved. Their owners create them again after loading. */
	bool ShouldSave_Implementation() const override { return !HasAnyFlags(RF_Transient); }
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	int32 GetCircuitID() const { return mCircuitID; }
	/** 1 if the connection belongs to a circuit, otherwise 0. */
	UFUNCTION(BlueprintPure)
	int32 IsConnected() const { return mCircuitID != INDEX_NONE; }
	TSubclassOf<UQPCircuit> GetCircuitType() const { return mCircuitType; }
	UFUNCTION(BlueprintPure)
	int32 GetMaxNumConnections() const { return mMaxNumConnectionLinks; }
	UFUNCTION(BlueprintPure)
	int32 GetNumConnections() const { return mNumWiresConnected; }
	UFUNCTION(BlueprintPure)
	int32 GetNumFreeConnections() const { return mMaxNumConnectionLinks - mNumWiresConnected; }
	UFUNCTION(BlueprintPure)
	int32 GetNumHiddenConnections() const { return mHiddenConnections.Num(); }
	UFUNCTION(BlueprintPure)
	float GetConnectionDistanceBias() const { return mConnectionDistanceBias; }
	UFUNCTION(BlueprintPure)
	TArray<FVector> GetWireConnectionLocations() const { return mWireConnectionLocations; }
	UFUNCTION(BlueprintPure)
	bool IsHidden() const { return mIsHiddenConnection; }
	UFUNCTION(BlueprintCallable)
	void SetIsHidden(bool isHidden) { mIsHiddenConnection = isHidden; }

	// Functions with an array parameter append to this array.

	void GetWires(TArray<AQPBuildableWire*>& out_wires) const;
	void GetHiddenConnections(TArray<UQPCircuitConnectionComponent*>& out_connections) const;
	/** Appends the connections at the other ends of the wires. */
	void GetConnections(TArray<UQPCircuitConnectionComponent*>& out_connections) const;
	UFUNCTION(BlueprintPure)
	bool HasHiddenConnection(UQPCircuitConnectionComponent* other) const { return mHiddenConnections.Contains(other); }

	/** Called by the wire. The wire also informs the circuit subsystem. */
	void AddConnection(AQPBuildableWire* wire);
	void RemoveConnection(AQPBuildableWire* wire);
	/** Adds or removes a hidden connection in both components, and informs the subsystem. */
	UFUNCTION(BlueprintCallable)
	void AddHiddenConnection(UQPCircuitConnectionComponent* other);
	UFUNCTION(BlueprintCallable)
	void RemoveHiddenConnection(UQPCircuitConnectionComponent* other);
	void ClearHiddenConnections();

	/** Called by the circuits and their subsystem. Server only. */
	void SetCircuitID(int32 circuitID);
	/** Server: sends the circuit's values to players who have the building's window open. */
	void ShowCircuitToUsers() { mShowsCircuitToUsers = true; }
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnCircuitIDChanged();

	FString GetDebugName() const;

	/** Broadcast after a wire was attached or removed. */
	FOnCircuitConnectionChanged mOnConnectionChanged;

protected:
	/** Called on the server and on clients. */
	virtual void OnCircuitIDChanged() {}
	UFUNCTION()
	void OnRep_CircuitIDChanged();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCircuit> mCircuitType;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumConnectionLinks = 1;
	/** True if players cannot attach wires. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsHiddenConnection = false;
	/** Added to the distance when a wire searches for the nearest connection, in cm. Wires prefer connections with negative values. */
	UPROPERTY(EditDefaultsOnly)
	float mConnectionDistanceBias = 0;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TArray<TObjectPtr<AQPBuildableWire>> mWires;
	UPROPERTY(VisibleInstanceOnly, Replicated)
	uint8 mNumWiresConnected = 0;
	UPROPERTY(EditInstanceOnly, SaveGame)
	TArray<TObjectPtr<UQPCircuitConnectionComponent>> mHiddenConnections;
	/** Attachment points for wires, relative to the component. If there are none, wires end at the component itself. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mWireConnectionLocations;
	UPROPERTY(VisibleInstanceOnly, ReplicatedUsing = OnRep_CircuitIDChanged)
	int32 mCircuitID = INDEX_NONE;

private:
	friend class AQPCircuitSubsystem;
	friend class UQPCircuit;

	void OnWiresChanged();
	/** Sends players who use the building updates of its current circuit instead of the former one. */
	void TakeUsersAlong(int32 formerCircuitID) const;

	int32 mIndexInCircuit = INDEX_NONE;
	uint32 mLastWalk = 0;
	bool mShowsCircuitToUsers = false;
};
