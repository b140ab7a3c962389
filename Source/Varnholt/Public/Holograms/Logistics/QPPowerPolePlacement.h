#pragma once

#include "CoreMinimal.h"
#include "Templates/Function.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildableWire.h"
#include "QPPowerPolePlacement.generated.h"

class AQPBuildableHologram;
class AQPWireHologram;
class UQPCircuitConnectionComponent;
class UQPRecipe;
class UStaticMeshComponent;
struct FHitResult;

/**
 * What the previews of standing poles and of those on walls have in common: they go into wires that hang there, and take the place of
 * other poles.
 *
 * The first click chooses the wire, the second says where the pole stands. Two new wires then lead from the ends of the old one to the
 * pole. Their previews are children of the pole's.
 */
USTRUCT()
struct VARNHOLT_API FQPPowerPolePlacement
{
	GENERATED_BODY()

	/** Finds out where the pole takes wires, and lets players aim it at them. */
	void Initialize(AQPBuildableHologram& pole);
	/** Only for poles that are not part of another preview. */
	void SpawnWires(
		AQPBuildableHologram& pole, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation);

	/** Puts the pole's connection onto the line of a wire, near a location. False for wires that do not fit. */
	bool AlignWithWire(const AQPBuildableWire* wire, FVector& inout_location, FRotator& out_rotation) const;
	/** Whether the pole goes into the wire under the aim. Says so when it is another one than before. */
	bool TrySnapToWire(AQPBuildableHologram& pole, const FHitResult& hitResult, TFunctionRef<void()> onNewWire);
	/** Another pole of the same type and another class. */
	bool TryUpgrade(AQPBuildableHologram& pole, const FHitResult& hitResult);
	bool CanTakePlaceOf(const AQPBuildableHologram& pole, const AActor* other) const;
	/** True when the pole can be built. */
	bool TakeBuildStep(AQPBuildableHologram& pole, bool isInputFromARelease);
	/** The wires follow the pole. */
	void MoveWires() const;
	/** Turns the mark of the connection to the player. */
	void FaceViewer(const FHitResult& hitResult) const;
	/** Lets go of the wire, which players may touch again. */
	void Reset(const AQPBuildableHologram& pole);
	/** The player aims at nothing that it can stand on. */
	void LoseAim(const AQPBuildableHologram& pole);

	bool IsSplitting() const { return IsValid(mSnapWire.Get()); }
	/** The wire is chosen. */
	bool IsWireTaken() const { return mWireSplitStep != 0; }
	/** It only hangs on the wire, where anything may be in its way. */
	bool IsFloating() const { return IsSplitting() && !IsWireTaken(); }
	/** How far away the player may be then; negative for as usual. */
	float GetRange(const AQPBuildableHologram& pole) const;

	// At the server.

	/** Takes the ends of the new wires from the old one, not from the message. */
	void FinishMessage(const AQPBuildableHologram& pole);
	/** Refuses the pole when the old wire may not go, if there is one. */
	void CheckWire(AQPBuildableHologram& pole) const;
	/** Puts the new wires in the old one's place. */
	void PartWire(const AQPBuildableHologram& preview, const AActor* pole, const TArray<AActor*>& newWires) const;

	/** The connection that new wires get. */
	UPROPERTY(NotReplicated)
	TObjectPtr<UQPCircuitConnectionComponent> mSnapConnection;
	/** The one for wires between towers, if there is one. */
	UPROPERTY(NotReplicated)
	TObjectPtr<UQPCircuitConnectionComponent> mPowerTowerSnapConnection;
	UPROPERTY(NotReplicated)
	TObjectPtr<UStaticMeshComponent> mPowerConnectionMesh;
	/** The old wire, or null. */
	UPROPERTY()
	TObjectPtr<AQPBuildableWire> mSnapWire;
	/** The pole whose place it takes, or null. */
	UPROPERTY()
	TObjectPtr<AQPBuildablePowerPole> mUpgradeTarget;
	UPROPERTY(NotReplicated)
	TObjectPtr<AQPWireHologram> mWireHologramIn;
	UPROPERTY(NotReplicated)
	TObjectPtr<AQPWireHologram> mWireHologramOut;

private:
	bool IsWireFree() const;
	/** The pole's connection for a wire that ends there. */
	UQPCircuitConnectionComponent* GetPoleConnectionFor(const UQPCircuitConnectionComponent* wireEnd) const;
	/** In the order of the old wire's ends. Both, or none. */
	TArray<AQPWireHologram*, TInlineAllocator<2>> GetWires() const;
	void FastenWires() const;
	/** 1: the wire is chosen. 2: the place, too. */
	uint8 mWireSplitStep = 0;
};
