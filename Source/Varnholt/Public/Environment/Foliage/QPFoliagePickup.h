#pragma once

#include "Common/QPUseableInterface.h"
#include "Engine/TimerHandle.h"
#include "Environment/Foliage/QPFoliageRecords.h"
#include "GameFramework/Actor.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPFoliagePickup.generated.h"

class UHierarchicalInstancedStaticMeshComponent;
class UQPFoliageResourceUserData;
class UStaticMesh;
enum class EOutlineColor : uint8;
struct FInputActionValue;

/** State of the gamepad prompt that switches automatic pickup on or off. */
UENUM(BlueprintType)
enum class EAutoPickupToggleUIState : uint8
{
	Idle,
	TogglingOnPossible,
	TogglingOn,
	TogglingOffPossible,
	TogglingOff
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FAutoPickupToggleDelegate, bool, AutoPickupActive);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FAutoPickupToggleUIStateDelegate, EAutoPickupToggleUIState, State);

/** Represents the plant that a player looks at, because plants are not actors. One per player. Handles the use key. */
UCLASS()
class VARNHOLT_API AQPFoliagePickup : public AActor, public IQPUseableInterface
{
	GENERATED_BODY()
public:
	AQPFoliagePickup();
	void Tick(float dt) override;

	/** Called when the player looks at another plant. */
	void SetPickupData(UHierarchicalInstancedStaticMeshComponent* component, int32 instance, AQPCharacterPlayer* player);
	UFUNCTION(BlueprintPure)
	bool CanPickUpFoliageCurrently() const;
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwnerCharacter() const;
	UHierarchicalInstancedStaticMeshComponent* GetPickupComponent() const { return mPickupComponent.Get(); }
	int32 GetPickupInstance() const { return mPickupInstance; }
	UFUNCTION(BlueprintCallable)
	void ToggleAutoPickUp();

	UFUNCTION(Server, Reliable)
	void Server_PickUpFoliage(AQPCharacterPlayer* character, const FFoliageInstanceStableId& stableId, const FVector& location);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void PlayPickupEffect(const UQPFoliageResourceUserData* userData, const FVector& atLocation);

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;

	UPROPERTY(BlueprintAssignable)
	FAutoPickupToggleDelegate mOnAutoPickupToggled;
	UPROPERTY(BlueprintAssignable)
	FAutoPickupToggleUIStateDelegate mOnAutoPickupToggleUIStateChanged;

private:
	UFUNCTION(NetMulticast, Unreliable)
	void BroadcastPickup(UStaticMesh* staticMesh, const FVector& location);

	/** Enables input for the owner if it is locally controlled, and disables input for the previous owner. */
	void UpdateInput();
	void Input_Use(const FInputActionValue& actionValue);
	void Input_ToggleAutoPickup_Started(const FInputActionValue& actionValue);
	void Input_ToggleAutoPickup_Triggered(const FInputActionValue& actionValue);
	void Input_ToggleAutoPickup_Canceled(const FInputActionValue& actionValue);
	void OnAutoPickUpToggleDelayCompleted();
	void SetAutoPickupToggleUIState(EAutoPickupToggleUIState state);
	/** Does nothing if the last pickup was less than mPickupRepeatInterval ago. */
	void TryPickup();
	void DoPickup();
	void ShowOutline(AQPCharacterPlayer* player, EOutlineColor color);

	/** Time between two pickups while the key is held, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mPickupRepeatInterval = 0.5f;
	/** Time in seconds for which a gamepad player has to look at a plant before the hint about automatic pickup appears. */
	UPROPERTY(EditDefaultsOnly)
	float mAutoPickUpToggleDelay = 0.5f;
	UPROPERTY()
	TObjectPtr<UStaticMesh> mPickupMesh;
	int32 mPickupInstance = INDEX_NONE;
	TWeakObjectPtr<UHierarchicalInstancedStaticMeshComponent> mPickupComponent;
	bool mIsUseHeld = false;
	double mNextPickupTime = 0.;
	EAutoPickupToggleUIState mAutoPickupToggleUIState = EAutoPickupToggleUIState::Idle;
	bool mAutoPickupActive = false;
	FTimerHandle mAutoPickupToggleTimer;
	/** Controller whose input is enabled for this actor. */
	TWeakObjectPtr<APlayerController> mInputController;
};
