#pragma once

#include "Inventory/QPInventoryComponent.h"
#include "QPInventoryComponentEquipment.generated.h"

class AQPCharacterPlayer;
class AQPEquipment;

/**
 * Equipment that a player wears or holds at one part of the body.
 *
 * Each item in the slots has its equipment actor in the world. At most one of these actors is active. The character uses the active
 * equipment, unless other equipment temporarily overrides it.
 */
UCLASS()
class VARNHOLT_API UQPInventoryComponentEquipment : public UQPInventoryComponent
{
	GENERATED_BODY()
public:
	UQPInventoryComponentEquipment();

	UFUNCTION(BlueprintPure)
	EEquipmentSlot GetEquipmentSlotEnum() const { return mEquipmentInventorySlot; }
	void SetEquipmentSlotEnum(EEquipmentSlot slot) { mEquipmentInventorySlot = slot; }
	/** Index of the slot whose equipment is active. -1 for none. */
	UFUNCTION(BlueprintPure)
	int32 GetActiveIndex() const { return mActiveEquipmentIndex; }
	/** Equipment of the active item. Other equipment may override it: GetEquipmentInInventory returns the equipment in use. */
	UFUNCTION(BlueprintPure)
	AQPEquipment* GetEquipmentInSlot() const { return mEquipmentInSlot; }
	/** Equipment that the character uses: the overriding equipment if there is one, otherwise the equipment of the active item. */
	UFUNCTION(BlueprintPure)
	AQPEquipment* GetEquipmentInInventory() const
	{
		return mOverrideEquipmentInSlot ? mOverrideEquipmentInSlot : mEquipmentInSlot;
	}
	UFUNCTION(BlueprintPure)
	AQPEquipment* GetStackEquipmentActorAtIdx(int32 index) const;
	int32 FindSlotForSlottedInEquipment(const AQPEquipment* equipment) const;
	UFUNCTION(BlueprintPure)
	bool ContainsItemTypeAndHasEnoughSpaceForItem(const FInventoryItem& item) const;

	/** Activates the equipment in a slot. -1 deactivates the current equipment. If the slot is empty, nothing changes. */
	void SetActiveIndex(int32 index);
	/** Does the same as SetActiveIndex, under the name that Blueprint classes use. */
	UFUNCTION(BlueprintCallable)
	void SetActiveIndexWithDefaultItem(int32 index) { SetActiveIndex(index); }
	/** Activates the next slot that contains an item. Searches in steps of `step` slots, and backwards if `step` is negative. */
	void CycleEquipment(int32 step);
	/** Activates the equipment if it belongs to a slot of this inventory. Otherwise, it temporarily overrides the active equipment. */
	void SetActiveEquipment(AQPEquipment* equipment);
	/** Server: overrides the active equipment until this is called with null. */
	void SetOverrideEquipment(AQPEquipment* equipment);
	void ActivateEquipment();
	void RemoveActiveEquipment();

	/** Does nothing if `listener` is an empty delegate. */
	FDelegateHandle BindOnActiveEquipmentChanged(const TDelegate<void(EEquipmentSlot)>& listener);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	/** Destroys the equipment together with the character. */
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

protected:
	void OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory) override;
	void OnItemsRemoved(int32 index, int32 num, const FInventoryItem& item, UQPInventoryComponent* targetInventory) override;
	/** Creates the equipment actor for the item that is now in the slot. */
	void OnSlotChanged(int32 index, const FInventoryItem& before) override;

	UFUNCTION()
	void OnRep_SlottedInEquipments();
	UFUNCTION()
	void OnRep_ActiveEquipment();
	UFUNCTION()
	void OnRep_ActiveEquipmentIndex();

private:
	AQPCharacterPlayer* GetOwningCharacter() const;
	bool FilterEquipmentClasses(TSubclassOf<UObject> itemClass, int32 index) const;
	bool AttemptSpawnEquipmentForSlot(int32 index);
	bool AttemptRemoveEquipmentFromSlot(int32 index);
	/** Destroys the equipment of slots that no longer exist. */
	void AdjustSlottedInEquipmentsSize();

	/** Equipment of each slot. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SlottedInEquipments)
	TArray<TObjectPtr<AQPEquipment>> mSlottedInEquipments;
	/** Client: equipment before the last replication. */
	TArray<TWeakObjectPtr<AQPEquipment>> mPreviousSlottedInEquipments;
	UPROPERTY(Replicated)
	TObjectPtr<AQPEquipment> mOverrideEquipmentInSlot;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ActiveEquipment)
	TObjectPtr<AQPEquipment> mEquipmentInSlot;
	UPROPERTY(Replicated)
	EEquipmentSlot mEquipmentInventorySlot = EEquipmentSlot::ES_NONE;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ActiveEquipmentIndex)
	int32 mActiveEquipmentIndex = INDEX_NONE;
	TMulticastDelegate<void(EEquipmentSlot)> mOnActiveEquipmentChanged;
};
