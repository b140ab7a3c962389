#pragma once

#include "Common/QPSaveInterface.h"
#include "Online/QPConditionalReplicationInterface.h"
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
 * A group of connection components that are joined by wires or hidden links.
 *
 * The circuit subsystem owns all circuits. Clients receive the ID and the values of a circuit, but not its connections. Game thread only.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPCircuit : public UObject, public IQPSaveInterface, public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	int32 GetCircuitID() const { return mCircuitID; }
	/**
	 * Index of the group that contains this circuit and all circuits joined to it by switches. See AQPCircuitSubsystem::GetCircuitGroup.
	 */
	int32 GetCircuitGroupID() const { return mCircuitGroupID; }
	/** Contains null for removed connections until the array is compacted. */
	const TArray<TObjectPtr<UQPCircuitConnectionComponent>>& GetComponents() const { return mComponents; }
	int32 GetNumComponents() const { return mComponents.Num() - mNumGaps; }

	/** Requests a call of OnCircuitChanged in the next tick of the subsystem. */
	void MarkAsChanged();
	/** Requests a check in the next tick whether all connections are still linked. If not, the circuit is split. */
	void MarkForFullRebuild();

	/** Adds or removes a player who has a building of this circuit open. Only these players receive the circuit's values. */
	void RegisterInteractingPlayer(AQPCharacterPlayer* player);
	void UnregisterInteractingPlayer(AQPCharacterPlayer* player);

	// Overridden by subclasses

	/** Returns true if the circuit has no effect, for example because it only consists of poles. The subsystem then removes it. */
	virtual bool IsTrivial() const;
	virtual void OnRemoved() {}
	virtual void TickCircuit(float deltaTime) {}
	/** Called after connections were added or removed. */
	virtual void OnCircuitChanged() {}
	/** Called for connections with only one link. Returns false if the whole circuit has to be updated. */
	virtual bool OnLeafJoined(UQPCircuitConnectionComponent* component) { return false; }
	virtual bool OnLeafLeft(UQPCircuitConnectionComponent* component) { return false; }
	/** Creates a circuit for connections that were cut off from this one, and copies the state of this circuit. */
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
	/** Removed connections become null until the array is compacted, because each connection stores its index. */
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
	/** Group that CreateCircuitGroup has returned. Kept, because it is used again whenever the groups are rebuilt. */
	UPROPERTY()
	TObjectPtr<UQPCircuitGroup> mOwnGroup;
	bool mNeedFullRebuild = true;
	bool mHasChanged = false;
};

/** Circuits that share their power, because the switches between them are on. Server only. */
UCLASS(Abstract)
class VARNHOLT_API UQPCircuitGroup : public UObject
{
	GENERATED_BODY()
public:
	virtual void PushCircuit(UQPCircuit* circuit) {}
	/** Removes all circuits from the group, and makes it as good as new. */
	virtual void Reset() {}
	/** Returns true if the group has turned off a switch. The groups are then rebuilt, and this function is called again. */
	virtual bool PreTickCircuitGroup(float deltaTime) { return false; }
	virtual void TickCircuitGroup(float deltaTime) {}
	/** Called for each active circuit bridge (such as a power switch) that joins circuits of this group. */
	virtual void VisitCircuitBridge(AQPBuildableCircuitBridge* circuitBridge) {}
	virtual void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos, float indent) {}
};
