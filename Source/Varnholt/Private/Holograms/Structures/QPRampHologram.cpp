#include "Holograms/Structures/QPRampHologram.h"

#include "Decor/QPBuildableRamp.h"
#include "Engine/HitResult.h"

void AQPRampHologram::BeginPlay()
{
	Super::BeginPlay();
	if (const AQPBuildableRamp* const ramp = GetDefaultBuildable<AQPBuildableRamp>())
	{
		mIsRoof = ramp->mIsRoof;
	}
}

bool AQPRampHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	const AQPBuildableRamp* const other = Cast<AQPBuildableRamp>(actor);
	return other && other->mIsRoof == mIsRoof && (GetActorForwardVector() | other->GetActorForwardVector()) > 0.99 &&
		   Super::IsHologramIdenticalToActor(actor, hologramLocationOffset);
}

FVector AQPRampHologram::GetZoopStep(int32 axis) const
{
	return axis == 2 ? FVector::ZeroVector : Super::GetZoopStep(axis);
}

void AQPRampHologram::SetZoopFromHitresult(const FHitResult& hitResult)
{
	const FVector upTheSlope = FVector(-mDepth, 0, mElevation).GetSafeNormal();
	const FVector normal = GetActorQuat().RotateVector(upTheSlope ^ FVector::RightVector);
	FVector aim;
	if (!FindAimOnPlane(hitResult, GetActorLocation(), normal, aim))
	{
		return;
	}
	const FVector local = GetActorTransform().InverseTransformPosition(aim);
	FIntVector zoop(CountCopies(local.X, mDepth), CountCopies(local.Y, mWidth), 0);
	ApplyMaxZoopClamp(zoop);
	if (mOnlyAllowLineZoop)
	{
		(FMath::Abs(zoop.X) <= FMath::Abs(zoop.Y) ? zoop.X : zoop.Y) = 0;
	}
	SetZoopAmount(zoop);
}
