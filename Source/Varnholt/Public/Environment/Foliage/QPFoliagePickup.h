#pragma once

#include "Engine/TimerHandle.h"
#include "Environment/Foliage/QPFoliageRecords.h"
#include "GameFramework/Actor.h"
#include "Character/QPUseableInterface.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPFoliagePickup.generated.h"

class UHierarchicalInstancedStaticMeshComponent;
class UQPFoliageResourceUserData;
class UStaticMesh;
enum class EOutlineColor : uint8;
struct FInputActionValue;

/** How far a player with a gamepad is with switching automatic picking on or off. */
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

/**
 * Plants are no actors. Each player has one of these, which stands in for the plant that the player looks at: it shows what there is to
 * pick, hears the use key, and asks the server.
 */
UCLASS()
class VARNHOLT_API AQPFoliagePickup : public AActor, public IQPUseableInterface
{
	GENERATED_BODY()
public:
	AQPFoliagePickup();
	void Tick(float dt) override;

	/** The player looks at this plant now. */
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
	/** Of a mesh that was picked there. */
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

	/** Only the owner's keys count. */
	void UpdateInput();
	void Input_Use(const FInputActionValue& actionValue);
	void Input_ToggleAutoPickup_Started(const FInputActionValue& actionValue);
	void Input_ToggleAutoPickup_Triggered(const FInputActionValue& actionValue);
	void Input_ToggleAutoPickup_Canceled(const FInputActionValue& actionValue);
	void OnAutoPickUpToggleDelayCompleted();
	void SetAutoPickupToggleUIState(EAutoPickupToggleUIState state);
	/** Unless the last time was just now. */
	void TryPickup();
	void DoPickup();
	void ShowOutline(AQPCharacterPlayer* player, EOutlineColor color);

	/** Seconds from one plant to the next while the key is held. */
	UPROPERTY(EditDefaultsOnly)
	float mPickupRepeatInterval = 0.5f;
	/** Seconds for which a player with a gamepad has to look at plants first. */
	UPROPERTY(EditDefaultsOnly)
	float mAutoPickUpToggleDelay = 0.5f;
	UPROPERTY()
	TObjectPtr<UStaticMesh> mPickupMesh;
	int32 mPickupInstance = INDEX_NONE;
	TWeakObjectPtr<UHierarchicalInstancedStaticMeshComponent> mPickupComponent;
	bool mIsUseHeld = false;
	float mNextPickupTime = 0.f;
	EAutoPickupToggleUIState mAutoPickupToggleUIState = EAutoPickupToggleUIState::Idle;
	bool mAutoPickupActive = false;
	FTimerHandle mAutoPickupToggleTimer;
	/** Whose keys it hears. */
	TWeakObjectPtr<APlayerController> mInputController;
};
