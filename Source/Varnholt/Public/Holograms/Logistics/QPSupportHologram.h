#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "Items/QPPoleDescriptor.h"
#include "QPSupportHologram.generated.h"

class UInstancedStaticMeshComponent;

/**
 * Base class for the previews of poles and pipe supports. The player first places the foot, and then aims at the height.
 *
 * If a class has meshes for several heights, the closest one is used. Stackable classes reach the height by a stack of buildings, each of
 * which is built separately.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPSupportHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPSupportHologram();

	void BeginPlay() override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	/** Snaps on top of another stackable pole. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	void OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) override { ResetBuildSteps(); }
	/** Goes back to the first build step, in which the player places the foot of the support. */
	virtual void ResetBuildSteps() {}
	bool CanNudgeHologram() const override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const override;
	/** Each building in the stack costs the full price. */
	int32 GetBaseCostMultiplier() const override { return GetNumStacked() + 1; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

protected:
	/** Height at which the player aims. The support may differ, because meshes have fixed heights. */
	virtual float GetWantedHeight() const { return 0.f; }
	/** Returns true once the foot of the support is placed. The player then chooses the height. */
	virtual bool IsAdjustingHeight() const { return false; }
	/** Prevents rotation while the player chooses the height. */
	bool ScrollPart(int32 degrees) override { return IsAdjustingHeight(); }
	void CheckValidPlacement() override;

	bool IsStacking() const { return mCanStack && IsCurrentBuildMode(mBuildModeZoop); }
	/** Returns the number of buildings on top of the first one. 0 unless the build mode for stacking is active. */
	int32 GetNumStacked() const;
	TSubclassOf<UQPPoleDescriptor> GetPoleDescriptor() const { return GetItemDescriptor().Get(); }
	void ShowStack(const USceneComponent* firstMesh);
	/** Adapts the clearance box to a mesh of this height, in cm. */
	void UpdateHeightClearance(float height);

	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedMeshComponent;
	/** Maximum number of buildings on top of the first one */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxZoopAmount = 9;
	/** Build mode for stacking */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeZoop;
	/** X and Y are half the size of the clearance box. The box ends 2 * Z above the mesh. */
	UPROPERTY(EditDefaultsOnly)
	FVector mClearanceExtent = FVector::ZeroVector;
	bool mCanStack = false;
	float mStackHeight = 200.f;

private:
	FQPClearanceData mHeightClearanceData;
};
