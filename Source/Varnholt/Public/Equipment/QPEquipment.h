#pragma once

#include "Character/QPCameraMode.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "Online/QPReplicationDependencyActorInterface.h"
#include "QPEquipment.generated.h"

class AQPCharacterPlayer;
class UCameraAnimationSequence;
struct FPlayerCustomizationData;

/**
 * Anything that players wear or hold. Slotted while its item lies in a slot of the body, equipped while it is in use.
 *
 * Every machine equips it for itself, as the character's list of active equipment says.
 */
UCLASS()
class VARNHOLT_API AQPEquipment : public AActor, public IQPReplicationDependencyActorInterface
{
	GENERATED_BODY()
public:
	AQPEquipment();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** Of the class; ES_NONE without one. */
	UFUNCTION(BlueprintPure)
	static EEquipmentSlot GetEquipmentSlot(TSubclassOf<AQPEquipment> inClass);

	/** Only the character and its slots call these. */
	virtual void Equip(AQPCharacterPlayer* character);
	virtual void UnEquip();
	UFUNCTION(BlueprintPure)
	bool IsEquipped() const { return mPlayerCharacter != nullptr; }
	/** Who has it in use; null for nobody. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerCharacter() const { return mPlayerCharacter; }

	UFUNCTION(BlueprintNativeEvent)
	void SetEquipmentVisibility(bool visible);
	virtual void SetEquipmentVisibility_Implementation(bool visible) { SetActorHiddenInGame(!visible); }
	/** The wearer shows itself another body now: the equipment goes over to that. */
	UFUNCTION(BlueprintNativeEvent)
	void OnCameraModeChanged(ECameraMode newCameraMode);
	virtual void OnCameraModeChanged_Implementation(ECameraMode newCameraMode) { AttachToPlayer(); }

	/** In the wearer's colours. */
	void ApplyPlayerCustomizationData(const FPlayerCustomizationData& customizationData);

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
	void AttachToPlayer();

	/** Of the body that the wearer shows. */
	UPROPERTY(EditDefaultsOnly)
	FName mAttachSocket;
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mPlayerCharacter;
};
