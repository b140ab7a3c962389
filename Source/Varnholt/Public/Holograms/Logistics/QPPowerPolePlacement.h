#pragma once

#include "CoreMinimal.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildableWire.h"
#include "Templates/Function.h"
#include "QPPowerPolePlacement.generated.h"

class AQPBuildableHologram;
class AQPWireHologram;
class UQPCircuitConnectionComponent;
class UQPRecipe;
class UStaticMeshComponent;
struct FHitResult;

/**
 * Placement of standing poles and wall poles. They can be placed into an existing wire, and can replace other poles.
 *
 * In an existing wire, the first click selects the wire, and the second click places the pole. Two new wires then replace the old one.
 */
USTRUCT()
struct VARNHOLT_API FQPPowerPolePlacement
{
	GENERATED_BODY()

	/** Finds the pole's connections, and makes wires valid targets for the aim. */
	void Initialize(AQPBuildableHologram& pole);
	/** Spawns the previews of the two new wires. Does nothing if the pole's preview belongs to another preview. */
	void SpawnWires(
		AQPBuildableHologram& pole, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation);

	/** Places the pole so that its connection lies on the wire, near inout_location. Returns false if this is impossible. */
	bool AlignWithWire(const AQPBuildableWire* wire, FVector& inout_location, FRotator& out_rotation) const;
	/** Snaps the pole into the targeted wire. Calls onNewWire if the wire has changed. Returns false if there is none. */
	bool TrySnapToWire(AQPBuildableHologram& pole, const FHitResult& hitResult, TFunctionRef<void()> onNewWire);
	/** Snaps to the targeted pole to replace it. Returns false if both poles have the same class or different GetPowerPoleType(). */
	bool TryUpgrade(AQPBuildableHologram& pole, const FHitResult& hitResult);
	bool CanTakePlaceOf(const AQPBuildableHologram& pole, const AActor* other) const;
	/** Called when the player clicks. Returns true if the pole can be built now. */
	bool TakeBuildStep(AQPBuildableHologram& pole, bool isInputFromARelease);
	/** Moves the previews of the two new wires together with the pole. */
	void MoveWires() const;
	/** Rotates the marker mesh of the connection, so that it faces the player. */
	void FaceViewer(const FHitResult& hitResult) const;
	/** Cancels placing the pole into a wire, and enables the collision of this wire again. */
	void Reset(const AQPBuildableHologram& pole);
	/** Called when the player does not aim at anything on which the pole can be placed. */
	void LoseAim(const AQPBuildableHologram& pole);

	bool IsSplitting() const { return IsValid(mSnapWire.Get()); }
	/** Returns true once the player has selected the wire. */
	bool IsWireTaken() const { return mWireSplitStep != 0; }
	/** Returns true while the player aims at a wire, but has not selected it yet. */
	bool IsFloating() const { return IsSplitting() && !IsWireTaken(); }
	/** Returns a larger range for the build gun, in cm, after a wire between power towers was selected. Otherwise -1. */
	float GetRange(const AQPBuildableHologram& pole) const;

	// Server

	/** Connects the new wires to the ends of the old wire. The ends in the client's message are not trusted. */
	void FinishMessage(const AQPBuildableHologram& pole);
	/** Prevents the construction of the pole if the old wire is gone or cannot be dismantled. */
	void CheckWire(AQPBuildableHologram& pole) const;
	/** Replaces the old wire with the new ones. */
	void PartWire(const AQPBuildableHologram& preview, const AActor* pole, const TArray<AActor*>& newWires) const;

	/** The pole's connection for new wires */
	UPROPERTY(NotReplicated)
	TObjectPtr<UQPCircuitConnectionComponent> mSnapConnection;
	/** Connection for wires between power towers, or null */
	UPROPERTY(NotReplicated)
	TObjectPtr<UQPCircuitConnectionComponent> mPowerTowerSnapConnection;
	UPROPERTY(NotReplicated)
	TObjectPtr<UStaticMeshComponent> mPowerConnectionMesh;
	/** Wire into which the pole is placed, or null */
	UPROPERTY()
	TObjectPtr<AQPBuildableWire> mSnapWire;
	/** Pole that is replaced, or null */
	UPROPERTY()
	TObjectPtr<AQPBuildablePowerPole> mUpgradeTarget;
	UPROPERTY(NotReplicated)
	TObjectPtr<AQPWireHologram> mWireHologramIn;
	UPROPERTY(NotReplicated)
	TObjectPtr<AQPWireHologram> mWireHologramOut;

private:
	bool IsWireFree() const;
	/** Returns true if exactly the two new wires will be built with the pole. False if the content has no recipe for them. */
	bool HasNewWires(const AQPBuildableHologram& pole) const;
	/** Returns the pole's connection for a new wire to wireEnd. This is mPowerTowerSnapConnection if wireEnd belongs to a power tower. */
	UQPCircuitConnectionComponent* GetPoleConnectionFor(const UQPCircuitConnectionComponent* wireEnd) const;
	/** Returns the previews of the new wires, if there are any. [0] leads to connection 0 of mSnapWire, [1] to connection 1. */
	TArray<AQPWireHologram*, TInlineAllocator<2>> GetWires() const;
	void FastenWires() const;
	/** 0: no wire is selected. 1: the wire is selected. 2: the location of the pole is selected, too. */
	uint8 mWireSplitStep = 0;
};
