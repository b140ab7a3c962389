#pragma once

#include "Equipment/QPEquipment.h"
#include "QPHookshot.generated.h"

class UAkComponent;

/**
 * Throws a hook in the direction of the view, and pulls the player to the hook. The second mouse button releases the hook.
 *
 * The player's movement component throws and pulls in its steps (QPCharacterMovementTools.cpp), on the player's computer and on the server.
 */
UCLASS()
class VARNHOLT_API AQPHookshot : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPHookshot();
	void BeginPlay() override;
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void DisableEquipment() override;
	void Tick(float dt) override;

	/** Called when the local player presses the fire key. The movement component throws the hook in its next step. */
	UFUNCTION(BlueprintCallable)
	void OnPrimaryFirePressed() { mIsThrowDue = true; }
	UFUNCTION(BlueprintCallable)
	void OnSecondaryFirePressed() { WireDetach(); }
	UFUNCTION(BlueprintCallable)
	void WireDetach() { mWantsHook = mIsThrowDue = false; }

	// Called by the player's movement component only

	/** Returns true while the hook should be out. If the player throws it again, returns false once, to release the old hook. */
	bool ShouldHold(bool wasHolding);
	void OnThrown(bool holds, const FHitResult& hit);
	/** Called in each step without a hook. Calls OnWireDetach if the hook was out before. */
	void OnReleased();
	float GetMaxHookDistance() const { return mMaxHookDistance; }
	float GetAccelRate() const { return mAccelRate; }
	float GetBrakeAccelRate() const { return mBrakeAccelRate; }

	UFUNCTION(BlueprintImplementableEvent)
	void OnFire(bool attachedToSomething, const FHitResult& hitResult);
	UFUNCTION(BlueprintImplementableEvent)
	void OnWireDetach();
	UFUNCTION(BlueprintImplementableEvent)
	void OwnerLanded(const FHitResult& hit);

	/** Attaches the source of the hookshot's sound to the player. RestoreAudioSourceToOriginalLocation moves it back to the hookshot. */
	UFUNCTION(BlueprintCallable)
	void MoveAudioSourceInFrontOfPlayer();
	UFUNCTION(BlueprintCallable)
	void RestoreAudioSourceToOriginalLocation();

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;
	UFUNCTION()
	void OnOwnerLanded(const FHitResult& hit) { OwnerLanded(hit); }

private:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMaxHookDistance = 5000.f;
	/** Acceleration towards the hook, in cm/s². */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mAccelRate = 3000.f;
	/** Acceleration that brakes sideways movement, in cm/s². */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mBrakeAccelRate = 1000.f;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UAkComponent> mHookshotAudio;
	double mAudioSourceDistance = 0;
	bool mWantsHook = false;
	/** True from a press of the fire key until the hook is thrown. */
	bool mIsThrowDue = false;
	/** True from OnFire with a hit until OnWireDetach. */
	bool mHasHook = false;
};
