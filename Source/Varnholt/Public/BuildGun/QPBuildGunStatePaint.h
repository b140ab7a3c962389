#pragma once

#include "BuildGun/QPBuildGunState.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPBuildGunStatePaint.generated.h"

class IQPColorInterface;
class UQPConstructDisqualifier;
class UMaterialInterface;
class UQPCustomizationRecipe;
struct FInputActionValue;

/** Determines how much is painted at once. Only EPM_Single is supported so far. */
UENUM(BlueprintType)
enum class EPaintMode : uint8
{
	EPM_Single,
	EPM_Area,
	EPM_Type
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCustomizeFilterChanged, TSubclassOf<AActor>, inClass, TSubclassOf<UQPItemDescriptor>, inDesc);

/**
 * Applies a color, pattern, material or skin to buildings, one kind at a time.
 *
 * Server and client both check whether the target accepts the customization. The client shows a preview. The server applies the
 * customization, repeatedly while the button is held.
 */
UCLASS()
class VARNHOLT_API UQPBuildGunStatePaint : public UQPBuildGunState
{
	GENERATED_BODY()
public:
	void BeginState_Implementation() override;
	void EndState_Implementation() override;
	void TickState_Implementation(float deltaTime) override;
	void PrimaryFire_Implementation() override;
	void PrimaryFireRelease_Implementation() override;
	void SecondaryFire_Implementation() override;
	void Scroll_Implementation(int32 delta) override;
	void BindInputActions(UQPEnhancedInputComponent* inputComponent) override;

	UFUNCTION(BlueprintCallable)
	void SetActiveRecipe(TSubclassOf<UQPCustomizationRecipe> customizationRecipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPCustomizationRecipe> GetActiveRecipe() const { return mActiveRecipe; }
	UFUNCTION(BlueprintPure)
	bool IsRecipeActive(TSubclassOf<UQPCustomizationRecipe> inClass) const { return inClass && inClass == mActiveRecipe; }
	/** Replaces the active swatch, pattern, material or skin. Only one of them is active at a time. */
	UFUNCTION(BlueprintCallable)
	void SetActiveCustomization(TSubclassOf<UQPFactoryCustomizationDescriptor> customizationDesc);
	UFUNCTION(BlueprintCallable)
	void RemoveCustomization(TSubclassOf<UQPFactoryCustomizationDescriptor> customization);
	UFUNCTION(BlueprintCallable)
	void ClearAllCustomizations();
	UFUNCTION(BlueprintPure)
	bool IsCustomizationActive(TSubclassOf<UQPFactoryCustomizationDescriptor> customization) const;
	UFUNCTION(BlueprintCallable)
	void SetActiveSwatchDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatchDesc);
	UFUNCTION(BlueprintCallable)
	void SetActivePatternDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> patternDesc);
	UFUNCTION(BlueprintCallable)
	void SetActiveMaterialDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc);
	UFUNCTION(BlueprintCallable)
	void SetActiveSkinDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetActiveSwatchDesc() const { return mActiveColorSwatch; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> GetActivePatternDesc() const { return mActivePatternDesc; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetActiveMaterialDesc() const { return mActiveMaterialDesc; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkinDesc() const { return mActiveSkinDesc; }
	/** Empty while players can build without paying. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetCustomizationCost() const;

	// True if the actor at which the player aims accepts the active swatch, pattern or material

	UFUNCTION(BlueprintPure)
	bool IsSwatchHitValid() const { return mIsSwatchHitValid; }
	UFUNCTION(BlueprintPure)
	bool IsPatternHitValid() const { return mIsPatternHitValid; }
	UFUNCTION(BlueprintPure)
	bool IsMaterialHitValid() const { return mIsMaterialHitValid; }
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPConstructDisqualifier>> GetConstructDisqualifiers() const { return mConstructDisqualifiers; }
	/** Limits painting to the class of `actorToFilter`. Null or the same class again removes the limit. */
	UFUNCTION(BlueprintCallable)
	void SetCustomizeClassFilter(AActor* actorToFilter);
	UFUNCTION(BlueprintPure)
	TSubclassOf<AActor> GetCurrentCustomizeClassFilter() const { return mCurrentCustomizeClassFilter; }

	UPROPERTY(BlueprintAssignable)
	FOnCustomizeFilterChanged OnCustomizeFilterChanged;

protected:
	bool CanSampleCustomizations() const override { return true; }

	UFUNCTION(BlueprintImplementableEvent)
	void OnApplyCustomization(TSubclassOf<UQPFactoryCustomizationDescriptor> customizationDesc);
	UFUNCTION(BlueprintImplementableEvent)
	void OnApplyCustomizationFailed();
	UFUNCTION(BlueprintImplementableEvent)
	void OnHitStatusChanged(
		TSubclassOf<UQPItemDescriptor> hitBuildingDesc, bool validSwatch, bool validPattern, bool validMaterial);
	UFUNCTION(BlueprintImplementableEvent)
	void OnSwatchDescriptorChanged(TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newColorDesc);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPatternDescriptorChanged(TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> newPatternDesc);
	UFUNCTION(BlueprintImplementableEvent)
	void OnMaterialDescriptorChanged(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> newMaterialDesc);
	UFUNCTION(BlueprintImplementableEvent)
	void OnSkinDescriptorChanged(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> newSkinDesc);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPatternRotationChanged(int32 patternOrientation);

	/** Sends the active customization to the server. If classFilter is set, the player can only paint actors of this class. */
	UFUNCTION(Server, Reliable)
	void Server_SetChoice(TSubclassOf<UQPFactoryCustomizationDescriptor> customizationDesc, TSubclassOf<AActor> classFilter);
	/**
	 * Paints hitActor if the player aims at it. Ignores customizationData, because a modified client could send anything. `mode` has to be
	 * EPM_Single.
	 */
	UFUNCTION(Server, Reliable)
	void Server_ExecutePaint(uint8 mode, const FFactoryCustomizationData& customizationData, AActor* hitActor);
	/** Paints the actor at which the player aims. Called repeatedly while the player holds the fire button. */
	UFUNCTION(Server, Unreliable)
	void Server_ExecutePrimaryFire();

private:
	/** Returns null if there is none. */
	TSubclassOf<UQPFactoryCustomizationDescriptor> GetActiveCustomization() const;
	void TellServerOfChoice();
	bool IsAnyHitValid() const { return mIsSwatchHitValid || mIsPatternHitValid || mIsMaterialHitValid || mIsSkinHitValid; }
	void ClearHits();
	void ForgetTarget();

	// Return true if the target accepts the active customization. Set mIsAlreadyApplied if the target already has it.

	bool CanTakeSwatch(IQPColorInterface& target);
	bool CanTakePattern(IQPColorInterface& target);
	bool CanTakeMaterial();
	bool CanTakeSkin(IQPColorInterface& target);
	/** Updates the preview and mConstructDisqualifiers. Called when the target or the customization has changed. */
	void JudgeTarget();
	void ShowPreview(IQPColorInterface& target);
	/** Shows what the target would look like if it were rebuilt with `recipe`. */
	void ShowPreviewActor(AQPBuildable& target, TSubclassOf<UQPRecipe> recipe);
	void RemovePreviewActor();
	/** Returns true if the player paints in a color that they have mixed themselves. */
	bool IsOwnColorActive() const;
	/** Returns the player's own colors, if they are active, and the chosen paint finish. */
	FFactoryCustomizationColorSlot MakeOverrideColorData() const;
	/** Returns the customization for the current target, without the parts that the target does not accept, for example patterns. */
	FFactoryCustomizationData MakeCustomizationData() const;
	/** Returns the pattern rotation for this actor. It compensates for the actor's yaw, so that patterns look the same on all buildings. */
	uint8 AlignPatternRotationWithActor(const AActor* actor) const;

	// Applying the customization, on the server

	void ApplyToTarget(const FFactoryCustomizationData& customizationData);
	bool ReplaceMaterial(const FFactoryCustomizationData& customizationData);

	void Input_SelectBuildingForCustomizeFilter(const FInputActionValue& actionValue);

	/** Material with which the outline of the preview actor is drawn. Optional */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mHoverProxyMaterial;
	/** Material that makes the target invisible while a preview actor is shown in its place */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> mInvisibleMaterialDescriptor;
	UPROPERTY()
	TObjectPtr<AActor> mPreviewActor;
	UPROPERTY()
	TSubclassOf<UQPCustomizationRecipe> mActiveRecipe;
	UPROPERTY()
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> mActiveColorSwatch;
	UPROPERTY()
	TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> mActivePatternDesc;
	UPROPERTY()
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> mActiveMaterialDesc;
	UPROPERTY()
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> mActiveSkinDesc;
	UPROPERTY()
	TSubclassOf<AActor> mCurrentCustomizeClassFilter;
	UPROPERTY()
	TArray<TSubclassOf<UQPConstructDisqualifier>> mConstructDisqualifiers;
	UPROPERTY()
	TObjectPtr<AActor> mCurrentCustomizationTarget;
	UPROPERTY()
	TObjectPtr<AActor> mCurrentlyAimedAtActor;
	/** Actor that was painted last. The player cannot paint it again before selecting another customization or mixing another color. */
	UPROPERTY()
	TObjectPtr<AActor> mLastAppliedActor;
	/** Location at which the player aims. Needed for targets that are painted in parts, such as the pixels of a sign. */
	FVector mDeferredColorLocation = FVector::ZeroVector;
	float mPrimaryFireRepeatTimer = 0;
	uint8 mPatternRotation = 0;
	bool mIsSwatchHitValid = false;
	bool mIsPatternHitValid = false;
	bool mIsMaterialHitValid = false;
	bool mIsSkinHitValid = false;
	bool mIsAlreadyApplied = false;
	bool mHasCustomizationChanged = false;
	bool mHasDeferredColorTarget = false;
	bool mIsRepeatingPrimaryFire = false;
};
