#pragma once

#include "Holograms/Logistics/PumpHeadLiftPath.h"
#include "Holograms/Logistics/QPPipelineAttachmentHologram.h"
#include "QPPipelinePumpHologram.generated.h"

class AQPBuildablePipeline;

/** The preview of a pump. Shows how high it will lift, and snaps to where the pumps before it lift no further. */
UCLASS()
class VARNHOLT_API AQPPipelinePumpHologram : public AQPPipelineAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipelinePumpHologram();
	void Tick(float dt) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;

	// For content, which draws them.

	UFUNCTION(BlueprintPure)
	const FPumpHeadLiftLocationPath& GetCurrentHeadLiftPath() const { return mCurrentHeadLiftPath; }
	/** Where else it could be placed. */
	UFUNCTION(BlueprintPure)
	const TArray<FTransform>& GetHeadLiftSnapTransforms() const { return mHeadLiftSnapTransforms; }
	/** Where its own lift ends. */
	UFUNCTION(BlueprintPure)
	TArray<FTransform> GetHeadLiftEndTransforms() const { return mHeadLiftEndTransforms; }
	UFUNCTION(BlueprintPure)
	static float GetHeadLiftPathLength(const FPumpHeadLiftLocationPath& path) { return path.GetLongestPathLength(); }
	UFUNCTION(BlueprintPure)
	static TArray<FTransform> GetTransformsAtDistanceAlongPath(const FPumpHeadLiftLocationPath& path, float distance)
	{
		return path.GetTransformsAtDistance(distance);
	}
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	static TArray<FTransform> GetTransformsAtNormalizedDistanceAlongPath(const FPumpHeadLiftLocationPath& path, float fraction);

	/** Adds, for each pipe in which the lift of a pump before it ends, how far along that pipe. */
	UFUNCTION(BlueprintCallable)
	void FindHeadLiftSnappingLocations(AQPBuildablePipeline* pipeline, TMap<AQPBuildablePipeline*, float>& inout_distances,
		TArray<FPumpHeadLiftLocationPath>& out_paths) const;
	/** Follows the pipes from a place on, until they are so much higher. Of two places on one pipe, the higher one counts. */
	UFUNCTION(BlueprintCallable)
	void FindLocationsWithHeightDifferenceOnPipeline(TMap<AQPBuildablePipeline*, float>& inout_distances,
		FPumpHeadLiftLocationPath& out_path, AQPBuildablePipeline* pipeline, const FVector& startLocation, float heightDifference,
		bool isReversed, int32 junctionsLeft, float distanceWalked) const;

protected:
	/** How exactly a place between two samples is found: halvings. */
	UPROPERTY(EditDefaultsOnly)
	int32 mOffsetEstimationBinaryDivisionCount = 8;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxJunctionRecursions = 5;
	/** Along all pipes of a branch. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxTraversalDistance = 10000;

private:
	/** Goes through the whole network of the pipe, so what it finds holds for a moment. */
	void UpdateLiftEnds(AQPBuildablePipeline* aimed);

	/** Where the lift of the pumps before that pipe ends, and how far along each. */
	TArray<TPair<TWeakObjectPtr<AQPBuildablePipeline>, float>> mLiftEnds;
	TWeakObjectPtr<AQPBuildablePipeline> mSearchedPipeline;
	double mNextSearchTime = 0;
	FPumpHeadLiftLocationPath mCurrentHeadLiftPath;
	TArray<FTransform> mHeadLiftSnapTransforms;
	TArray<FTransform> mHeadLiftEndTransforms;
};
