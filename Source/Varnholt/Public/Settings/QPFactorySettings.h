#pragma once

#include "Curves/CurveFloat.h"
#include "Settings/QPSettings.h"
#include "Templates/SubclassOf.h"
#include "QPFactorySettings.generated.h"

class AQPBoomBoxPlayer;
class AQPBuildGun;
class AQPCrate;
class AQPResourceMiner;
class AQPResourceScanner;
class UAkAudioEvent;
class UMaterialInterface;
class UMaterialParameterCollection;
class UQPBlueprintShortcut;
class UQPEmoteShortcut;
class UQPFactoryCustomizationShortcut;
class UQPItemDescriptor;
class UQPMaterialEffect_Build;
class UQPRecipeShortcut;
class UStaticMesh;

/** How thick a fluid has to be for a puddle of that depth. */
USTRUCT()
struct FViscosityToPuddlePair
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	float Viscosity = 0.f;
	UPROPERTY(EditAnywhere)
	float Puddle = 0.f;
};

/** How building looks, sounds and feels, and which classes the player's tools are. */
UCLASS()
class VARNHOLT_API UQPFactorySettings : public UQPSettings
{
	GENERATED_BODY()
public:
	UQPFactorySettings();

	static const UQPFactorySettings* Get();

	/** How deep a puddle has to be for a fluid as thick as that, from 0 to 0.9. */
	static float GetPuddleRequirementForViscosity(float viscosity);
	/** Null when there are none. */
	UFUNCTION(BlueprintPure)
	static UAkAudioEvent* GetRandomConstructionSound();
	UFUNCTION(BlueprintPure)
	static UAkAudioEvent* GetRandomDismantleSound();

	// Previews.

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultValidPlacementMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultValidPlacementMaterialSimplified;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultInvalidPlacementMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultInputConnectionMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultOutputConnectionMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultNeutralConnectionMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultPowerConnectionMaterial;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mDefaultFactoryColor_Primary = FLinearColor::Transparent;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mDefaultFactoryColor_Secondary = FLinearColor::Transparent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDefaultAttachmentPointConnectionMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDefaultConveyorConnectionFrameMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDefaultConveyorConnectionArrowMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDefaultPipeConnectionFrameMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDefaultPipeConnectionArrowMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDefaultPowerConnectionMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mClearanceMesh;
	/** For scripts: the game itself shows room in the material of blueprints. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mClearanceMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mHologramLoopSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mHologramSnapSound;

	// Lines that help to align them.

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mBuildGuideMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mBuildGuideMaterial;
	UPROPERTY(EditDefaultsOnly)
	float mBuildGuideWidth = 30.f;
	UPROPERTY(EditDefaultsOnly)
	FColor mGuidelineColorInput = FColor(128, 20, 10);
	UPROPERTY(EditDefaultsOnly)
	FColor mGuidelineColorOutput = FColor(10, 128, 20);
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FRuntimeFloatCurve mGuidelineSnappingDistanceThresholdCurve;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mGuidelineDisplayDistanceThreshold = 0.f;
	/** Degrees. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mGuidelineConnectionAngleThreshold = 15.f;

	// Blueprints.

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mBlueprintDirectionIndicatorMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mBlueprintDirectionIndicatorMaterial;
	UPROPERTY(EditDefaultsOnly)
	float mBlueprintDirectionMeshScale = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mBlueprintDirectionMeshForwardOffset = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mBlueprintDirectionMeshHeightOffset = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mBlueprintDirectionMeshRotation = 0.f;
	UPROPERTY(EditDefaultsOnly)
	bool mBlueprintDirectionMeshPlaceOnGround = true;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mBlueprintProxyMaterial;

	// Putting up and taking down.

	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mConstructionSounds;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mDismantleSounds;
	/** What players build with. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildGun> mBuildGunClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPMaterialEffect_Build> mBuildEffect;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPMaterialEffect_Build> mDismantleEffect;
	/** For scripts: the game itself outlines what is about to be taken down. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDismantlePendingMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mLegMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mFootMesh;
	UPROPERTY(EditDefaultsOnly)
	float mMaxFeetLength = 1000.f;

	// What players carry and leave behind.

	/** Holds what somebody drops. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPCrate> mInventoryDropCrate;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPResourceScanner> mResourceScannerClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPResourceMiner> mResourceMinerClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBoomBoxPlayer> mBoomBoxPlayerClass;
	/** The item that a music box is while it is carried. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mBoomBoxEquipmentDesc;

	// Hotbars.

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipeShortcut> mRecipeShortcutClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationShortcut> mCustomizationShortcutClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEmoteShortcut> mEmoteShortcutClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBlueprintShortcut> mBlueprintShortcutClass;
	/** Names of the input actions of the slots. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mShortcutMap;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumHotbars = 2;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumSlotsPerHotbar = 10;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumSlotsPerHotbarOnConsoles = 8;

	// Fluids.

	UPROPERTY(EditDefaultsOnly)
	int32 mFluidToInventoryStackRate = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventoryStackToFluidRate = 0;
	UPROPERTY(EditDefaultsOnly)
	float mAddedPipeProductionPressure = 0.f;
	/** Thin ones first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FViscosityToPuddlePair> mViscosityToPuddlePairs;

	/** Its "Scale" widens the picture towards the edges. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mPaniniProjectionCollection;
};
