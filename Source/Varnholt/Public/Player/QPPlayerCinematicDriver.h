#pragma once

#include "Math/Rotator.h"
#include "Math/Vector.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPPlayerCinematicDriver.generated.h"

class AQPCharacterPlayer;
class AQPPlayerState;
class UQPAmmoType;
class UQPEmote;
class UQPEquipmentDescriptor;
enum class EDefaultEquipmentAction : uint8;

/**
 * Controls a player's character in a cut scene: its name, its items and its input.
 *
 * Owned by the character, which calls the first four functions. Cut scenes and Blueprints call the others.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPPlayerCinematicDriver : public UObject
{
	GENERATED_BODY()
public:
	virtual void AttachToOwner();
	virtual void OwnerBeginPlay();
	virtual void UpdateCinematicDriver(float deltaTime);
	virtual void DestroyCinematicDriver();
	/** Returns the rotation for the character. defaultRotation is the one that the character would have without a driver. */
	FRotator GetDesiredRotation(const FRotator& defaultRotation) const;
	UWorld* GetWorld() const override;

	/** Returns the character that is controlled. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwner() const;
	UFUNCTION(BlueprintCallable)
	void EquipItemFromInventory(TSubclassOf<UQPEquipmentDescriptor> equipmentDescriptor, bool makeIndexActive);
	/** Uses the equipment for holdDuration seconds, or once if it is 0. */
	UFUNCTION(BlueprintCallable)
	void EquipmentPrimaryFire(float holdDuration);
	UFUNCTION(BlueprintCallable)
	void EquipmentSecondaryFire(float holdDuration);
	/** EquipmentReload and EquipmentChangeAmmoType have no effect if the equipment in the hands is not a weapon. */
	UFUNCTION(BlueprintCallable)
	void EquipmentReload();
	UFUNCTION(BlueprintCallable)
	void EquipmentChangeAmmoType(TSubclassOf<UQPAmmoType> newDesiredAmmoClass);
	UFUNCTION(BlueprintCallable)
	void SetSelectedEquipmentIndex(int32 newSelectedArmsIndex);
	UFUNCTION(BlueprintCallable)
	void ToggleEquipmentHolster();
	UFUNCTION(BlueprintCallable)
	void PlayEmote(TSubclassOf<UQPEmote> emote);
	/** Server only. Gives the character the items from its cinematic settings, and equips them. Called when these settings have changed. */
	UFUNCTION(BlueprintCallable)
	void Internal_RefreshInventoryItems();

	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnAttachToCharacter();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnCharacterBegunPlay();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_UpdateCinematicDriver(float deltaTime);

	UPROPERTY(BlueprintReadWrite)
	FRotator mViewRotation = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadWrite)
	bool mWantsToSprint = false;
	UPROPERTY(BlueprintReadWrite)
	bool mWantsToCrouch = false;
	UPROPERTY(BlueprintReadWrite)
	bool mWantsToJump = false;

private:
	/** Sets whether the character can move although no controller possesses it. */
	void SetMovesByItself(bool movesByItself) const;
	void UpdateDefaultInventoryItems() const;
	void EquipItemsFromInventory();
	void WalkAlong(float deltaTime);
	void Fire(EDefaultEquipmentAction action, float& timeLeft, float holdDuration);
	void HoldFire(EDefaultEquipmentAction action, float& timeLeft, float deltaTime);

	/** Seconds until the character releases the fire button. 0 if the button is not pressed. */
	UPROPERTY()
	float mPrimaryFireTimeLeft = 0.f;
	UPROPERTY()
	float mSecondaryFireTimeLeft = 0.f;
	UPROPERTY()
	FVector mLastActorLocation = FVector::ZeroVector;
	/** Only set on the server. */
	UPROPERTY()
	TObjectPtr<AQPPlayerState> mCinematicPlayerState;
};
