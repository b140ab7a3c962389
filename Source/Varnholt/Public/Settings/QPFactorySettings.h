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

USTRUCT()
struct FViscosityToPuddlePair
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	float Viscosity = 0.f;
	UPROPERTY(EditAnywhere)
	float Puddle = 0.f;
};

/** Settings for the appearance and sounds of construction, and the classes of the player's tools. */
UCLASS()
class VARNHOLT_API UQPFactorySettings : public UQPSettings
{
	GENERATED_BODY()
public:
	UQPFactorySettings();

	static const UQPFactorySettings* Get();

	/** Returns the puddle value for this viscosity, interpolated from mViscosityToPuddlePairs. At most 0.9. */
	static float GetPuddleRequirementForViscosity(float viscosity);
	// Both functions return null if no sounds are configured.
	UFUNCTION(BlueprintPure)
	static UAkAudioEvent* GetRandomConstructionSound();
	UFUNCTION(BlueprintPure)
	static UAkAudioEvent* GetRandomDismantleSound();

	// Previews (holograms) of buildings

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
	/** Used by Blueprint classes only. C++ code shows mClearanceMesh with mBlueprintProxyMaterial instead. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mClearanceMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mHologramLoopSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mHologramSnapSound;

	// Guidelines that help to align holograms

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
	/** Maximum angle, in degrees, by which the two connections of a guideline may deviate from facing each other. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mGuidelineConnectionAngleThreshold = 15.f;

	// Blueprints that players design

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

	// Building and dismantling

	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mConstructionSounds;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> mDismantleSounds;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildGun> mBuildGunClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPMaterialEffect_Build> mBuildEffect;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPMaterialEffect_Build> mDismantleEffect;
	/** Used only by Blueprints. The game itself draws an outline around buildings that are about to be dismantled. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDismantlePendingMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mLegMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mFootMesh;
	UPROPERTY(EditDefaultsOnly)
	float mMaxFeetLength = 1000.f;

	// Equipment and dropped items

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPCrate> mInventoryDropCrate;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPResourceScanner> mResourceScannerClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPResourceMiner> mResourceMinerClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBoomBoxPlayer> mBoomBoxPlayerClass;
	/** Item that represents a boombox while a player carries it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mBoomBoxEquipmentDesc;

	// Hotbars

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipeShortcut> mRecipeShortcutClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationShortcut> mCustomizationShortcutClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEmoteShortcut> mEmoteShortcutClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBlueprintShortcut> mBlueprintShortcutClass;
	/** Names of the input actions that select the slots of the hotbar, by slot. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mShortcutMap;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumHotbars = 2;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumSlotsPerHotbar = 10;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumSlotsPerHotbarOnConsoles = 8;

	// Fluids

	UPROPERTY(EditDefaultsOnly)
	int32 mFluidToInventoryStackRate = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventoryStackToFluidRate = 0;
	UPROPERTY(EditDefaultsOnly)
	float mAddedPipeProductionPressure = 0.f;
	/** Has to be sorted by viscosity, lowest first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FViscosityToPuddlePair> mViscosityToPuddlePairs;

	/** Material parameters of the Panini projection. The parameter "Scale" stretches the picture towards its edges. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mPaniniProjectionCollection;
};
