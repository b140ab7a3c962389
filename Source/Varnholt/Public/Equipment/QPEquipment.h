#pragma once

#include "CameraAnimationCameraModifier.h"
#include "Character/QPCameraMode.h"
#include "Equipment/QPDamageModifier.h"
#include "Equipment/QPEquipmentTypes.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "Items/QPLegacyItemStateActorInterface.h"
#include "Online/QPReplicationDependencyActorInterface.h"
#include "Saving/QPSaveInterface.h"
#include "QPEquipment.generated.h"

class AQPCharacterPlayer;
class AQPEquipmentChild;
class UAimOffsetBlendSpace;
class UAnimInstance;
class UAnimSequence;
class UInputMappingContext;
class UQPInteractWidget;
struct FInputActionValue;
struct FPlayerCustomizationData;

/**
 * Anything that players wear or hold. Slotted while its item lies in a slot of the body, equipped while it is in use.
 *
 * Every machine equips it for itself, as the character's list of active equipment says. What it remembers lies in its item.
 */
UCLASS(Config = Engine)
class VARNHOLT_API AQPEquipment : public AActor,
								  public IQPSaveInterface,
								  public IQPReplicationDependencyActorInterface,
								  public IQPLegacyItemStateActorInterface
{
	GENERATED_BODY()
public:
	AQPEquipment();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** With whoever has it. */
	bool ShouldSave_Implementation() const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override { SpawnChildEquipment(); }

	/** Of the class; ES_NONE without one. */
	UFUNCTION(BlueprintPure)
	static EEquipmentSlot GetEquipmentSlot(TSubclassOf<AQPEquipment> inClass);

	// Only the character and its slots call these.

	/** Server: it has just been made for this player. */
	void OnEquipmentSpawned(AQPCharacterPlayer* character);
	virtual void Equip(AQPCharacterPlayer* character);
	virtual void UnEquip();
	UFUNCTION(BlueprintNativeEvent)
	void WasSlottedIn(AQPCharacterPlayer* character);
	virtual void WasSlottedIn_Implementation(AQPCharacterPlayer* character) {}
	UFUNCTION(BlueprintNativeEvent)
	void WasRemovedFromSlot();
	virtual void WasRemovedFromSlot_Implementation() {}
	virtual void OnCharacterMovementModeChanged(
		EMovementMode previousMode, uint8 previousCustomMode, EMovementMode newMode, uint8 newCustomMode)
	{
	}
	/** Its wearer cannot use it any more, and may be dead. */
	virtual void DisableEquipment() {}

	// Who has it.

	UFUNCTION(BlueprintPure)
	bool IsEquipped() const { return mPlayerCharacter != nullptr; }
	/** Who has it in use; null for nobody. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerCharacter() const { return mPlayerCharacter; }
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetInstigatorCharacter() const;
	UFUNCTION(BlueprintPure)
	ECameraMode GetInstigatorCameraMode() const;
	/** Whether it belongs to the player at this machine. */
	UFUNCTION(BlueprintPure)
	bool IsLocalInstigator() const;
	AQPEquipmentChild* GetChildEquipment() const { return mChildEquipment; }

	// Its look (QPEquipmentLook.cpp).

	UFUNCTION(BlueprintNativeEvent)
	void SetEquipmentVisibility(bool visible);
	virtual void SetEquipmentVisibility_Implementation(bool visible);
	/** The wearer shows itself another body now: the equipment goes over to that. */
	UFUNCTION(BlueprintNativeEvent)
	void OnCameraModeChanged(ECameraMode newCameraMode);
	virtual void OnCameraModeChanged_Implementation(ECameraMode newCameraMode);
	UFUNCTION(BlueprintNativeEvent)
	void OnPostCameraModeChanged(ECameraMode newCameraMode);
	virtual void OnPostCameraModeChanged_Implementation(ECameraMode newCameraMode);
	/** In the wearer's colours. */
	void ApplyPlayerCustomizationData(const FPlayerCustomizationData& customizationData);
	/** Those of the wearer's skin, or others for whoever looks at it from so near. */
	void UpdateMaterialsFromCameraMode();
	UFUNCTION(BlueprintCallable)
	void AddFirstPersonComponentAndMaterialsEntry(FName componentName, const TArray<UMaterialInterface*>& materials);
	UFUNCTION(BlueprintNativeEvent)
	void SetupTrinketMeshes(bool bIsLocalInstigator, USkeletalMesh* TrinketChainMesh, FName TrinketChainSocketName,
		UStaticMesh* TrinketMesh, FName TrinketSocketName);
	virtual void SetupTrinketMeshes_Implementation(bool bIsLocalInstigator, USkeletalMesh* TrinketChainMesh,
		FName TrinketChainSocketName, UStaticMesh* TrinketMesh, FName TrinketSocketName)
	{
	}
	/** Skeletons and components, too. */
	void SetEquipmentTicks(bool enable);

	// How it moves and sounds (QPEquipmentMontages.cpp).

	UFUNCTION(BlueprintCallable)
	void PlayEquipmentMontage(const FQPEquipmentMontage& montage);
	/** Draws one of those that may be played. Without any, `out_pickedMontage` stays as it is. */
	UFUNCTION(BlueprintCallable)
	void PlayWeightedEquipmentMontage(
		const FQPWeightedEquipmentMontageArray& montages, FQPWeightedEquipmentMontage& out_pickedMontage);
	UFUNCTION(BlueprintCallable)
	void StopCurrentEquipmentMontage(bool stopSounds);
	/** Only for its own player, in first person. */
	UFUNCTION(BlueprintCallable)
	void PlayCameraAnimation(UCameraAnimationSequence* animation);
	UFUNCTION(BlueprintPure)
	UAnimMontage* GetActiveCharacterAnimMontage(const FQPEquipmentMontage& montage) const;
	UFUNCTION(BlueprintPure)
	UAnimMontage* GetActiveCharacterAnimMontageWeighted(const FQPWeightedEquipmentMontage& montage) const
	{
		return GetActiveCharacterAnimMontage(montage);
	}
	UFUNCTION(BlueprintPure)
	FQPWeightedEquipmentMontage GetPlayedEquipMontage() const { return mPickedEquipMontage; }
	/** Tags that its movements may ask for. */
	UFUNCTION(BlueprintNativeEvent)
	TArray<FString> GetAvailableMontageTags() const;
	virtual TArray<FString> GetAvailableMontageTags_Implementation() const;
	UFUNCTION(BlueprintNativeEvent)
	bool IsEquipmentMontageTagAllowed(FName montageTag) const;
	virtual bool IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const;
	/** What the wearer's arms hold. */
	UFUNCTION(BlueprintPure)
	EArmEquipment GetCurrentArmEquipmentAnimation() const;
	/** The player takes out its first one of this kind. */
	bool ShouldShowStinger() const;
	void SetFirstTimeEquipped(bool firstTime) { mFirstTimeEquipped = firstTime; }

	// Its keys, for the player at this machine (QPEquipmentInput.cpp).

	int32 GetMappingContextPriority() const { return GetInstigatorCharacter() ? 1 : 0; }
	UInputMappingContext* GetMappingContext() const { return mMappingContext; }
	void SetMappingContextApplied(bool applied);
	bool IsMappingContextApplied() const { return mIsMappingContextApplied; }
	/** A window has opened or closed. */
	virtual void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added);
	/** A key of the hotbar. True if the equipment took it. */
	virtual bool OnShortcutPressed(int32 shortcutIndex) { return false; }
	/** On this machine, and then on the server. Others may play it, too. */
	void TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent);

	// What using it costs, and what it does for its wearer.

	UFUNCTION(BlueprintPure)
	bool CanAffordUse() const;
	UFUNCTION(BlueprintCallable)
	void ChargeForUse();
	UFUNCTION(BlueprintNativeEvent)
	void DidNotAffordUse();
	virtual void DidNotAffordUse_Implementation();
	const TArray<FItemAmount>& GetCostToUse() const { return mCostToUse; }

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
	/** How fast the player sprints with it, and jumps. Asked in each step of a player, on its own machine and on the server. */
	virtual float GetAdjustedMaxSpeed(float speed) const { return speed; }
	virtual float GetAdjustedZJumpSpeed(float speed) const { return speed; }

	/** What it can be fed with, for those among which the player chooses. */
	virtual void GetSupportedConsumableTypes(TArray<TSubclassOf<UQPItemDescriptor>>& out_itemDescriptors) const {}
	virtual TSubclassOf<UQPItemDescriptor> GetSelectedConsumableType() const { return nullptr; }
	/** Only for those that support some. */
	virtual void SetSelectedConsumableType(TSubclassOf<UQPItemDescriptor> selectedConsumableType);

	// What its item remembers.

	UFUNCTION(BlueprintNativeEvent)
	FQPDynamicStruct SaveToItemState() const;
	virtual FQPDynamicStruct SaveToItemState_Implementation() const { return FQPDynamicStruct(); }
	UFUNCTION(BlueprintNativeEvent)
	void LoadFromItemState(const FQPDynamicStruct& itemState);
	virtual void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) {}
	/** Server: after each change of that. */
	void FlushItemState();
	FQPDynamicStruct ConvertToItemState(TSubclassOf<UQPItemDescriptor> itemClass) const override { return SaveToItemState(); }

	// For the wearer's animation.

	EArmEquipment GetArmAnimation() const { return mArmAnimation; }
	EBackEquipment GetBackAnimation() const { return mBackAnimation; }
	UFUNCTION(BlueprintPure)
	UAnimSequence* GetIdlePoseAnimation() const { return mIdlePoseAnimation; }
	UFUNCTION(BlueprintPure)
	UAnimSequence* GetIdlePoseAnimation3p() const { return mIdlePoseAnimation3p; }
	UFUNCTION(BlueprintPure)
	UAnimSequence* GetCrouchPoseAnimation3p() const { return mCrouchPoseAnimation3p; }
	UFUNCTION(BlueprintPure)
	UAnimSequence* GetSlidePoseAnimation3p() const { return mSlidePoseAnimation3p; }
	UFUNCTION(BlueprintPure)
	UAimOffsetBlendSpace* GetAttachmentIdleAO() const { return mAttachmentIdleAO; }

	const FText& GetEquipmentLookAtDescOverride() const { return mEquipmentLookAtDescOverride; }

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

protected:
	UFUNCTION(BlueprintNativeEvent)
	void WasEquipped();
	virtual void WasEquipped_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void WasUnEquipped();
	virtual void WasUnEquipped_Implementation() {}

	/** The keys count as long as nothing takes them away. */
	void UpdateMappingContext();
	/** Whether it has no keys while that window is open. */
	virtual bool IsDisabledBy(const UQPInteractWidget& widget) const;
	/** By any that is open. */
	bool IsDisabledByWindow() const;
	/** Subclasses add their own after these. */
	virtual void AddEquipmentActionBindings();
	void ClearEquipmentActionBindings();
	/** Hears of one action at a time. */
	virtual void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) {}
	UFUNCTION(BlueprintImplementableEvent)
	void DoHandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent);
	UFUNCTION()
	virtual void OnCharacterRagdollStateChanged(bool isRagdolled);

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_ChargeForUse();
	UFUNCTION(Server, Reliable)
	void Server_TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent);
	UFUNCTION()
	void OnChildEquipmentReplicated();

	/** Candidates for taking it out, and for the first time that a player does. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FQPWeightedEquipmentMontageArray mEquipMontage;
	UPROPERTY(EditDefaultsOnly)
	bool mHasStingerMontage = false;
	UPROPERTY(EditDefaultsOnly)
	FQPWeightedEquipmentMontageArray mStingerMontage;
	UPROPERTY(EditDefaultsOnly)
	FEquipmentUnEquipMontage mUnEquipMontage;
	/** Seconds until its own meshes stand still. */
	UPROPERTY(EditDefaultsOnly)
	float mMontageBlendOutTime = 0.f;
	/** For the arms that its wearer sees. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> m1PAnimClass;
	/** Of the body that the wearer shows. */
	UPROPERTY(EditDefaultsOnly)
	FName mAttachSocket;
	UPROPERTY(EditDefaultsOnly)
	TMap<FName, FFirstPersonMaterialArray> mComponentNameToFirstPersonMaterials;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPEquipmentChild> mChildEquipmentClass;
	/** Its player needs the keys that all equipment shares. */
	UPROPERTY(EditDefaultsOnly)
	bool mNeedsDefaultEquipmentMappingContext = true;
	UPROPERTY(EditDefaultsOnly)
	EArmEquipment mArmAnimation = EArmEquipment::AE_None;
	UPROPERTY(EditDefaultsOnly)
	EBackEquipment mBackAnimation = EBackEquipment::BE_None;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	UPROPERTY(EditDefaultsOnly)
	EDefaultEquipmentAction mDefaultEquipmentActions = EDefaultEquipmentAction::None;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> mIdlePoseAnimation;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> mIdlePoseAnimation3p;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> mCrouchPoseAnimation3p;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> mSlidePoseAnimation3p;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAimOffsetBlendSpace> mAttachmentIdleAO;
	/** What it does to damage that its wearer takes. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FDamageModifier> mReceivedDamageModifiers;

private:
	void AttachToPlayer();
	void SpawnChildEquipment();
	void PlayUnEquipMontage();
	bool IsEquipmentMontageAllowed(const FQPWeightedEquipmentMontage& montage) const;
	void ChargeForUse_Internal();
	void Input_DefaultPrimaryFire(const FInputActionValue& actionValue);
	void Input_DefaultSecondaryFire(const FInputActionValue& actionValue);

	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mPlayerCharacter;
	UPROPERTY(ReplicatedUsing = OnChildEquipmentReplicated)
	TObjectPtr<AQPEquipmentChild> mChildEquipment;
	UPROPERTY(Transient)
	FQPWeightedEquipmentMontage mPickedEquipMontage;
	/** Those that first person has replaced. */
	UPROPERTY(Transient)
	TMap<FName, FFirstPersonMaterialArray> mSwappedOutThirdPersonMaterials;
	/** Those that its player's skin covers. */
	UPROPERTY(Transient)
	TMap<FName, FFirstPersonMaterialArray> mMaterialsWithoutSkin;
	bool mHasTrinket = false;
	FCameraAnimationHandle mActiveCameraAnimationHandle;
	bool mFirstTimeEquipped = false;
	bool mIsMappingContextApplied = false;
};
