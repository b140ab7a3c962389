#pragma once

#include "Online/QPConditionalReplicationInterface.h"
#include "Saving/QPSaveInterface.h"
#include "UObject/Object.h"
#include "QPCircuit.generated.h"

class AQPBuildableCircuitBridge;
class AQPCharacterPlayer;
class AQPCircuitSubsystem;
class UCanvas;
class UQPCircuitConnectionComponent;
class UQPCircuitGroup;
class FDebugDisplayInfo;

/**
 * All connections that hang together, by wires or by hidden links.
 *
 * Belongs to the circuit subsystem, which makes, joins, cuts and removes circuits. Clients know a circuit's number and values, not its
 * connections. Game thread.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPCircuit : public UObject, public IQPSaveInterface, public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	int32 GetCircuitID() const { return mCircuitID; }
	/** The circuits that switches join with this one: an index into the subsystem's groups. */
	int32 GetCircuitGroupID() const { return mCircuitGroupID; }
	/** Null where a connection has left since the last tick of the subsystem. */
	const TArray<TObjectPtr<UQPCircuitConnectionComponent>>& GetComponents() const { return mComponents; }
	int32 GetNumComponents() const { return mComponents.Num() - mNumGaps; }

	/** The next tick calls OnCircuitChanged. */
	void MarkAsChanged();
	/** The next tick looks whether everything still hangs together. */
	void MarkForFullRebuild();

	/** Who looks at a building of the circuit sees all its values. */
	void RegisterInteractingPlayer(AQPCharacterPlayer* player);
	void UnregisterInteractingPlayer(AQPCharacterPlayer* player);

	// For the kinds of circuits.

	/** Nothing happens in it: the subsystem drops it. */
	virtual bool IsTrivial() const;
	virtual void OnRemoved() {}
	virtual void TickCircuit(float deltaTime) {}
	/** Connections have come or gone. */
	virtual void OnCircuitChanged() {}
	/**
	 * One that hangs on the others by a single link has come or gone: whoever changes his pole every few seconds shall not cost a look at
	 * all of them. False when OnCircuitChanged has to look after all.
	 */
	virtual bool OnLeafJoined(UQPCircuitConnectionComponent* component) { return false; }
	virtual bool OnLeafLeft(UQPCircuitConnectionComponent* component) { return false; }
	/** A new circuit of the same kind and state, for a part that was cut off. */
	virtual UQPCircuit* SplitCircuit(AQPCircuitSubsystem* subsystem) const { return nullptr; }
	virtual UQPCircuitGroup* CreateCircuitGroup(AQPCircuitSubsystem* subsystem) const { return nullptr; }
	virtual void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos, float indent);
	void Debug_LogState() const;

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override {}
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;

	bool IsSupportedForNetworking() const override { return true; }
	bool IsNameStableForNetworking() const override { return false; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;
	UWorld* GetWorld() const override;
	void BeginDestroy() override;

protected:
	AQPCircuitSubsystem* GetOwningCircuitSubsystem() const;
	bool HasAuthority() const;

	UPROPERTY(SaveGame, Replicated)
	int32 mCircuitID = INDEX_NONE;
	/** Each knows its index. Those that leave become null until the next rebuild, so that leaving costs the same in any circuit. */
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPCircuitConnectionComponent>> mComponents;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;

private:
	friend class AQPCircuitSubsystem;

	void AddComponent(UQPCircuitConnectionComponent* component);
	void LeaveGap(UQPCircuitConnectionComponent* component);
	void CloseGaps();

	UPROPERTY()
	TArray<TObjectPtr<AQPCharacterPlayer>> mInteractingPlayers;
	int32 mNumGaps = 0;
	int32 mCircuitGroupID = INDEX_NONE;
	bool mNeedFullRebuild = true;
	bool mHasChanged = false;
};

/** Circuits that work as one, since switches between them are on. Made anew whenever that changes; server only. */
UCLASS(Abstract)
class VARNHOLT_API UQPCircuitGroup : public UObject
{
	GENERATED_BODY()
public:
	virtual void PushCircuit(UQPCircuit* circuit) {}
	/** Lets go of the circuits. */
	virtual void Reset() {}
	/** True when it has turned a switch: the groups are then made anew, and asked again. */
	virtual bool PreTickCircuitGroup(float deltaTime) { return false; }
	virtual void TickCircuitGroup(float deltaTime) {}
	/** For each switch that is on inside the group. */
	virtual void VisitCircuitBridge(AQPBuildableCircuitBridge* circuitBridge) {}
	virtual void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos, float indent) {}
};
