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

/** The preview of a pole. Previews of belts carry some along and set their height. */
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
	/** Takes the mesh that is nearest to it, or as many poles as fit. */
	void SetPoleHeight(float height);
	float GetActiveMeshHeight() const { return mPoleMesh.Height; }
	bool CanAdjustHeight() const { return mCanAdjustHeight; }

protected:
	float GetWantedHeight() const override { return mPoleHeight; }
	bool IsAdjustingHeight() const override { return mBuildStep == EPoleHologramBuildStep::PHBS_AdjustHeight; }
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	/** What stands on the pole is on top of the mesh. */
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
	/** The top. */
	UPROPERTY()
	TObjectPtr<USceneComponent> mPoleHeightComponent;
	/** There are meshes for several heights. */
	bool mCanAdjustHeight = false;
	EPoleHologramBuildStep mBuildStep = EPoleHologramBuildStep::PHBS_PlacementAndRotation;

private:
	FPoleHeightMesh FindBestHeightMesh(float height) const;
};
