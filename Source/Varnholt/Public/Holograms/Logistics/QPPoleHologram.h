#pragma once

#include "Holograms/Logistics/QPSupportHologram.h"
#include "QPPoleHologram.generated.h"

class UStaticMeshComponent;

UENUM(BlueprintType)
enum class EPoleHologramBuildStep : uint8
{
	PHBS_PlacementAndRotation,
	PHBS_AdjustHeight
};

/** Preview of a pole. The preview of a belt has pole previews as children, and sets their height. */
UCLASS()
class VARNHOLT_API AQPPoleHologram : public AQPSupportHologram
{
	GENERATED_BODY()
public:
	AQPPoleHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	void ResetBuildSteps() override;

	float GetPoleHeight() const { return mPoleHeight; }
	/** Uses the mesh with the closest height if CanAdjustHeight() is true. Otherwise, stacks poles if possible. */
	void SetPoleHeight(float height);
	float GetActiveMeshHeight() const { return mPoleMesh.Height; }
	bool CanAdjustHeight() const { return mCanAdjustHeight; }

protected:
	float GetWantedHeight() const override { return mPoleHeight; }
	bool IsAdjustingHeight() const override { return mBuildStep == EPoleHologramBuildStep::PHBS_AdjustHeight; }
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	/** Moves mPoleHeightComponent to the upper end of the mesh. */
	void UpdatePoleHeightRelativeLoc();
	void UpdatePoleMesh();
	UFUNCTION()
	void OnRep_PoleHeight() { SetPoleHeight(mPoleHeight); }

	UPROPERTY()
	FPoleHeightMesh mPoleMesh;
	UPROPERTY(ReplicatedUsing = OnRep_PoleHeight, CustomSerialization)
	float mPoleHeight = 0.f;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mPoleMeshComponent;
	/** Component at the top of the pole */
	UPROPERTY()
	TObjectPtr<USceneComponent> mPoleHeightComponent;
	/** True if there are meshes for several heights. */
	bool mCanAdjustHeight = false;
	EPoleHologramBuildStep mBuildStep = EPoleHologramBuildStep::PHBS_PlacementAndRotation;

private:
	FPoleHeightMesh FindBestHeightMesh(float height) const;
};
