// Progress of the build effect

#include "Buildables/QPBuildEffectActor.h"
#include "Components/SplineComponent.h"
#include "Components/SplineMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableBeam.h"
#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Math/RotationMatrix.h"
#include "Recipes/QPRecipe.h"

static TAutoConsoleVariable<int32> DebugBuildEffect(TEXT("zrt.buildeffect.debug"), 0, TEXT(""), ECVF_Cheat);

/** Approximate maximum number of items that the effect shows flying to the building. All of them start within the first second. */
static constexpr float MaxThrows = 200;
static constexpr float MaterializeInterpolationSpeed = 20;
/** Maximum time to wait for thrown items, in seconds. After this time, the building appears without the missing items. */
static constexpr float LongestWait = 5;

/** Returns the progress of one frame in the last stage. If its speed is 0, the stage is left out. */
static float GetEndStageStep(float speed, float dt)
{
	return speed > 0 ? speed * dt : 1;
}

/** Sets a material parameter on copies of the building's meshes. Skips copies that no longer exist. */
static void SetScalar(const auto& copies, FName name, float value)
{
	for (UMeshComponent* const copy : copies)
	{
		if (IsValid(copy))
		{
			copy->SetScalarParameterValueOnMaterials(name, value);
		}
	}
}

// Items that fly from the builder to the new building

void AQPBuildEffectActor::SetRecipe(TSubclassOf<UQPRecipe> recipe, const AQPBuildable* buildable)
{
	const AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(buildable);
	const int32 times =
		beam && beam->GetDefaultLength() > 0 ? FMath::Max(FMath::CeilToInt(beam->GetLength() / beam->GetDefaultLength()), 1) : 1;
	for (int32 time = 0; recipe && time < times; ++time)
	{
		mCost.Append(UQPRecipe::GetIngredients(recipe));
	}
}

void AQPBuildEffectActor::SetupThrowQueue()
{
	TArray<FItemAmount> items;
	float total = 0;
	for (const FItemAmount& cost : mCost)
	{
		total += float(cost.Amount);
		FItemAmount* const known =
			items.FindByPredicate([&cost](const FItemAmount& item) { return item.ItemClass == cost.ItemClass; });
		known ? void(known->Amount += cost.Amount) : void(items.Add(cost));
	}
	const float share = MaxThrows / FMath::Max(total, 1.f);
	for (const FItemAmount& item : items)
	{
		const int32 throws = FMath::Min(item.Amount, FMath::CeilToInt(float(item.Amount) * share));
		for (int32 index = 0; index < FMath::Max(throws, 1); ++index)
		{
			mThrowQueue.Add(item.ItemClass);
		}
	}
	mMaterializeAmountPerThrow = 1.f / float(FMath::Max(mThrowQueue.Num(), 1));
}

void AQPBuildEffectActor::UpdateCostQueue()
{
	const float age = GetGameTimeSinceCreation();
	if (mThrowQueue.IsEmpty())
	{
		// Completes the effect if the building cost nothing, or if thrown items have not arrived in time.
		mCurrentMaterializeAmount = itemsThrown == 0 || age > LongestWait ? 1 : mCurrentMaterializeAmount;
		return;
	}
	const int32 allowed = FMath::CeilToInt((1 - FMath::Min(age, 1.f)) / mMaterializeAmountPerThrow) - 1;
	if (mThrowQueue.Num() <= allowed)
	{
		return;
	}
	const TSubclassOf<UQPItemDescriptor> item = mThrowQueue[0];
	mThrowQueue.RemoveAt(0, 1, false);
	++itemsThrown;
	const AActor* const builder = GetOwner();
	if (!builder)
	{
		mProgress = 1;
		return;
	}
	const FVector target = FMath::Lerp(FMath::Lerp(mFrontPoint, mBackPoint, double(FMath::FRand())),
		FMath::Lerp(mRightPoint, mLeftPoint, double(FMath::FRand())), double(FMath::FRand()));
	if (DebugBuildEffect.GetValueOnGameThread() != 0)
	{
		DrawDebugLine(GetWorld(), builder->GetActorLocation(), target, FColor::Yellow, false, 1);
	}
	SpawnCostEffectActor(builder->GetActorTransform(), target, float(FMath::Min(mFrontPoint.X, mBackPoint.X)), item);
}

void AQPBuildEffectActor::CalculateBuildEffectBounds()
{
	mActorBounds = GetComponentsBoundingBox(true);
	const FVector size = mActorBounds.GetSize();
	mVolume = float(size.Y * size.X * size.Z * 0.5);
}

void AQPBuildEffectActor::SetupSweep()
{
	const FBox bounds = CalculateComponentsBoundingBoxInLocalSpace(true);
	const FTransform transform = GetActorTransform();
	const FVector center = transform.TransformPosition(bounds.GetCenter());
	const FVector extent = bounds.GetExtent();
	const auto getSide = [&](double x, double y) { return center + transform.TransformVector(FVector(x, y, 0)); };
	mFrontPoint = getSide(extent.X, 0);
	mBackPoint = getSide(-extent.X, 0);
	mRightPoint = getSide(0, extent.Y);
	mLeftPoint = getSide(0, -extent.Y);

	// A row of buildings materializes from its first building to its last one. Everything else materializes from bottom to top.
	const bool isRow =
		mMeshComponents.Num() > 1 && mMainMeshes.Num() > 1 && !mIsBlueprint && mActors.Num() + mAbstractDataEntries.Num() > 1;
	const FVector direction =
		isRow ? (mMainMeshes[1]->GetComponentLocation() - mMainMeshes[0]->GetComponentLocation()).GetSafeNormal()
			  : FVector::UpVector;
	const bool isVertical = direction.Equals(FVector::UpVector, 1e-4);
	if (isVertical)
	{
		const FVector half(0, 0, mActorBounds.GetExtent().Z);
		mBeginLocation = center + half;
		mEndLocation = center - half;
	}
	else
	{
		const auto findFarthest = [this](const FVector& from)
		{
			FVector farthest = from;
			for (const FVector& point : {mFrontPoint, mBackPoint, mRightPoint, mLeftPoint})
			{
				if (FVector::DistSquared(point, from) > FVector::DistSquared(farthest, from))
				{
					farthest = point;
				}
			}
			return farthest;
		};
		mBeginLocation = findFarthest(GetActorLocation());
		mEndLocation = findFarthest(mBeginLocation);
	}

	for (UMeshComponent* const copy : mMeshComponents)
	{
		copy->SetVectorParameterValueOnMaterials(TEXT("Begin"), mBeginLocation);
		copy->SetVectorParameterValueOnMaterials(TEXT("End"), mEndLocation);
	}
	SetScalar(mMeshComponents, TEXT("Materialize"), 0);
	SetScalar(mMeshComponents, TEXT("HeatGlow"), 1);
	SetScalar(mMeshComponents, TEXT("Volume"), mVolumeCurve.GetRichCurveConst()->Eval(mVolume));
	SetScalar(mMeshComponents, TEXT("GlowLineWidth"), 5);

	// Scale = size / 100, because the mesh of the plane is 100 cm wide. The extent is half the size.
	const FVector normal = (mEndLocation - mBeginLocation).GetSafeNormal();
	if (isVertical)
	{
		mSlicePlane->SetRelativeScale3D(FVector(extent.X * 0.02, extent.Y * 0.02, 2));
		mSlicePlane->SetWorldRotation(FRotationMatrix::MakeFromXZ((mFrontPoint - mBackPoint).GetSafeNormal(), normal).ToQuat());
	}
	else
	{
		mSlicePlane->SetRelativeScale3D(FVector(extent.Z * 0.02, FMath::Min(extent.X, extent.Y) * 0.02, 2));
		mSlicePlane->SetWorldRotation(FRotationMatrix::MakeFromXZ(FVector::UpVector, normal).ToQuat());
	}
}

// Progress in each frame

void AQPBuildEffectActor::UpdateGenericBuildables(float dt)
{
	// The effect throws the items that the building cost: one per frame, or several at low frame rates.
	constexpr float throwsPerSecond = 60;
	for (int32 throws = FMath::Max(FMath::RoundToInt(dt * throwsPerSecond), 1); throws > 0; --throws)
	{
		UpdateCostQueue();
	}
	if (!mHasPlayedThumbSound && mProgress >= mThumbSoundPlayTime)
	{
		mHasPlayedThumbSound = true;
		PlayThumbSound();
	}
	const auto isTakingShape = [this] { return mProgress < 0.99f; };
	if (isTakingShape())
	{
		mProgress = FMath::FInterpTo(mProgress, mCurrentMaterializeAmount, dt, MaterializeInterpolationSpeed);
		if (mProgress > 0.01f && mShowSlicePlane && !mSlicePlane->IsVisible())
		{
			mSlicePlane->SetVisibility(true, true);
		}
		SetScalar(mMeshComponents, TEXT("Materialize"), mProgress);
		mSlicePlane->SetWorldLocation(FMath::Lerp(mEndLocation, mBeginLocation, double(mProgress)));
		UpdateVFX(mProgress);
		if (isTakingShape())
		{
			return;
		}
	}
	mSlicePlane->SetVisibility(false, true);
	UpdateVFX(mProgress);
	const float time = FMath::Clamp(mProgress - 1, 0.f, 1.f);
	SetScalar(mMeshComponents, TEXT("Materialize"), 1);
	SetScalar(mMeshComponents, TEXT("HeatGlow"), FMath::Clamp(mFadeCurve.GetRichCurveConst()->Eval(time, 1), 0.f, 1.f));
	SetScalar(mMeshComponents, TEXT("FinalizeGlow"), mGlowCurve.GetRichCurveConst()->Eval(time, 1));
	SetScalar(mMeshComponents, TEXT("Displacement"), mOffsetCurve.GetRichCurveConst()->Eval(time));
	mProgress += GetEndStageStep(mEndStageSpeed, dt);
	mHasFinishedGeneric = mProgress >= 2;
}

void AQPBuildEffectActor::UpdateSplineBuildables(float dt)
{
	if (mTotalSplineLength <= 0 || splineBuildEffectSpeed <= 0)
	{
		mSplineProgress = 2;
		return;
	}
	if (mSplineProgress < 1.1f)
	{
		SetScalar(mSplineBuildableComponents, TEXT("Materialize"), mSplineProgress);
		SetScalar(mSplineBuildableComponents, TEXT("FinalizeGlow"), 1);
		UpdateSplineVFX(mSplineProgress);
		if (mSplineProgress < 1)
		{
			mSplineProgress += 100 / mTotalSplineLength * splineBuildEffectSpeed * dt;
		}
		if (mSplineProgress < 1)
		{
			return;
		}
	}
	UpdateSplineVFX(mSplineProgress);
	const float time = FMath::Clamp(mSplineProgress - 1, 0.f, 1.1f);
	SetScalar(mSplineBuildableComponents, TEXT("FinalizeGlow"), mGlowCurve.GetRichCurveConst()->Eval(time, 1));
	SetScalar(mSplineBuildableComponents, TEXT("Opacity"), FMath::Clamp(mFadeCurve.GetRichCurveConst()->Eval(time, 1), 0.f, 1.f));
	mSplineProgress += GetEndStageStep(mEndStageSpeed, dt);
}

float AQPBuildEffectActor::GetTotalSplineLength() const
{
	float length = 0;
	for (const USplineComponent* const spline : mOrganizedSplines)
	{
		length += spline->GetSplineLength();
	}
	return length;
}

FTransform AQPBuildEffectActor::GetTransformOnSplines(bool bWorldSpace) const
{
	float distance = FMath::Clamp(mSplineProgress, 0.f, 1.f) * GetTotalSplineLength();
	for (const USplineComponent* const spline : mOrganizedSplines)
	{
		const float length = spline->GetSplineLength();
		if (distance <= length)
		{
			return spline->GetTransformAtDistanceAlongSpline(
				distance, bWorldSpace ? ESplineCoordinateSpace::World : ESplineCoordinateSpace::Local);
		}
		distance -= length;
	}
	return FTransform::Identity;
}
