#pragma once

#include "Buildables/QPColoredInstanceManager.h"
#include "Components/StaticMeshComponent.h"
#include "QPColoredInstanceMeshProxy.generated.h"

struct FFactoryCustomizationData;

/**
 * A mesh of a building that can be painted.
 *
 * While the building plays, an instance is drawn in its place, together with those of all other buildings that have the same mesh. It
 * draws itself where that is blocked, and while an effect changes its materials.
 */
UCLASS()
class VARNHOLT_API UQPColoredInstanceMeshProxy : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	UQPColoredInstanceMeshProxy();

	/** Off: it draws itself. On: an instance does, as long as the component is to be seen at all. */
	UFUNCTION(BlueprintCallable)
	void SetInstanced(bool instanced);
	bool IsInstanced() const { return mInstanceHandle.IsInstanced(); }
	/** Whether it always draws itself. */
	UFUNCTION(BlueprintPure)
	virtual bool ShouldBlockInstancing() const;
	void SetBlockInstancing(bool block) { mBlockInstancing = block; }

	/** Whether it is painted with its building. Status lights have colours of their own. */
	virtual bool TakesCustomization() const { return true; }
	void SetCustomizationData(const FFactoryCustomizationData& customizationData);
	void SetHasPowerData(float newHasPower);
	void SetUserDefinedData(const TArray<float>& userData);
	/** One number for its materials, beside the colours: a charge, a level. It stays whatever colour the building gets. */
	void SetShownValue(int32 index, float value);
	/** 0 until it is set. */
	float GetShownValue(int32 index) const;
	UFUNCTION(BlueprintPure)
	uint8 GetNumCustomDataFloats() const { return mNumCustomDataFloats; }
	/** Before it is drawn. */
	void SetNumCustomDataFloats(uint8 count) { mNumCustomDataFloats = count; }
	void SetOptimizationCategory(EDistanceCullCategory category) { mOptimizationCategory = category; }
	EDistanceCullCategory GetOptimizationCategory() const { return mOptimizationCategory; }

	void BeginPlay() override;
	/** Not while an instance is drawn in its place. */
	bool ShouldRender() const override;
	bool ShouldCreateRenderState() const override { return ShouldBlockInstancing(); }
	bool SetStaticMesh(UStaticMesh* mesh) override;

protected:
	void OnRegister() override;
	void OnUnregister() override;
	void OnVisibilityChanged() override;
	void OnHiddenInGameChanged() override;
	void OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport) override;

	/** Shows these in place of a palette's colours. */
	void SetCustomData(const TArray<float>& data);

	/** It keeps out of the palette. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mBlockColoring = false;
	UPROPERTY(EditAnywhere)
	uint8 mNumCustomDataFloats = 20;

private:
	/** Adds or removes the instance, as things stand now. */
	void UpdateInstance();
	void RemoveInstance();
	uint8 ChooseColorIndex() const;
	/** Puts the numbers of SetShownValue among those of the instance. */
	void SendShownValues();

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mBlockInstancing = false;
	/** Indirect light needs the mesh itself. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mBlockInstancingWithLumen = false;
	/** For content: some of its materials have cheaper ones. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mHasScalabilityMaterial = false;
	UPROPERTY(EditAnywhere)
	EDistanceCullCategory mOptimizationCategory = EDistanceCullCategory::QPDDC_NEVERCULL;
	/** Somebody wants it instanced: so it is from its begin of play on. */
	bool mWantsInstance = false;

	TArray<TPair<int32, float>> mShownValues;
	UQPColoredInstanceManager::FInstanceHandle mInstanceHandle;
	UPROPERTY(Transient)
	TObjectPtr<UQPColoredInstanceManager> mInstanceManager;
};
