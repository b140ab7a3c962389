#pragma once

#include "Components/SceneComponent.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "FactoryTick/QPOptimizationSettings.h"
#include "QPColoredInstanceManager.generated.h"

class UHierarchicalInstancedStaticMeshComponent;
class UQPColoredInstanceMeshProxy;

/**
 * Draws one mesh for all buildings that have it, each in its own colours.
 *
 * There is one for each set of mesh and materials: AQPBuildableSubsystem::GetColoredInstanceManager. What the floats of an instance
 * mean is told by `CustomizationValue`.
 */
UCLASS()
class VARNHOLT_API UQPColoredInstanceManager : public USceneComponent
{
	GENERATED_BODY()
public:
	/** Names an instance. Whoever has it drawn keeps the handle in one place until the instance is removed. */
	struct FInstanceHandle
	{
		bool IsInstanced() const { return HandleID != INDEX_NONE; }

		/** As last set through the handle. */
		TArray<float> CustomData;
		/** Its place among the instances, now. */
		int32 HandleID = INDEX_NONE;
		/** Whose colours it shows; those in the data for the last number. */
		uint8 ColorIndex = FFactoryCustomizationColorSlot::CustomID;
	};

	/** Once, with the first of the meshes: all others are drawn as it would be. */
	void SetupInstanceList(const UQPColoredInstanceMeshProxy& first);
	void AddInstance(const FTransform& transform, FInstanceHandle& handle, uint8 colorIndex, int32 numCustomDataFloats);
	void RemoveInstance(FInstanceHandle& handle);
	/** Only what is drawn: the handles stay as they are. */
	void ClearInstances();
	void UpdateTransformForInstance(const FTransform& transform, int32 handleID);

	/** Gives it the colours of a slot of the palette. */
	void UpdateColorForInstance(uint8 colorIndex, FInstanceHandle& handle);
	void UpdateColorForInstanceFromDataArray(const FInstanceHandle& handle);
	void SetColorForInstanceFromDataArray(const TArray<float>& colorData, FInstanceHandle& handle, bool update);
	/** The palette has changed. */
	void UpdateMaterialColors();

	// Until the handle's own data is shown anew.

	void SetHasPowerData(float newHasPower, const FInstanceHandle& handle);
	void SetUserDefinedData(const TArray<float>& userData, const FInstanceHandle& handle);

	/** Exchanges its materials for cheaper ones, or back. */
	void UpdateScalabilityMaterials(bool useScalabilityMaterials);

	UHierarchicalInstancedStaticMeshComponent* GetInstanceComponent() const { return mInstanceComponent; }
	EDistanceCullCategory GetOptimizationCategory() const { return mOptimizationCategory; }

private:
	UPROPERTY()
	TObjectPtr<UHierarchicalInstancedStaticMeshComponent> mInstanceComponent;
	/** In the order of the instances. */
	TArray<FInstanceHandle*> mHandles;
	EDistanceCullCategory mOptimizationCategory = EDistanceCullCategory::QPDDC_NEVERCULL;
};
