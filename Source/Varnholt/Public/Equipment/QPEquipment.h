#pragma once

#include "CameraAnimationCameraModifier.h"
#include "Common/QPSaveInterface.h"
#include "Equipment/QPDamageModifier.h"
#include "Equipment/QPEquipmentTypes.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "Items/QPLegacyItemStateActorInterface.h"
#include "Online/QPReplicationDependencyActorInterface.h"
#include "Player/QPCameraMode.h"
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
 * Base class of everything that players wear or hold. Equipment is slotted while its item is in an equipment slot of the player, and
 * equipped while it is in use.
 *
 * The server replicates the list of a character's active equipment. Each computer equips and unequips what has changed in the list. The
 * state of the equipment is saved in its item.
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
	/** Equipment is saved if its owner is saved. */
	bool ShouldSave_Implementation() const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override { SpawnChildEquipment(); }

	/** Returns the slot of the class, or ES_NONE if inClass is null. */
	UFUNCTION(BlueprintPure)
	static EEquipmentSlot GetEquipmentSlot(TSubclassOf<AQPEquipment> inClass);

	// Called by the player's character

	/** Server: called when the equipment has just been created for this player. */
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
	/** Stops what the equipment is doing, such as firing. Called when the wearer becomes a ragdoll, for example. */
	virtual void DisableEquipment() {}

	// Wearer

	UFUNCTION(BlueprintPure)
	bool IsEquipped() const { return mPlayerCharacter != nullptr; }
	/** Character who uses the equipment. Null if it is not equipped. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerCharacter() const { return mPlayerCharacter; }
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetInstigatorCharacter() const;
	UFUNCTION(BlueprintPure)
	ECameraMode GetInstigatorCameraMode() const;
	/** Returns true if the player who owns the equipment plays on this computer. */
	UFUNCTION(BlueprintPure)
	bool IsLocalInstigator() const;
	AQPEquipmentChild* GetChildEquipment() const { return mChildEquipment; }

	// Appearance (QPEquipmentLook.cpp)

	UFUNCTION(BlueprintNativeEvent)
	void SetEquipmentVisibility(bool visible);
	virtual void SetEquipmentVisibility_Implementation(bool visible);
	/** Called when the wearer changes between first and third person. Attaches the equipment to the mesh that is visible now. */
	UFUNCTION(BlueprintNativeEvent)
	void OnCameraModeChanged(ECameraMode newCameraMode);
	virtual void OnCameraModeChanged_Implementation(ECameraMode newCameraMode);
	UFUNCTION(BlueprintNativeEvent)
	void OnPostCameraModeChanged(ECameraMode newCameraMode);
	virtual void OnPostCameraModeChanged_Implementation(ECameraMode newCameraMode);
	/** Applies the colors, skin and trinket of the wearer. */
	void ApplyPlayerCustomizationData(const FPlayerCustomizationData& customizationData);
	/** Updates the materials for the current camera mode, including the wearer's skin for this equipment. */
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
	/** Enables or disables the ticks of the actor and its components. */
	void SetEquipmentTicks(bool enable);

	// Animations and sounds (QPEquipmentMontages.cpp)

	UFUNCTION(BlueprintCallable)
	void PlayEquipmentMontage(const FQPEquipmentMontage& montage);
	/** Plays a random montage for which IsEquipmentMontageAllowed returns true. If there is none, `out_pickedMontage` is not changed. */
	UFUNCTION(BlueprintCallable)
	void PlayWeightedEquipmentMontage(
		const FQPWeightedEquipmentMontageArray& montages, FQPWeightedEquipmentMontage& out_pickedMontage);
	UFUNCTION(BlueprintCallable)
	void StopCurrentEquipmentMontage(bool stopSounds);
	/** Only plays for the player who uses the equipment, and only in first person. */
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
	/** Returns the tags by which the montages of this equipment can be filtered. */
	UFUNCTION(BlueprintNativeEvent)
	TArray<FString> GetAvailableMontageTags() const;
	virtual TArray<FString> GetAvailableMontageTags_Implementation() const;
	UFUNCTION(BlueprintNativeEvent)
	bool IsEquipmentMontageTagAllowed(FName montageTag) const;
	virtual bool IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const;
	/** Returns the arm pose of the wearer. Other equipment in the wearer's hands may determine it. */
	UFUNCTION(BlueprintPure)
	EArmEquipment GetCurrentArmEquipmentAnimation() const;
	/** Returns true if the player equips this class for the first time, in first person. Then mStingerMontage is played. */
	bool ShouldShowStinger() const;
	void SetFirstTimeEquipped(bool firstTime) { mFirstTimeEquipped = firstTime; }

	// Input of the local player (QPEquipmentInput.cpp)

	int32 GetMappingContextPriority() const { return GetInstigatorCharacter() ? 1 : 0; }
	UInputMappingContext* GetMappingContext() const { return mMappingContext; }
	void SetMappingContextApplied(bool applied);
	bool IsMappingContextApplied() const { return mIsMappingContextApplied; }
	virtual void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added);
	/** Called for the keys of the hotbar. Returns true if the equipment has used the key. */
	virtual bool OnShortcutPressed(int32 shortcutIndex) { return false; }
	/** Handles the action on this computer and on the server. Also called by cut scenes, whose characters receive no input. */
	void TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent);
	/** Returns false if the equipment ignores the key of this action. */
	bool HasDefaultAction(EDefaultEquipmentAction action) const { return EnumHasAnyFlags(mDefaultEquipmentActions, action); }

	// Cost of each use, in items, and effects of the equipment on the wearer

	UFUNCTION(BlueprintPure)
	bool CanAffordUse() const;
	UFUNCTION(BlueprintCallable)
	void ChargeForUse();
	UFUNCTION(BlueprintNativeEvent)
	void DidNotAffordUse();
	virtual void DidNotAffordUse_Implementation();
	const TArray<FItemAmount>& GetCostToUse() const { return mCostToUse; }

	/** Server: returns the amount of damage that the wearer still takes. */
	UFUNCTION(BlueprintNativeEvent)
	float AdjustDamage(float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);
	virtual float AdjustDamage_Implementation(
		float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
	{
		return damage;
	}

	/** Returns true if the player can use objects in the world while this equipment is equipped. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanPickBestUsableActor() const;
	virtual bool CanPickBestUsableActor_Implementation() const { return true; }
	/** Distance in cm from which the player can use objects with this equipment. Ignored if the usual distance is larger. */
	virtual float GetCharacterUseDistanceOverride() const { return 0.f; }
	/** Both functions adjust the wearer's usual `speed`. Called in each movement step, on the server and the player's computer. */
	virtual float GetAdjustedMaxSpeed(float speed) const { return speed; }
	virtual float GetAdjustedZJumpSpeed(float speed) const { return speed; }

	/** Appends the items that the equipment can consume, if the player can choose between several. */
	virtual void GetSupportedConsumableTypes(TArray<TSubclassOf<UQPItemDescriptor>>& out_itemDescriptors) const {}
	virtual TSubclassOf<UQPItemDescriptor> GetSelectedConsumableType() const { return nullptr; }
	/** Sets the item that the equipment consumes. Has to be overridden by equipment that returns items in GetSupportedConsumableTypes. */
	virtual void SetSelectedConsumableType(TSubclassOf<UQPItemDescriptor> selectedConsumableType);

	UFUNCTION(BlueprintNativeEvent)
	FQPDynamicStruct SaveToItemState() const;
	virtual FQPDynamicStruct SaveToItemState_Implementation() const { return FQPDynamicStruct(); }
	UFUNCTION(BlueprintNativeEvent)
	void LoadFromItemState(const FQPDynamicStruct& itemState);
	virtual void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) {}
	/** Server: writes the state to the item. Has to be called after each change. */
	void FlushItemState();
	FQPDynamicStruct ConvertToItemState(TSubclassOf<UQPItemDescriptor> itemClass) const override { return SaveToItemState(); }

	// Used by the wearer's animation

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
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCameraAnimationSequence> mSprintHeadBobCameraAnim;
	/** Replaces the usual text at resource nodes while the equipment is in use. {Key}, {Ore} and {Purity} are filled in. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mEquipmentLookAtDescOverride;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mCostToUse;

protected:
	UFUNCTION(BlueprintNativeEvent)
	void WasEquipped();
	virtual void WasEquipped_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void WasUnEquipped();
	virtual void WasUnEquipped_Implementation() {}

	/** Enables or disables the input context. Disabled while an open window blocks the input or the wearer is a ragdoll. */
	void UpdateMappingContext();
	/** Returns true if the equipment gets no input while this window is open. */
	virtual bool IsDisabledBy(const UQPInteractWidget& widget) const;
	bool IsDisabledByWindow() const;
	/** Binds the input actions of the equipment. Subclasses call this function first, and then add their own bindings. */
	virtual void AddEquipmentActionBindings();
	void ClearEquipmentActionBindings();
	/** Called for each pressed or released button. `action` is always one value, never a bit mask of several. */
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

	/** Montages that are usually played when the equipment is equipped. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FQPWeightedEquipmentMontageArray mEquipMontage;
	UPROPERTY(EditDefaultsOnly)
	bool mHasStingerMontage = false;
	/** Montages for the first time that a player equips this class. */
	UPROPERTY(EditDefaultsOnly)
	FQPWeightedEquipmentMontageArray mStingerMontage;
	UPROPERTY(EditDefaultsOnly)
	FEquipmentUnEquipMontage mUnEquipMontage;
	/** Blend-out time of montages on the equipment's own meshes, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMontageBlendOutTime = 0.f;
	/** Replaces the animation of the first-person arms. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> m1PAnimClass;
	/** Socket to which the equipment is attached, on the first-person or third-person mesh of the wearer. */
	UPROPERTY(EditDefaultsOnly)
	FName mAttachSocket;
	UPROPERTY(EditDefaultsOnly)
	TMap<FName, FFirstPersonMaterialArray> mComponentNameToFirstPersonMaterials;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPEquipmentChild> mChildEquipmentClass;
	/** True if the equipment needs the input context that all equipment shares. */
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
	/** Modifiers that increase or reduce the damage to the wearer. */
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
	/** Third-person materials that are replaced by others while the player sees the equipment in first person. */
	UPROPERTY(Transient)
	TMap<FName, FFirstPersonMaterialArray> mSwappedOutThirdPersonMaterials;
	/** Original materials, which the chosen skin of this equipment has replaced. */
	UPROPERTY(Transient)
	TMap<FName, FFirstPersonMaterialArray> mMaterialsWithoutSkin;
	bool mHasTrinket = false;
	FCameraAnimationHandle mActiveCameraAnimationHandle;
	bool mFirstTimeEquipped = false;
	bool mIsMappingContextApplied = false;
};
