#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "Items/QPPoleDescriptor.h"
#include "QPSupportHologram.generated.h"

class UInstancedStaticMeshComponent;

/**
 * What the previews of poles and pipe stands share. The foot is placed first, then the aim says how high it goes.
 *
 * Kinds with meshes for several heights take the nearest one. Kinds that stack grow by whole buildings, each built for itself.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPSupportHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPSupportHologram();

	void BeginPlay() override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	/** On top of another one of those that stack. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	void OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) override { ResetBuildSteps(); }
	/** Back to placing the foot. */
	virtual void ResetBuildSteps() {}
	bool CanNudgeHologram() const override;
	void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const override;
	/** All that stand on each other are paid for. */
	int32 GetBaseCostMultiplier() const override { return GetNumStacked() + 1; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

protected:
	/** As aimed at, whatever meshes there are. */
	virtual float GetWantedHeight() const { return 0.f; }
	/** The foot stands. */
	virtual bool IsAdjustingHeight() const { return false; }
	/** Nothing turns it any more. */
	bool ScrollPart(int32 degrees) override { return IsAdjustingHeight(); }
	void CheckValidPlacement() override;

	bool IsStacking() const { return mCanStack && IsCurrentBuildMode(mBuildModeZoop); }
	/** How many stand on the first one, in the mode for that. */
	int32 GetNumStacked() const;
	TSubclassOf<UQPPoleDescriptor> GetPoleDescriptor() const { return GetItemDescriptor().Get(); }
	void ShowStack(const USceneComponent* firstMesh);
	/** Around a mesh of that height. */
	void UpdateHeightClearance(float height);

	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedMeshComponent;
	/** At most so many on top of the first. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxZoopAmount = 9;
	/** The mode in which they are stacked. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeZoop;
	/** Half as wide as the room it needs, and how much of it lies above the mesh, halved. */
	UPROPERTY(EditDefaultsOnly)
	FVector mClearanceExtent = FVector::ZeroVector;
	bool mCanStack = false;
	float mStackHeight = 200.f;

private:
	FQPClearanceData mHeightClearanceData;
};
