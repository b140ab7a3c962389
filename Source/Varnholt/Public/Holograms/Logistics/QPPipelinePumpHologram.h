#pragma once

#include "Holograms/Logistics/PumpHeadLiftPath.h"
#include "Holograms/Logistics/QPPipelineAttachmentHologram.h"
#include "QPPipelinePumpHologram.generated.h"

class AQPBuildablePipeline;

/** Preview of a pump. Shows how far the new pump will lift fluid, and snaps to the locations where the head lift of existing pumps ends. */
UCLASS()
class VARNHOLT_API AQPPipelinePumpHologram : public AQPPipelineAttachmentHologram
{
	GENERATED_BODY()
public:
	AQPPipelinePumpHologram();
	void Tick(float dt) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;

	// Head lift paths, drawn by Blueprint classes. The head lift is the height to which a pump can raise fluid.

	UFUNCTION(BlueprintPure)
	const FPumpHeadLiftLocationPath& GetCurrentHeadLiftPath() const { return mCurrentHeadLiftPath; }
	/** Locations where the head lift of existing pumps ends, except the location to which the preview is snapped */
	UFUNCTION(BlueprintPure)
	const TArray<FTransform>& GetHeadLiftSnapTransforms() const { return mHeadLiftSnapTransforms; }
	/** Locations where the head lift of the new pump will end, at most one for each pipe */
	UFUNCTION(BlueprintPure)
	TArray<FTransform> GetHeadLiftEndTransforms() const { return mHeadLiftEndTransforms; }
	UFUNCTION(BlueprintPure)
	static float GetHeadLiftPathLength(const FPumpHeadLiftLocationPath& path) { return path.GetLongestPathLength(); }
	UFUNCTION(BlueprintPure)
	static TArray<FTransform> GetTransformsAtDistanceAlongPath(const FPumpHeadLiftLocationPath& path, float distance)
	{
		return path.GetTransformsAtDistance(distance);
	}
	/** @param fraction   part of the path's length, from 0 to 1 */
	UFUNCTION(BlueprintPure)
	static TArray<FTransform> GetTransformsAtNormalizedDistanceAlongPath(const FPumpHeadLiftLocationPath& path, float fraction);

	/** Finds the points up to which existing pumps can lift the fluid. inout_distances stores the position of one point on each pipe. */
	UFUNCTION(BlueprintCallable)
	void FindHeadLiftSnappingLocations(AQPBuildablePipeline* pipeline, TMap<AQPBuildablePipeline*, float>& inout_distances,
		TArray<FPumpHeadLiftLocationPath>& out_paths) const;
	/**
	 * Finds where the pipes reach the height of startLocation plus heightDifference. If a pipe already has such a point, keeps the higher
	 * one.
	 */
	UFUNCTION(BlueprintCallable)
	void FindLocationsWithHeightDifferenceOnPipeline(TMap<AQPBuildablePipeline*, float>& inout_distances,
		FPumpHeadLiftLocationPath& out_path, AQPBuildablePipeline* pipeline, const FVector& startLocation, float heightDifference,
		bool isReversed, int32 junctionsLeft, float distanceWalked) const;

protected:
	/** Number of bisections that refine the found point after a search in steps of 50 cm. */
	UPROPERTY(EditDefaultsOnly)
	int32 mOffsetEstimationBinaryDivisionCount = 8;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxJunctionRecursions = 5;
	/** Maximum length of each branch that the search follows, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mMaxTraversalDistance = 10000;

private:
	/** Updates mLiftEnds. The search visits the whole pipe network, so its result is reused for a short time. */
	void UpdateLiftEnds(AQPBuildablePipeline* aimed);

	/** Locations where the head lift of existing pumps ends: the pipe, and the distance along it */
	TArray<TPair<TWeakObjectPtr<AQPBuildablePipeline>, float>> mLiftEnds;
	TWeakObjectPtr<AQPBuildablePipeline> mSearchedPipeline;
	double mNextSearchTime = 0;
	FPumpHeadLiftLocationPath mCurrentHeadLiftPath;
	TArray<FTransform> mHeadLiftSnapTransforms;
	TArray<FTransform> mHeadLiftEndTransforms;
};
