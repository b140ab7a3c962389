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
 * Plays a player's part in a cut scene: it gives the character a name, things to carry, and the wishes that a person would have.
 *
 * The character owns it and calls the first four functions. Scenes and content call the others.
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
	/** Where the character looks, if it would look there by itself. */
	FRotator GetDesiredRotation(const FRotator& defaultRotation) const;
	UWorld* GetWorld() const override;

	/** The character that it drives. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwner() const;
	/** Moves it from the inventory to its place on the body. */
	UFUNCTION(BlueprintCallable)
	void EquipItemFromInventory(TSubclassOf<UQPEquipmentDescriptor> equipmentDescriptor, bool makeIndexActive);
	/** Uses what it has in its hands, for that many seconds; for a moment with 0. Whatever it does with its hands next ends that. */
	UFUNCTION(BlueprintCallable)
	void EquipmentPrimaryFire(float holdDuration);
	UFUNCTION(BlueprintCallable)
	void EquipmentSecondaryFire(float holdDuration);
	/** For the weapon in its hands, if there is one. */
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
	/** Server: after the settings have changed. */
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
	/** Without a controller. */
	void SetMovesByItself(bool movesByItself) const;
	void UpdateDefaultInventoryItems() const;
	void EquipItemsFromInventory();
	void WalkAlong(float deltaTime);
	void Fire(EDefaultEquipmentAction action, float& timeLeft, float holdDuration);
	void HoldFire(EDefaultEquipmentAction action, float& timeLeft, float deltaTime);

	/** Until it lets go; 0 while it holds nothing. */
	UPROPERTY()
	float mPrimaryFireTimeLeft = 0.f;
	UPROPERTY()
	float mSecondaryFireTimeLeft = 0.f;
	UPROPERTY()
	FVector mLastActorLocation = FVector::ZeroVector;
	/** Server. */
	UPROPERTY()
	TObjectPtr<AQPPlayerState> mCinematicPlayerState;
};
