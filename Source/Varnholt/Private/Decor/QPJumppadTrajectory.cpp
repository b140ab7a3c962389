#include "Components/BoxComponent.h"
#include "Components/SplineComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableJumppad.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "TimerManager.h"

// Trajectory of a jump pad, and its display for players who are about to build

void AQPBuildableJumppad::SetLaunchAngle(float Angle)
{
	mLaunchAngle = Angle;
	OnRep_LaunchAngle();
}

void AQPBuildableJumppad::OnRep_LaunchAngle()
{
	// Before BeginPlay, the components do not have their final locations. BeginPlay calls this function again.
	if (!HasActorBegunPlay() && !IsActorBeginningPlay())
	{
		return;
	}
	mLauncherMeshComponent->SetMobility(EComponentMobility::Movable);
	mLauncherMeshComponent->SetRelativeRotation(GetLauncherRotation(mLaunchAngle));
	mLauncherMeshComponent->SetMobility(EComponentMobility::Static);
	ResimulateTrajectory();
}

FVector AQPBuildableJumppad::GetLaunchDirection(const FTransform& pad, float launchAngle)
{
	const float angle = FMath::DegreesToRadians(launchAngle);
	return pad.GetUnitAxis(EAxis::Y) * FMath::Cos(angle) + pad.GetUnitAxis(EAxis::Z) * FMath::Sin(angle);
}

FTrajectoryData AQPBuildableJumppad::SimulateTrajectory(const UWorld* pWorld, const FVector& StartLocation,
	const FVector& LaunchVector, float GravityMultiplier, const AQPBuildableJumppad* pJumpPad)
{
	constexpr double Step = 0.05;
	constexpr int32 MostSteps = 200;
	FCollisionQueryParams params(NAME_None, false, pJumpPad);
	// Movable objects are ignored, because they may be elsewhere at the next launch.
	params.MobilityType = EQueryMobilityType::Static;
	const double fallPerStep = pWorld->GetGravityZ() * GravityMultiplier * float(Step);

	FTrajectoryData way;
	FVector velocity = LaunchVector;
	FVector last = StartLocation;
	FVector next = last + velocity * Step;
	FHitResult ground;
	for (int32 step = 0; step < MostSteps && !ground.bBlockingHit; ++step)
	{
		way.Points.Add(last);
		last = next;
		velocity.Z += fallPerStep;
		next += velocity * Step;
		way.MaxHeight = FMath::Max(way.MaxHeight, float(last.Z - StartLocation.Z));
		if (pWorld->LineTraceSingleByObjectType(ground, last, next, FCollisionObjectQueryParams::DefaultObjectQueryParam, params))
		{
			next = ground.ImpactPoint;
		}
	}
	way.Points.Add(next);
	way.EndLocation = next;
	way.MaxHeight = FMath::Max(way.MaxHeight, float(next.Z - StartLocation.Z));
	return way;
}

FTrajectoryData AQPBuildableJumppad::ResimulateTrajectory()
{
	mTrajectoryData = SimulateTrajectory(GetWorld(), mLauncherBox->GetComponentLocation(), GetLaunchDirection() * mLaunchVelocity,
		mTrajectoryGravityMultiplier, this);
	UpdateDestinationLocation();
	return mTrajectoryData;
}

// Trajectory display

TArray<FSplineInstance> AQPBuildableJumppad::MakeArrows(
	const USplineComponent& trajectory, int32 numArrows, float launchAngle, float firstHeight)
{
	// Space at the end that is left free for the destination mesh.
	constexpr float FreeEnd = 200.f;
	TArray<FSplineInstance> arrows;
	const float length = trajectory.GetSplineLength();
	if (numArrows <= 0 || length <= FreeEnd)
	{
		return arrows;
	}
	const auto getPlace = [&trajectory](float distance)
	{ return trajectory.GetLocationAtDistanceAlongSpline(distance, ESplineCoordinateSpace::Local); };
	if (FMath::IsNearlyEqual(launchAngle, 90.f))
	{
		// If the object falls back onto the pad, the arrows only cover the way up.
		const double start = getPlace(0).Z;
		const double end = getPlace(length).Z;
		const double top = FMath::Abs(start - end) <= FreeEnd ? getPlace(length / 2).Z : end;
		const auto getHeight = [&](int32 index)
		{ return FVector(0, 0, FMath::Lerp(start + firstHeight, top, double(index) / numArrows)); };
		for (int32 index = 0; index < numArrows; ++index)
		{
			arrows.Add({getHeight(index), FVector::UpVector, getHeight(index + 1), FVector::UpVector});
		}
		return arrows;
	}
	const float piece = (length - FreeEnd) / float(numArrows);
	const auto getTangent = [&trajectory, piece](float distance)
	{ return trajectory.GetDirectionAtDistanceAlongSpline(distance, ESplineCoordinateSpace::Local) * piece; };
	for (int32 index = 0; index < numArrows; ++index)
	{
		const float from = float(index) * piece;
		const float to = from + piece;
		arrows.Add({getPlace(from), getTangent(from), getPlace(to), getTangent(to)});
	}
	return arrows;
}

void AQPBuildableJumppad::SetTrajectoryVisibility(bool Visible)
{
	constexpr float Patience = 10.f;
	mShowTrajectoryCounter = FMath::Max(mShowTrajectoryCounter + (Visible ? 1 : -1), 0);
	if (ShouldDisplayTrajectory())
	{
		CreateTrajectoryDisplay();
	}
	else
	{
		GetWorldTimerManager().SetTimer(
			mKillTimer, FTimerDelegate::CreateUObject(this, &AQPBuildableJumppad::DestroyVisualizer), Patience, false);
	}
	for (UPrimitiveComponent* const part :
		std::initializer_list<UPrimitiveComponent*>{mTrajectorySplineComponent, mDestinationMeshComponent})
	{
		if (part)
		{
			part->SetVisibility(ShouldDisplayTrajectory(), true);
		}
	}
}

void AQPBuildableJumppad::CreateTrajectoryDisplay()
{
	if (mSplineComponent)
	{
		return;
	}
	ResimulateTrajectory();
	const auto setup = [this](UPrimitiveComponent* part)
	{
		part->ComponentTags.Add(TEXT("BuildEffectIgnore"));
		part->SetMobility(EComponentMobility::Static);
		part->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		part->SetupAttachment(RootComponent);
	};
	mSplineComponent = NewObject<USplineComponent>(this);
	setup(mSplineComponent);
	mSplineComponent->RegisterComponent();
	mSplineComponent->SetSplinePoints(mTrajectoryData.Points, ESplineCoordinateSpace::World);

	mTrajectorySplineComponent = NewObject<UInstancedSplineMeshComponent>(this);
	setup(mTrajectorySplineComponent);
	mTrajectorySplineComponent->SetStaticMesh(mTrajectorySplineMesh);
	mTrajectorySplineComponent->NumCustomDataFloats = mTrajectorySplineMeshNumPrimitiveDataFloats;
	mTrajectorySplineComponent->SplineDataSettings = mTrajectorySplineMeshSplineDataSettings;
	const bool isVertical = FMath::IsNearlyEqual(mLaunchAngle, 90.f);
	mTrajectorySplineComponent->SetSplineUpDir(isVertical ? FVector::RightVector : FVector::UpVector);
	for (const FSplineInstance& arrow :
		MakeArrows(*mSplineComponent, isVertical ? mNumArrows / 2 : mNumArrows, mLaunchAngle, mDestinationMeshHeightOffset))
	{
		mTrajectorySplineComponent->AddSplineInstance(
			arrow.StartPos, arrow.StartTangent, arrow.EndPos, arrow.EndTangent, true, true, true);
	}
	mTrajectorySplineComponent->RegisterComponent();

	mDestinationMeshComponent = NewObject<UStaticMeshComponent>(this);
	setup(mDestinationMeshComponent);
	mDestinationMeshComponent->SetStaticMesh(mDestinationMesh);
	mDestinationMeshComponent->SetRelativeScale3D(mTrajectoryMeshScale);
	UpdateDestinationLocation();
	mDestinationMeshComponent->RegisterComponent();
}

void AQPBuildableJumppad::UpdateDestinationLocation()
{
	if (mDestinationMeshComponent)
	{
		mDestinationMeshComponent->SetWorldLocationAndRotation(
			mTrajectoryData.EndLocation + FVector(0, 0, mDestinationMeshHeightOffset),
			GetActorRotation() + mTrajectoryMeshRotation);
	}
}

void AQPBuildableJumppad::DestroyVisualizer()
{
	if (ShouldDisplayTrajectory())
	{
		return;
	}
	for (UPrimitiveComponent* const part :
		std::initializer_list<UPrimitiveComponent*>{Exchange(mTrajectorySplineComponent, nullptr),
			Exchange(mDestinationMeshComponent, nullptr), Exchange(mSplineComponent, nullptr)})
	{
		if (IsValid(part))
		{
			part->DestroyComponent();
		}
	}
}
