#pragma once

#include "Equipment/QPEquipment.h"
#include "QPEquipmentZipline.generated.h"

class AQPBuildableWire;
class UParticleSystem;
class UQPNoise;
struct FWireInstance;

/**
 * Grabs power wires and glides along them. The player grabs a wire by holding the first mouse button, or by pressing the second one.
 * Pressing the second button again releases the wire.
 *
 * The player's movement component grabs, glides and releases in its steps (QPCharacterMovementZipline.cpp), on the player's computer and on
 * the server. Other computers only show the player's movement.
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
	/** Sets whether the player wants to grab a wire. Called on the player's computer, which informs all others. */
	UFUNCTION(BlueprintCallable)
	void SetWantsToGrab(bool wantsToGrab);

	// Called by the player's movement component only

	/** Server: applies the value that a remote player's computer has sent with a movement step. */
	void OnPlayerWantsToGrab(bool wantsToGrab);
	/** Starts or stops effects and noises. Does nothing if the value is the same as before. */
	void SetIsGliding(bool isGliding);
	/** Returns the first wire ahead that can be grabbed, or null. out_strand is the part that was hit. */
	const AQPBuildableWire* FindWire(const FVector& eyes, const FVector& view, const FWireInstance*& out_strand) const;
	/** Returns false if the wire is too steep. */
	bool CanGrab(const AActor* wire, const FVector& pointA, const FVector& pointB) const;
	float GetJumpLaunchVelocity() const { return mZiplineJumpLaunchVelocity; }
	float GetReattachCooldown() const { return mZiplineReattachCooldown; }
	UFUNCTION(BlueprintNativeEvent)
	void PlayZiplineEffects(const FVector& location);
	virtual void PlayZiplineEffects_Implementation(const FVector& location);
	UFUNCTION(BlueprintImplementableEvent)
	void OnZiplineSprintStatusChanged(bool isSprinting);

	// Called on the server and all clients

	UFUNCTION(BlueprintImplementableEvent)
	void OnWantToGrabChanged(bool wantsToGrab);
	UFUNCTION(BlueprintImplementableEvent)
	void StartZiplineEffects();
	UFUNCTION(BlueprintImplementableEvent)
	void StopZiplineEffects();
	/** Called on the player's computer when the player leaves the wire. Blueprints can call SetWantsToGrab here to grab the next one. */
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
	/** Speed of a player who jumps off the wire, in cm/s. The player gets this speed both forward and upward. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineJumpLaunchVelocity = 600.f;
	/** Sine of the steepest angle of a wire that the player can grab. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxZiplineAngle = 0.95f;
	/** Distance from the eyes to the start of the area in which wires are searched, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mTraceStartOffset = 300.f;
	/** Length of the area in which wires are searched, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mTraceDistance = 500.f;
	/** Radius of the area in which wires are searched, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mTraceRadius = 70.f;
	/** True to draw the area in which wires are searched, for debugging. */
	UPROPERTY(EditDefaultsOnly)
	bool mVisualizeTraceDistance = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mActiveNoise;
	/** Seconds between two noises while gliding. */
	UPROPERTY(EditDefaultsOnly)
	float mActiveNoiseFrequency = 0.2f;
	/** Seconds after releasing a wire until the next one can be grabbed. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineReattachCooldown = 1.f;
	UPROPERTY(ReplicatedUsing = OnRep_WantToGrab)
	bool mWantToGrab = false;
	FTimerHandle mActiveNoiseTimer;
	bool mIsGliding = false;
};
