#pragma once

#include "BuildGun/QPBuildGunState.h"
#include "GameFramework/Actor.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPBuildGunStatePaint.generated.h"

class IQPColorInterface;
class UQPConstructDisqualifier;
class UMaterialInterface;
class UQPCustomizationRecipe;
struct FInputActionValue;

/** On what a customization is applied. So far only the first has an effect of its own. */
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
 * Gives buildings another colour, pattern, material or skin, one kind at a time.
 *
 * Each machine judges by itself whether what the gun points at can take it. The player's own shows it in advance; the server applies it,
 * and goes on while the button is held.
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

	// What to apply.

	UFUNCTION(BlueprintCallable)
	void SetActiveRecipe(TSubclassOf<UQPCustomizationRecipe> customizationRecipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPCustomizationRecipe> GetActiveRecipe() const { return mActiveRecipe; }
	UFUNCTION(BlueprintPure)
	bool IsRecipeActive(TSubclassOf<UQPCustomizationRecipe> inClass) const { return inClass && inClass == mActiveRecipe; }
	/** In the place of any other kind. */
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
	/** Nothing while building is free. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetCustomizationCost() const;

	// Whether what the gun points at can take it.

	UFUNCTION(BlueprintPure)
	bool IsSwatchHitValid() const { return mIsSwatchHitValid; }
	UFUNCTION(BlueprintPure)
	bool IsPatternHitValid() const { return mIsPatternHitValid; }
	UFUNCTION(BlueprintPure)
	bool IsMaterialHitValid() const { return mIsMaterialHitValid; }
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPConstructDisqualifier>> GetConstructDisqualifiers() const { return mConstructDisqualifiers; }
	/** Only things of exactly this class are painted. The same class again, or null, ends that. */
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

	/** What the player has chosen since the gun began to paint. */
	UFUNCTION(Server, Reliable)
	void Server_SetChoice(TSubclassOf<UQPFactoryCustomizationDescriptor> customizationDesc, TSubclassOf<AActor> classFilter);
	/** Only for what the server's own gun points at, and what it would apply itself. */
	UFUNCTION(Server, Reliable)
	void Server_ExecutePaint(uint8 mode, const FFactoryCustomizationData& customizationData, AActor* hitActor);
	/** Once more, while the button is held. */
	UFUNCTION(Server, Unreliable)
	void Server_ExecutePrimaryFire();

private:
	/** Whatever kind it is; null for none. */
	TSubclassOf<UQPFactoryCustomizationDescriptor> GetActiveCustomization() const;
	void TellServerOfChoice();
	bool IsAnyHitValid() const { return mIsSwatchHitValid || mIsPatternHitValid || mIsMaterialHitValid || mIsSkinHitValid; }
	void ClearHits();
	void ForgetTarget();

	// One for each kind. They say whether the target can take it, and set `mIsAlreadyApplied`.

	bool CanTakeSwatch(IQPColorInterface& target);
	bool CanTakePattern(IQPColorInterface& target);
	bool CanTakeMaterial();
	bool CanTakeSkin(IQPColorInterface& target);
	/** After a change. */
	void JudgeTarget();
	void ShowPreview(IQPColorInterface& target);
	/** Shows the target as another recipe builds it. */
	void ShowPreviewActor(AQPBuildable& target, TSubclassOf<UQPRecipe> recipe);
	void RemovePreviewActor();
	/** What the valid kinds come to, for the present target. */
	FFactoryCustomizationData MakeCustomizationData() const;
	/** So that one notch is a quarter turn of the building, whatever way it faces. */
	uint8 AlignPatternRotationWithActor(const AActor* actor) const;

	// Server.

	void ApplyToTarget(const FFactoryCustomizationData& customizationData);
	bool ReplaceMaterial(const FFactoryCustomizationData& customizationData);

	void Input_SelectBuildingForCustomizeFilter(const FInputActionValue& actionValue);

	/** Of the outline of such a preview; null for that of the meshes. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mHoverProxyMaterial;
	/** Hides the target behind it. */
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
	/** Own colours may be applied to it again only after something else. */
	UPROPERTY()
	TObjectPtr<AActor> mLastAppliedActor;
	/** Where on the target the paint goes, for those that are not painted whole. */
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
