#pragma once

#include "GameFramework/Actor.h"
#include "Items/QPInventoryTypes.h"
#include "QPEquipment.generated.h"

class AQPCharacterPlayer;
class UCameraAnimationSequence;

/** Anything that players wear or hold. Slotted while its item lies in a slot of the body, equipped while it is in use. */
UCLASS()
class VARNHOLT_API AQPEquipment : public AActor
{
	GENERATED_BODY()
public:
	AQPEquipment();

	void Equip(AQPCharacterPlayer* character);
	void UnEquip();
	bool IsEquipped() const { return mIsEquipped; }

	/** Server: what is left of the damage that its wearer takes. */
	UFUNCTION(BlueprintNativeEvent)
	float AdjustDamage(float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	virtual float AdjustDamage_Implementation(
		float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
	{
		return damage;
	}

	/** Whether the player can use things while holding it. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanPickBestUsableActor() const;
	virtual bool CanPickBestUsableActor_Implementation() const { return true; }
	/** How far the player reaches with it, where that is farther than without; 0 = no farther. */
	virtual float GetCharacterUseDistanceOverride() const { return 0.f; }

	/** What its item remembers. */
	UFUNCTION(BlueprintNativeEvent)
	FQPDynamicStruct SaveToItemState() const;
	virtual FQPDynamicStruct SaveToItemState_Implementation() const { return FQPDynamicStruct(); }
	UFUNCTION(BlueprintNativeEvent)
	void LoadFromItemState(const FQPDynamicStruct& itemState);
	virtual void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) {}

	UFUNCTION(BlueprintNativeEvent)
	void WasSlottedIn(AQPCharacterPlayer* character);
	virtual void WasSlottedIn_Implementation(AQPCharacterPlayer* character) {}
	UFUNCTION(BlueprintNativeEvent)
	void WasRemovedFromSlot();
	virtual void WasRemovedFromSlot_Implementation() {}

	UPROPERTY(EditDefaultsOnly)
	EEquipmentSlot mEquipmentSlot = EEquipmentSlot::ES_NONE;
	/** How the view sways while its wearer sprints. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCameraAnimationSequence> mSprintHeadBobCameraAnim;
	/** What the player reads at resource nodes while using it, in the place of the usual text; {Key}, {Ore} and {Purity} are filled in. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mEquipmentLookAtDescOverride;
	/** Out of the wearer's inventory, with each use. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mCostToUse;

private:
	bool mIsEquipped = false;
};
