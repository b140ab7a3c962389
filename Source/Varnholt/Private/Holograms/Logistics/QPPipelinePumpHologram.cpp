#include "Holograms/Logistics/QPPipelinePumpHologram.h"

#include "Components/SplineComponent.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineJunction.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionComponent.h"

using namespace ESplineCoordinateSpace;

static constexpr float CentimetresPerMetre = 100.f;

AQPPipelinePumpHologram::AQPPipelinePumpHologram()
{
	PrimaryActorTick.bCanEverTick = true;
}

TArray<FTransform> AQPPipelinePumpHologram::GetTransformsAtNormalizedDistanceAlongPath(
	const FPumpHeadLiftLocationPath& path, float fraction)
{
	return path.GetTransformsAtDistance(FMath::Clamp(fraction, 0.f, 1.f) * path.GetLongestPathLength());
}

/** Returns true if the direction is opposite to the pipe's spline at that location. */
static bool IsAgainstPipe(const AQPBuildablePipeline* pipeline, const FVector& location, const FVector& direction)
{
	return (pipeline->GetSplineComponent()->FindDirectionClosestToWorldLocation(location, World) | direction) <= 0;
}

void AQPPipelinePumpHologram::Tick(float dt)
{
	Super::Tick(dt);
	mHeadLiftEndTransforms.Reset();
	AQPBuildablePipeline* const pipeline = Cast<AQPBuildablePipeline>(mSnappedPipe.Get());
	const AQPBuildablePipelinePump* const pump = GetDefaultBuildable<AQPBuildablePipelinePump>();
	if (!IsValid(pipeline) || !pump || GetNetMode() == NM_DedicatedServer)
	{
		mHeadLiftSnapTransforms.Reset();
		mCurrentHeadLiftPath.Clear();
		return;
	}
	TMap<AQPBuildablePipeline*, float> distances;
	FindLocationsWithHeightDifferenceOnPipeline(distances, mCurrentHeadLiftPath, pipeline, GetActorLocation(),
		pump->GetDesignHeadLift() * CentimetresPerMetre, IsAgainstPipe(pipeline, GetActorLocation(), GetActorForwardVector()),
		mMaxJunctionRecursions, 0);
	for (const auto& [reached, distance] : distances)
	{
		mHeadLiftEndTransforms.Add(reached->GetSplineComponent()->GetTransformAtDistanceAlongSpline(distance, World));
	}
}

bool AQPPipelinePumpHologram::TrySnapToActor(const FHitResult& hitResult)
{
	constexpr double SnapRadius = 200;
	AQPBuildablePipeline* const aimed = Cast<AQPBuildablePipeline>(hitResult.GetActor());
	if (mBuildStep != EPipeAttachmentBuildStep::PABS_PlacementAndDirection || !aimed)
	{
		return Super::TrySnapToActor(hitResult);
	}
	UpdateLiftEnds(aimed);
	mHeadLiftSnapTransforms.Reset();
	bool hasSnapped = false;
	const FVector aim = aimed->GetSplineComponent()->GetLocationAtDistanceAlongSpline(
		aimed->FindOffsetClosestToLocation(hitResult.Location), World);
	for (const auto& [reached, distance] : mLiftEnds)
	{
		AQPBuildablePipeline* const pipeline = reached.Get();
		if (!pipeline)
		{
			continue;
		}
		const FTransform place = pipeline->GetSplineComponent()->GetTransformAtDistanceAlongSpline(distance, World);
		if (pipeline != aimed || FVector::Dist(place.GetLocation(), aim) > SnapRadius)
		{
			mHeadLiftSnapTransforms.Add(place);
			continue;
		}
		hasSnapped = true;
		ResetSnapping();
		mSnappedPipe = pipeline;
		mSnappedPipeOffset = distance;
		SetActorLocationAndRotation(
			place.GetLocation(), MakeRotationInPipe(place.GetRotation().GetForwardVector(), place.GetRotation().GetUpVector()));
	}
	return hasSnapped || Super::TrySnapToActor(hitResult);
}

void AQPPipelinePumpHologram::UpdateLiftEnds(AQPBuildablePipeline* aimed)
{
	constexpr double UntilItLooksAgain = 0.5;
	const double now = GetWorld()->GetTimeSeconds();
	if (mSearchedPipeline == aimed && now < mNextSearchTime)
	{
		return;
	}
	mSearchedPipeline = aimed;
	mNextSearchTime = now + UntilItLooksAgain;
	TMap<AQPBuildablePipeline*, float> distances;
	TArray<FPumpHeadLiftLocationPath> paths;
	FindHeadLiftSnappingLocations(aimed, distances, paths);
	mLiftEnds.Reset();
	for (const auto& [pipeline, distance] : distances)
	{
		mLiftEnds.Emplace(pipeline, distance);
	}
}

// Head lift

void AQPPipelinePumpHologram::FindLocationsWithHeightDifferenceOnPipeline(TMap<AQPBuildablePipeline*, float>& inout_distances,
	FPumpHeadLiftLocationPath& out_path, AQPBuildablePipeline* pipeline, const FVector& startLocation, float heightDifference,
	bool isReversed, int32 junctionsLeft, float distanceWalked) const
{
	constexpr float Step = 50;
	out_path.Clear();
	FPumpHeadLiftLocationPath* stretch = nullptr;
	const auto addStretch = [&](const USplineComponent* spline, float from, float to)
	{
		stretch = stretch ? &stretch->AddNextPath() : &out_path;
		stretch->SetData(spline, from, to, isReversed);
	};
	const double wantedHeight = startLocation.Z + heightDifference;
	float start = pipeline->FindOffsetClosestToLocation(startLocation);
	while (pipeline)
	{
		const USplineComponent* const spline = pipeline->GetSplineComponent();
		const auto getHeight = [spline](float distance) { return spline->GetLocationAtDistanceAlongSpline(distance, World).Z; };
		const float end = isReversed ? 0 : spline->GetSplineLength();
		float before = start;
		do
		{
			const float distance = isReversed ? FMath::Max(before - Step, end) : FMath::Min(before + Step, end);
			if (getHeight(distance) >= wantedHeight)
			{
				float low = before;
				float high = distance;
				for (int32 halving = 0; halving < mOffsetEstimationBinaryDivisionCount; ++halving)
				{
					const float middle = (low + high) / 2;
					(getHeight(middle) > wantedHeight ? high : low) = middle;
				}
				const float spot = (low + high) / 2;
				const float* const known = inout_distances.Find(pipeline);
				if (!known || getHeight(spot) >= getHeight(*known))
				{
					inout_distances.Add(pipeline, spot);
					addStretch(spline, start, spot);
				}
				return;
			}
			distanceWalked += FMath::Abs(distance - before);
			if (distanceWalked >= mMaxTraversalDistance)
			{
				return;
			}
			before = distance;
		} while (before != end);
		addStretch(spline, start, end);

		UQPPipeConnectionComponent* const exit = isReversed ? pipeline->GetPipeConnection0() : pipeline->GetPipeConnection1();
		UQPPipeConnectionComponent* const entry = exit ? exit->GetPipeConnection() : nullptr;
		AActor* const next = entry ? entry->GetOwner() : nullptr;
		if (const AQPBuildablePipelineJunction* const junction = Cast<AQPBuildablePipelineJunction>(next);
			junction && junctionsLeft > 0)
		{
			for (const UQPPipeConnectionComponent* const way : junction->GetPipeConnections())
			{
				const UQPPipeConnectionComponent* const partner = way != entry ? way->GetPipeConnection() : nullptr;
				AQPBuildablePipeline* const branch = partner ? Cast<AQPBuildablePipeline>(partner->GetOwner()) : nullptr;
				if (branch)
				{
					const FVector location = partner->GetComponentLocation();
					FindLocationsWithHeightDifferenceOnPipeline(inout_distances, stretch->AddNextPath(), branch, location,
						float(wantedHeight - location.Z), IsAgainstPipe(branch, location, way->GetForwardVector()),
						junctionsLeft - 1, distanceWalked);
				}
			}
		}
		pipeline = Cast<AQPBuildablePipeline>(next);
		if (pipeline)
		{
			isReversed = entry == pipeline->GetPipeConnection1();
			start = isReversed ? pipeline->GetLength() : 0;
		}
	}
}

void AQPPipelinePumpHologram::FindHeadLiftSnappingLocations(AQPBuildablePipeline* pipeline,
	TMap<AQPBuildablePipeline*, float>& inout_distances, TArray<FPumpHeadLiftLocationPath>& out_paths) const
{
	TArray<AQPBuildablePipeline*> found = {pipeline};
	TSet<AQPBuildablePipeline*> known = {pipeline};
	const auto visit = [&](const UQPPipeConnectionComponent* connection)
	{
		AQPBuildablePipeline* const next = connection ? Cast<AQPBuildablePipeline>(connection->GetOwner()) : nullptr;
		if (next && !known.Contains(next))
		{
			known.Add(next);
			found.Add(next);
		}
	};
	while (!found.IsEmpty())
	{
		AQPBuildablePipeline* const current = found.Pop();
		for (const UQPPipeConnectionComponent* const end : current->GetPipeConnections())
		{
			const UQPPipeConnectionComponent* const partner = end ? end->GetPipeConnection() : nullptr;
			const AActor* const neighbour = partner ? partner->GetOwner() : nullptr;
			const AQPBuildablePipelinePump* const pump = Cast<AQPBuildablePipelinePump>(neighbour);
			if (pump && pump->GetDesignHeadLift() > 0 && (pump->GetActorForwardVector() | end->GetForwardVector()) < 0)
			{
				// The pump's outlet is connected to this pipe.
				FPumpHeadLiftLocationPath path;
				FindLocationsWithHeightDifferenceOnPipeline(inout_distances, path, current, pump->GetActorLocation(),
					pump->GetDesignHeadLift() * CentimetresPerMetre,
					IsAgainstPipe(current, partner->GetComponentLocation(), pump->GetActorForwardVector()),
					mMaxJunctionRecursions, 0);
				if (!inout_distances.IsEmpty())
				{
					out_paths.Add(MoveTemp(path));
				}
			}
			else if (const AQPBuildablePipelineJunction* const junction = Cast<AQPBuildablePipelineJunction>(neighbour))
			{
				for (const UQPPipeConnectionComponent* const way : junction->GetPipeConnections())
				{
					visit(way->GetPipeConnection());
				}
			}
			else
			{
				visit(partner);
			}
		}
	}
}
