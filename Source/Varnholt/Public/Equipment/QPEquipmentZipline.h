#pragma once

#include "Equipment/QPEquipment.h"
#include "QPEquipmentZipline.generated.h"

class AQPBuildableWire;
class UParticleSystem;
class UQPNoise;
struct FWireInstance;

/**
 * Holds on to power wires and glides along them: while the first mouse button is held, or from one press of the second to the next.
 *
 * The player's movement grabs, glides and lets go in its steps (QPCharacterMovementZipline.cpp), on the player's machine and on the server
 * alike. The others see where the player goes.
 */
UCLASS()
class VARNHOLT_API AQPEquipmentZipline : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPEquipmentZipline();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void UnEquip() override;
	void OnCharacterMovementModeChanged(
		EMovementMode previousMode, uint8 previousCustomMode, EMovementMode newMode, uint8 newCustomMode) override;

	UFUNCTION(BlueprintPure)
	bool GetWantToGrab() const { return mWantToGrab; }
	/** On the player's own machine. The others hear of it. */
	UFUNCTION(BlueprintCallable)
	void SetWantsToGrab(bool wantsToGrab);

	// Only the player's movement calls these.

	/** Server: what the steps of a player elsewhere say. */
	void OnPlayerWantsToGrab(bool wantsToGrab);
	/** The first strand ahead of these eyes that can be held. Null for none. */
	const AQPBuildableWire* FindWire(const FVector& eyes, const FVector& view, const FWireInstance*& out_strand) const;
	/** Not when it is too steep. */
	bool CanGrab(const AActor* wire, const FVector& pointA, const FVector& pointB) const;
	float GetJumpLaunchVelocity() const { return mZiplineJumpLaunchVelocity; }
	float GetReattachCooldown() const { return mZiplineReattachCooldown; }
	UFUNCTION(BlueprintNativeEvent)
	void PlayZiplineEffects(const FVector& location);
	virtual void PlayZiplineEffects_Implementation(const FVector& location);
	UFUNCTION(BlueprintImplementableEvent)
	void OnZiplineSprintStatusChanged(bool isSprinting);

	// On every machine.

	UFUNCTION(BlueprintImplementableEvent)
	void OnWantToGrabChanged(bool wantsToGrab);
	UFUNCTION(BlueprintImplementableEvent)
	void StartZiplineEffects();
	UFUNCTION(BlueprintImplementableEvent)
	void StopZiplineEffects();
	/** On the player's own machine, which may let go of the key for content that wants a new press. */
	UFUNCTION(BlueprintImplementableEvent)
	void ReapplyWantsToGrabAfterZiplineEnd(bool wantsToGrab);

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

private:
	UFUNCTION()
	void OnRep_WantToGrab() { OnWantToGrabChanged(mWantToGrab); }
	void MakeActiveNoise();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mZiplineParticle;
	/** How fast whoever jumps off flies up and ahead. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineJumpLaunchVelocity = 600.f;
	/** The sine of the steepest slope. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxZiplineAngle = 0.95f;
	/** Ahead of the eyes it looks for wires from there on, so far, and so wide. */
	UPROPERTY(EditDefaultsOnly)
	float mTraceStartOffset = 300.f;
	UPROPERTY(EditDefaultsOnly)
	float mTraceDistance = 500.f;
	UPROPERTY(EditDefaultsOnly)
	float mTraceRadius = 70.f;
	/** Shows that, for whoever sets it up. */
	UPROPERTY(EditDefaultsOnly)
	bool mVisualizeTraceDistance = false;
	/** While gliding, and how often, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mActiveNoise;
	UPROPERTY(EditDefaultsOnly)
	float mActiveNoiseFrequency = 0.2f;
	/** Seconds after letting go. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineReattachCooldown = 1.f;
	UPROPERTY(ReplicatedUsing = OnRep_WantToGrab)
	bool mWantToGrab = false;
	FTimerHandle mActiveNoiseTimer;
};
