#pragma once

#include "Components/SceneComponent.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "FactoryTick/QPOptimizationSettings.h"
#include "QPColoredInstanceManager.generated.h"

class UHierarchicalInstancedStaticMeshComponent;
class UQPColoredInstanceMeshProxy;

/**
 * Draws one mesh for all buildings that contain this mesh, with different colors for each building.
 *
 * There is one manager for each combination of mesh and materials: see AQPBuildableSubsystem::GetColoredInstanceManager.
 * `CustomizationValue` defines what the custom data floats of an instance mean.
 */
UCLASS()
class VARNHOLT_API UQPColoredInstanceManager : public USceneComponent
{
	GENERATED_BODY()
public:
	/** Identifies an instance. Must not move until the instance is removed, because the manager stores its address. */
	struct FInstanceHandle
	{
		bool IsInstanced() const { return HandleID != INDEX_NONE; }

		/** Custom data that was last set through this handle */
		TArray<float> CustomData;
		/** Current index of the instance, or -1 */
		int32 HandleID = INDEX_NONE;
		/** Palette slot of the instance. If it is CustomID, the instance uses the colors in CustomData. */
		uint8 ColorIndex = FFactoryCustomizationColorSlot::CustomID;
	};

	/** Copies the settings of the first component that is drawn. All instances use these settings. Called once. */
	void SetupInstanceList(const UQPColoredInstanceMeshProxy& first);
	void AddInstance(const FTransform& transform, FInstanceHandle& handle, uint8 colorIndex, int32 numCustomDataFloats);
	void RemoveInstance(FInstanceHandle& handle);
	/** Removes the drawn instances only. The handles stay unchanged. */
	void ClearInstances();
	void UpdateTransformForInstance(const FTransform& transform, int32 handleID);

	void UpdateColorForInstance(uint8 colorIndex, FInstanceHandle& handle);
	void UpdateColorForInstanceFromDataArray(const FInstanceHandle& handle);
	void SetColorForInstanceFromDataArray(const TArray<float>& colorData, FInstanceHandle& handle, bool update);
	/** Updates all colors after a change of the palette. */
	void UpdateMaterialColors();

	// These functions change only the drawn mesh, not the handle. The next color update overwrites their changes.

	void SetHasPowerData(float newHasPower, const FInstanceHandle& handle);
	void SetUserDefinedData(const TArray<float>& userData, const FInstanceHandle& handle);

	/** Replaces materials with their cheaper versions, or restores them. */
	void UpdateScalabilityMaterials(bool useScalabilityMaterials);

	UHierarchicalInstancedStaticMeshComponent* GetInstanceComponent() const { return mInstanceComponent; }
	EDistanceCullCategory GetOptimizationCategory() const { return mOptimizationCategory; }

private:
	UPROPERTY()
	TObjectPtr<UHierarchicalInstancedStaticMeshComponent> mInstanceComponent;
	/** Handle of each instance, by instance index */
	TArray<FInstanceHandle*> mHandles;
	EDistanceCullCategory mOptimizationCategory = EDistanceCullCategory::QPDDC_NEVERCULL;
};
