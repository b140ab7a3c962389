#pragma once

#include "GameFramework/Character.h"
#include "QPCharacterPlayer.generated.h"

class AQPEquipment;
class AQPItemPickup;
class UQPInventoryComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FPickupToCollectStateUpdated, bool, isCollecting);

/** The body of a player. */
UCLASS()
class VARNHOLT_API AQPCharacterPlayer : public ACharacter
{
	GENERATED_BODY()
public:
	AQPCharacterPlayer();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }

	// Equipment.

	/** Fatal when it cannot be made. */
	AQPEquipment* SpawnEquipment(TSubclassOf<AQPEquipment> equipmentClass, AActor* owner);
	void EquipEquipment(AQPEquipment* equipment);
	void UnequipEquipment(AQPEquipment* equipment);
	const TArray<TObjectPtr<AQPEquipment>>& GetActiveEquipments() const { return mActiveEquipments; }

	// Picking up (QPCharacterPickups.cpp).

	/** How far the player reaches. */
	float GetUseDistance() const { return mUseDistance; }
	/** Takes what there is room for. On a client this asks the server. */
	void PickUpItem(AQPItemPickup* itemPickup);
	/** The one that the player is about to collect, while the key is held. */
	void SetPickupToCollect(AQPItemPickup* itemPickup);
	AQPItemPickup* GetPickupToCollect() const { return mPickupToCollect; }
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void PlayPickupEffects();

	UPROPERTY(BlueprintAssignable)
	FPickupToCollectStateUpdated mOnPickupToCollectStateUpdated;

protected:
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_PickUpItem(AQPItemPickup* itemPickup);
	UFUNCTION()
	void OnRep_PickupCounter();

private:
	void OnPickUpItem();

	UPROPERTY(EditDefaultsOnly)
	float mUseDistance = 450.f;
	UPROPERTY()
	TObjectPtr<AQPItemPickup> mPickupToCollect;
	/** Changes with each, so that others see it. */
	UPROPERTY(ReplicatedUsing = OnRep_PickupCounter)
	int8 mPickupCounter = 0;

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventory;
	/** What is in use now. */
	UPROPERTY()
	TArray<TObjectPtr<AQPEquipment>> mActiveEquipments;
};
