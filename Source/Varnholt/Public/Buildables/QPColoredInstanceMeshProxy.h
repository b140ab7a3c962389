#pragma once

#include "Buildables/QPColoredInstanceManager.h"
#include "Components/StaticMeshComponent.h"
#include "QPColoredInstanceMeshProxy.generated.h"

struct FFactoryCustomizationData;

/**
 * Mesh of a building that can be painted.
 *
 * During play, the mesh is normally drawn as an instance, together with the same mesh of other buildings. The component draws the mesh
 * itself if instancing is blocked, and while an effect changes its materials.
 */
UCLASS()
class VARNHOLT_API UQPColoredInstanceMeshProxy : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	UQPColoredInstanceMeshProxy();

	/** If true, draws the mesh as an instance, together with other buildings. If false, the component draws it. */
	UFUNCTION(BlueprintCallable)
	void SetInstanced(bool instanced);
	bool IsInstanced() const { return mInstanceHandle.IsInstanced(); }
	UFUNCTION(BlueprintPure)
	virtual bool ShouldBlockInstancing() const;
	void SetBlockInstancing(bool block) { mBlockInstancing = block; }

	/** Returns true if the mesh gets the colors of its building. Status lights return false, because they have their own colors. */
	virtual bool TakesCustomization() const { return true; }
	void SetCustomizationData(const FFactoryCustomizationData& customizationData);
	void SetHasPowerData(float newHasPower);
	void SetUserDefinedData(const TArray<float>& userData);
	/** Sets one custom data float for the materials. It is kept when the colors change. */
	void SetShownValue(int32 index, float value);
	/** Returns 0 if the value was never set. */
	float GetShownValue(int32 index) const;
	UFUNCTION(BlueprintPure)
	uint8 GetNumCustomDataFloats() const { return mNumCustomDataFloats; }
	/** Has no effect on a mesh that is already drawn. */
	void SetNumCustomDataFloats(uint8 count) { mNumCustomDataFloats = count; }
	void SetOptimizationCategory(EDistanceCullCategory category) { mOptimizationCategory = category; }
	EDistanceCullCategory GetOptimizationCategory() const { return mOptimizationCategory; }

	void BeginPlay() override;
	/** Returns false if the mesh is drawn as an instance, and not by this component. */
	bool ShouldRender() const override;
	bool ShouldCreateRenderState() const override { return ShouldBlockInstancing(); }
	bool SetStaticMesh(UStaticMesh* mesh) override;

protected:
	void OnRegister() override;
	void OnUnregister() override;
	void OnVisibilityChanged() override;
	void OnHiddenInGameChanged() override;
	void OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport) override;

	/** Gives this mesh its own custom data, which replaces the colors of the palette. */
	void SetCustomData(const TArray<float>& data);

	/** True if the mesh does not use the colors of the palette. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mBlockColoring = false;
	UPROPERTY(EditAnywhere)
	uint8 mNumCustomDataFloats = 20;

private:
	/** Adds or removes the instance, depending on SetInstanced and on the visibility of the component. */
	void UpdateInstance();
	void RemoveInstance();
	uint8 ChooseColorIndex() const;
	/** Copies the values that were set with SetShownValue into the custom data of the instance. */
	void SendShownValues();

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mBlockInstancing = false;
	/** True if the component draws the mesh itself, without instancing, while indirect lighting (Lumen) is enabled. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mBlockInstancingWithLumen = false;
	/** Read by Blueprint classes: true if some materials of the mesh have cheaper versions. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mHasScalabilityMaterial = false;
	UPROPERTY(EditAnywhere)
	EDistanceCullCategory mOptimizationCategory = EDistanceCullCategory::QPDDC_NEVERCULL;
	/** Value that was last passed to SetInstanced. BeginPlay passes true. */
	bool mWantsInstance = false;

	TArray<TPair<int32, float>> mShownValues;
	UQPColoredInstanceManager::FInstanceHandle mInstanceHandle;
	UPROPERTY(Transient)
	TObjectPtr<UQPColoredInstanceManager> mInstanceManager;
};
