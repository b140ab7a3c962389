#pragma once

#include "Inventory/QPInventoryComponent.h"
#include "QPInventoryComponentEquipment.generated.h"

class AQPCharacterPlayer;
class AQPEquipment;

/**
 * What a player wears or holds at one place of the body.
 *
 * Each item that lies here has its equipment in the world. At most one of them is active, and the character uses that one, unless
 * another is put in its place for a while.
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
	/** -1 for none. */
	UFUNCTION(BlueprintPure)
	int32 GetActiveIndex() const { return mActiveEquipmentIndex; }
	/** That of the active item, also while something takes its place: AQPCharacterPlayer::GetEquipmentInSlot answers that. */
	UFUNCTION(BlueprintPure)
	AQPEquipment* GetEquipmentInSlot() const { return mEquipmentInSlot; }
	/** What the character uses from here. */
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

	/** An index of -1 puts everything away. An empty slot changes nothing. */
	void SetActiveIndex(int32 index);
	/** The same under the name that scripts know. */
	UFUNCTION(BlueprintCallable)
	void SetActiveIndexWithDefaultItem(int32 index) { SetActiveIndex(index); }
	/** Over to the next slot with an item, so many slots further. */
	void CycleEquipment(int32 step);
	/** One of those here, or one from elsewhere for the time being. */
	void SetActiveEquipment(AQPEquipment* equipment);
	/** Server: takes the place of what is active until it is set to null. */
	void SetOverrideEquipment(AQPEquipment* equipment);
	void ActivateEquipment();
	void RemoveActiveEquipment();

	/** An unbound listener is not added. */
	FDelegateHandle BindOnActiveEquipmentChanged(const TDelegate<void(EEquipmentSlot)>& listener);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	/** The equipment goes with the body. */
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

protected:
	void OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory) override;
	void OnItemsRemoved(int32 index, int32 num, const FInventoryItem& item, UQPInventoryComponent* targetInventory) override;
	/** Gives the slot the equipment of the item that now lies there. */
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
	/** Drops the equipment of slots that are no more. */
	void AdjustSlottedInEquipmentsSize();

	/** That of each slot. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SlottedInEquipments)
	TArray<TObjectPtr<AQPEquipment>> mSlottedInEquipments;
	/** What a client saw there last. */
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
