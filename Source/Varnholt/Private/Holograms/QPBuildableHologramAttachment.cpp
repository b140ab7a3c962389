#include "Buildables/QPBuildable.h"
#include "Engine/HitResult.h"
#include "Holograms/QPBuildableHologram.h"
#include "VarnholtLog.h"

// Attachment points: a preview that has attachment points snaps to those of the building at which the player aims.

/** Returns those of `ownPoints` that can be attached to the target point. */
static TArray<const FQPAttachmentPoint*> FindFitting(
	const TArray<FQPAttachmentPoint>& ownPoints, const FQPAttachmentPoint& targetPoint)
{
	TArray<const FQPAttachmentPoint*> fitting;
	for (const FQPAttachmentPoint& own : ownPoints)
	{
		if (own.CanAttachTo(targetPoint))
		{
			fitting.Add(&own);
		}
	}
	return fitting;
}

void AQPBuildableHologram::FilterAttachmentPoints(
	TArray<const FQPAttachmentPoint*>& out_points, const AQPBuildable* pBuildable, const FHitResult& hitResult) const
{
	const FVector hit = pBuildable->GetActorQuat().UnrotateVector(hitResult.Location - pBuildable->GetActorLocation());
	const double farthest = FMath::Square(double(mAttachmentPointSnapDistanceThreshold));
	out_points.RemoveAll(
		[&](const FQPAttachmentPoint* point)
		{
			const bool isFar = FVector::DistSquared(point->RelativeTransform.GetLocation(), hit) > farthest;
			return (isFar && hitResult.IsValidBlockingHit()) || FindFitting(mAttachmentPoints, *point).IsEmpty();
		});
}

bool AQPBuildableHologram::TrySnapToActor(const FHitResult& hitResult)
{
	mSnappedBuilding = nullptr;
	mSnappedAttachmentPoint = nullptr;
	mOwnSnappedAttachmentPoint = nullptr;
	AQPBuildable* const buildable =
		mCanSnapWithAttachmentPoints && !mAttachmentPoints.IsEmpty() ? Cast<AQPBuildable>(hitResult.GetActor()) : nullptr;
	const bool hasSnapped = buildable && SnapToAttachmentPoint(buildable, hitResult);
	if (hasSnapped && mSnappedAttachmentPoint != mPreviousSnappedAttachmentPoint)
	{
		OnSnap();
	}
	mPreviousSnappedAttachmentPoint = mSnappedAttachmentPoint;
	return hasSnapped || Super::TrySnapToActor(hitResult);
}

bool AQPBuildableHologram::SnapToAttachmentPoint(AQPBuildable* buildable, const FHitResult& hitResult)
{
	TArray<const FQPAttachmentPoint*> points;
	buildable->GetAttachmentPoints(points);
	FilterAttachmentPoints(points, buildable, hitResult);
	const FQPAttachmentPoint* target = nullptr;
	TArray<const FQPAttachmentPoint*> candidates;
	float best = TNumericLimits<float>::Max();
	for (const FQPAttachmentPoint* const point : points)
	{
		const FVector location = buildable->GetActorTransform().TransformPosition(point->RelativeTransform.GetLocation());
		const float distance = float(FVector::DistSquared(location, hitResult.Location));
		TArray<const FQPAttachmentPoint*> fitting = FindFitting(mAttachmentPoints, *point);
		if (distance <= best && !fitting.IsEmpty())
		{
			target = point;
			best = distance;
			candidates = MoveTemp(fitting);
		}
	}
	if (!target)
	{
		return false;
	}
	const FQPAttachmentPoint* const own = SelectCandidateForAttachment(candidates, buildable, *target, hitResult);
	if (!own)
	{
		UE_LOG(LogHologram, Warning,
			TEXT("AQPAttachmentPointHologram::TrySnapToActor - Did not get a valid attachment point candidate for snapping. "));
		return false;
	}
	mOwnSnappedAttachmentPoint = own;
	mSnappedBuilding = buildable;
	mSnappedAttachmentPoint = target;
	FTransform transform = FTransform::Identity;
	CreateAttachmentPointTransform(transform, hitResult, buildable, *target, *own);
	SetActorTransform(transform);
	return true;
}

const FQPAttachmentPoint* AQPBuildableHologram::SelectCandidateForAttachment(const TArray<const FQPAttachmentPoint*>& candidates,
	AQPBuildable* pBuildable, const FQPAttachmentPoint& targetPoint, const FHitResult& hitResult)
{
	if (candidates.IsEmpty())
	{
		return nullptr;
	}
	const int32 count = candidates.Num();
	mAttachmentCandidateIndex = (mAttachmentCandidateIndex % count + count) % count;
	return candidates[mAttachmentCandidateIndex];
}

void AQPBuildableHologram::CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult,
	AQPBuildable* pBuildable, const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint)
{
	const FTransform target = targetPoint.RelativeTransform * pBuildable->GetActorTransform();
	const FQuat turn = FRotator(0, mSnapToGuideLines ? ApplyScrollRotationTo(0) : 0.f, 0).Quaternion();
	const FQuat faceToFace = FRotator(0, 180, 0).Quaternion();
	const FTransform own(turn * ownPoint.RelativeTransform.GetRotation() * faceToFace, ownPoint.RelativeTransform.GetLocation());
	out_transform = own.Inverse() * target;
}
