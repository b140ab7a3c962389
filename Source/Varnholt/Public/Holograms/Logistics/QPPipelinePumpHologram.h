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

	// Head lift paths. The head lift of a pump is the height to which it can raise fluid. Blueprint classes draw the paths.

	UFUNCTION(BlueprintPure)
	const FPumpHeadLiftLocationPath& GetCurrentHeadLiftPath() const { return mCurrentHeadLiftPath; }
	/** Locations where the head lift of existing pumps ends, except the location to which the preview is snapped */
	UFUNCTION(BlueprintPure)
	const TArray<FTransform>& GetHeadLiftSnapTransforms() const { return mHeadLiftSnapTransforms; }
	/** Locations where the head lift of the new pump will end */
	UFUNCTION(BlueprintPure)
	TArray<FTransform> GetHeadLiftEndTransforms() const { return mHeadLiftEndTransforms; }
	UFUNCTION(BlueprintPure)
	static float GetHeadLiftPathLength(const FPumpHeadLiftLocationPath& path) { return path.GetLongestPathLength(); }
	UFUNCTION(BlueprintPure)
	static TArray<FTransform> GetTransformsAtDistanceAlongPath(const FPumpHeadLiftLocationPath& path, float distance)
	{
		return path.GetTransformsAtDistance(distance);
	}
	/** @param fraction part of the path's length, from 0 to 1 */
	UFUNCTION(BlueprintPure)
	static TArray<FTransform> GetTransformsAtNormalizedDistanceAlongPath(const FPumpHeadLiftLocationPath& path, float fraction);

	/**
	 * Searches the pipe network of `pipeline` for the locations at which the head lift of existing pumps ends. Adds them to
	 * inout_distances: for each pipe, the distance along this pipe.
	 */
	UFUNCTION(BlueprintCallable)
	void FindHeadLiftSnappingLocations(AQPBuildablePipeline* pipeline, TMap<AQPBuildablePipeline*, float>& inout_distances,
		TArray<FPumpHeadLiftLocationPath>& out_paths) const;
	/**
	 * Follows the pipes from startLocation up to the locations that are heightDifference higher. Adds these locations to inout_distances,
	 * and the way to them to out_path. If inout_distances already contains a higher location on the same pipe, keeps that one.
	 */
	UFUNCTION(BlueprintCallable)
	void FindLocationsWithHeightDifferenceOnPipeline(TMap<AQPBuildablePipeline*, float>& inout_distances,
		FPumpHeadLiftLocationPath& out_path, AQPBuildablePipeline* pipeline, const FVector& startLocation, float heightDifference,
		bool isReversed, int32 junctionsLeft, float distanceWalked) const;

protected:
	/**
	 * Precision of the search for the end of a head lift. The search checks every 50 cm of the pipe, and then halves the last 50 cm this
	 * number of times.
	 */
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
