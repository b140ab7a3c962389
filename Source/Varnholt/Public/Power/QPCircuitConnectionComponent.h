#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "Templates/SubclassOf.h"
#include "QPCircuitConnectionComponent.generated.h"

class AQPBuildableWire;
class UQPCircuit;
class UQPCircuitConnectionComponent;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnCircuitConnectionChanged, UQPCircuitConnectionComponent*);

/**
 * Where wires are fastened. Hidden links join two connections without a wire.
 *
 * It keeps its own wires and links and tells the circuit subsystem, which decides what hangs together. Game thread; factory workers may
 * read the circuit.
 */
UCLASS()
class VARNHOLT_API UQPCircuitConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	UQPCircuitConnectionComponent();

	void OnComponentDestroyed(bool destroyingHierarchy) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Without transient ones, and without the links that lead to them: their owners make both anew. */
	bool ShouldSave_Implementation() const override { return !HasAnyFlags(RF_Transient); }
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	int32 GetCircuitID() const { return mCircuitID; }
	/** 1 while it is in a circuit. */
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

	// These append.

	void GetWires(TArray<AQPBuildableWire*>& out_wires) const;
	void GetHiddenConnections(TArray<UQPCircuitConnectionComponent*>& out_connections) const;
	/** The other ends of its wires. */
	void GetConnections(TArray<UQPCircuitConnectionComponent*>& out_connections) const;
	UFUNCTION(BlueprintPure)
	bool HasHiddenConnection(UQPCircuitConnectionComponent* other) const { return mHiddenConnections.Contains(other); }

	/** For the wire, which tells the subsystem. */
	void AddConnection(AQPBuildableWire* wire);
	void RemoveConnection(AQPBuildableWire* wire);
	/** Both know of it, and so does the subsystem. */
	UFUNCTION(BlueprintCallable)
	void AddHiddenConnection(UQPCircuitConnectionComponent* other);
	UFUNCTION(BlueprintCallable)
	void RemoveHiddenConnection(UQPCircuitConnectionComponent* other);
	void ClearHiddenConnections();

	/** For the subsystem. Server. */
	void SetCircuitID(int32 circuitID);
	/** From now on, those who have its building open see its circuit, whichever that is. Server. */
	void ShowCircuitToUsers() { mShowsCircuitToUsers = true; }
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnCircuitIDChanged();

	FString GetDebugName() const;

	/** A wire was fastened or taken off. */
	FOnCircuitConnectionChanged mOnConnectionChanged;

protected:
	/** Every machine. */
	virtual void OnCircuitIDChanged() {}
	UFUNCTION()
	void OnRep_CircuitIDChanged();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCircuit> mCircuitType;
	/** Wires that players may fasten. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumConnectionLinks = 1;
	/** Players fasten nothing here. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsHiddenConnection = false;
	/** Counts as so much farther away when the nearest connection is chosen. */
	UPROPERTY(EditDefaultsOnly)
	float mConnectionDistanceBias = 0;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TArray<TObjectPtr<AQPBuildableWire>> mWires;
	UPROPERTY(VisibleInstanceOnly, Replicated)
	uint8 mNumWiresConnected = 0;
	UPROPERTY(EditInstanceOnly, SaveGame)
	TArray<TObjectPtr<UQPCircuitConnectionComponent>> mHiddenConnections;
	/** Seen from the component. None: wires end at the component itself. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FVector> mWireConnectionLocations;
	UPROPERTY(VisibleInstanceOnly, ReplicatedUsing = OnRep_CircuitIDChanged)
	int32 mCircuitID = INDEX_NONE;

private:
	friend class AQPCircuitSubsystem;
	friend class UQPCircuit;

	void OnWiresChanged();
	/** They leave the former circuit and look at the present one. */
	void TakeUsersAlong(int32 formerCircuitID) const;

	/** Its place in the circuit's list. */
	int32 mIndexInCircuit = INDEX_NONE;
	uint32 mLastWalk = 0;
	bool mShowsCircuitToUsers = false;
};
