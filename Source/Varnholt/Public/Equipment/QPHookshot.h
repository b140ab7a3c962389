#pragma once

#include "Equipment/QPEquipment.h"
#include "QPHookshot.generated.h"

class UAkComponent;

/**
 * Throws a hook where the player looks, and pulls the player there. The second mouse button lets go.
 *
 * The player's movement throws and pulls in its steps (QPCharacterMovementTools.cpp), on the player's machine and on the server alike.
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
	void DisableEquipment() override { WireDetach(); }
	void Tick(float dt) override;

	/** For the player at this machine. They take effect with the next step. */
	UFUNCTION(BlueprintCallable)
	void OnPrimaryFirePressed() { mWantsHook = mThrowsAnew = true; }
	UFUNCTION(BlueprintCallable)
	void OnSecondaryFirePressed() { WireDetach(); }
	UFUNCTION(BlueprintCallable)
	void WireDetach() { mWantsHook = false; }

	// Only the player's movement calls these.

	/** Before each step of the player's own: whether the hook is to hold during it. Between two throws it lets go for one step. */
	bool ShouldHold(bool wasHolding);
	float GetMaxHookDistance() const { return mMaxHookDistance; }
	float GetAccelRate() const { return mAccelRate; }
	float GetBrakeAccelRate() const { return mBrakeAccelRate; }

	UFUNCTION(BlueprintImplementableEvent)
	void OnFire(bool attachedToSomething, const FHitResult& hitResult);
	UFUNCTION(BlueprintImplementableEvent)
	void OnWireDetach();
	UFUNCTION(BlueprintImplementableEvent)
	void OwnerLanded(const FHitResult& hit);

	/** While the player flies, the sound comes from ahead. */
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
	/** Towards the hook, and against whatever leads elsewhere; a second. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mAccelRate = 3000.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mBrakeAccelRate = 1000.f;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UAkComponent> mHookshotAudio;
	double mAudioSourceDistance = 0;
	bool mWantsHook = false;
	bool mThrowsAnew = false;
};
