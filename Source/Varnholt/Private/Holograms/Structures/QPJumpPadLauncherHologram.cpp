#include "Holograms/Structures/QPJumpPadLauncherHologram.h"

#include "Components/BoxComponent.h"
#include "Components/SplineComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableJumppad.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"

AQPJumpPadLauncherHologram::AQPJumpPadLauncherHologram()
{
	const auto setupMesh = [this](UMeshComponent* mesh)
	{
		mesh->SetupAttachment(RootComponent);
		SetupPreviewMesh(mesh);
	};
	mLauncherMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("LauncherMeshComponent"));
	setupMesh(mLauncherMeshComponent);
	mDestinationMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("DestinationMeshComponent"));
	setupMesh(mDestinationMeshComponent);
	mTrajectorySplineComponent = CreateDefaultSubobject<UInstancedSplineMeshComponent>(TEXT("TrajectorySplineComponent"));
	setupMesh(mTrajectorySplineComponent);
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->SetMobility(EComponentMobility::Movable);
	mSplineComponent->ClearSplinePoints();
}

void AQPJumpPadLauncherHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPJumpPadLauncherHologram, mLaunchAngle);
}

void AQPJumpPadLauncherHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableWall::StaticClass());
	AddValidHitClass(AQPBuildableFoundation::StaticClass());
	if (const AQPBuildableJumppad* const pad = GetDefaultBuildable<AQPBuildableJumppad>())
	{
		mLauncherMeshComponent->SetStaticMesh(pad->GetLauncherMeshComponent()->GetStaticMesh());
		mLauncherMeshComponent->SetRelativeLocation(pad->GetLauncherMeshComponent()->GetRelativeLocation());
		mTrajectorySplineComponent->SetStaticMesh(pad->GetTrajectorySplineMesh());
		mDestinationMeshComponent->SetStaticMesh(pad->GetDestinationMesh());
		mDestinationMeshComponent->SetRelativeScale3D(pad->GetTrajectoryMeshScale());
	}
	OnRep_LaunchAngle();
}

USceneComponent* AQPJumpPadLauncherHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	const AQPBuildableJumppad* const pad = GetDefaultBuildable<AQPBuildableJumppad>();
	return pad && componentTemplate == pad->GetLauncherMeshComponent()
			   ? nullptr
			   : Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
}

// Build steps

bool AQPJumpPadLauncherHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mBuildStep == EJumpPadHologramBuildStep::JPHBS_AdjustAngle || Super::IsValidHitResult(hitResult);
}

bool AQPJumpPadLauncherHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep == EJumpPadHologramBuildStep::JPHBS_AdjustAngle)
	{
		return !isInputFromARelease;
	}
	SetIsChanged(true);
	mBuildStep = EJumpPadHologramBuildStep::JPHBS_AdjustAngle;
	return false;
}

int32 AQPJumpPadLauncherHologram::GetRotationStep() const
{
	return mBuildStep != EJumpPadHologramBuildStep::JPHBS_AdjustAngle ? Super::GetRotationStep() : mSnapToGuideLines ? 1 : 5;
}

bool AQPJumpPadLauncherHologram::ScrollPart(int32 degrees)
{
	if (mBuildStep != EJumpPadHologramBuildStep::JPHBS_AdjustAngle)
	{
		return false;
	}
	const int32 angle = FMath::Clamp(mLaunchAngle + degrees, 0, 90);
	if (Exchange(mLaunchAngle, angle) != angle)
	{
		OnLaunchAngleAdjusted();
		OnRep_LaunchAngle();
	}
	return true;
}

// Placement

void AQPJumpPadLauncherHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (mBuildStep == EJumpPadHologramBuildStep::JPHBS_PlacementAndRotation)
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
	SimulateTrajectory();
}

bool AQPJumpPadLauncherHologram::TrySnapToActor(const FHitResult& hitResult)
{
	constexpr double FromWall = 50.;
	if (mBuildStep == EJumpPadHologramBuildStep::JPHBS_AdjustAngle)
	{
		return false;
	}
	Unsnap();
	FVector location = hitResult.Location;
	FRotator rotation = FRotator::ZeroRotator;
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(hitResult.GetActor()))
	{
		mSnappedBuilding = wall;
		SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, EAxis::Z, FVector(0, 0, FromWall),
			FMath::GridSnap(ApplyScrollRotationTo(0), float(GetRotationStep())), location, rotation);
	}
	else if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor());
			 !foundation || !SnapToAimedFoundation(foundation, hitResult, location, rotation))
	{
		return false;
	}
	SetActorLocationAndRotation(location, rotation);
	SimulateTrajectory();
	return true;
}

bool AQPJumpPadLauncherHologram::SnapToAimedFoundation(
	AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	if (side == EFoundationSide::Invalid || side == EFoundationSide::FoundationTop ||
		foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
	{
		return false;
	}
	mSnappedBuilding = foundation;
	SnapToFoundationSide(foundation, outwards, EAxis::X, out_location, out_rotation);
	const FVector up = foundation->GetActorQuat().RotateVector(outwards);
	const FVector heading =
		side == EFoundationSide::FoundationBottom ? foundation->GetActorForwardVector() : foundation->GetActorUpVector();
	out_rotation = FRotationMatrix::MakeFromZX(up, heading.RotateAngleAxis(ApplyScrollRotationTo(0), up)).Rotator();
	return true;
}

// Trajectory

void AQPJumpPadLauncherHologram::OnRep_LaunchAngle()
{
	mLauncherMeshComponent->SetRelativeRotation(AQPBuildableJumppad::GetLauncherRotation(float(mLaunchAngle)));
	SimulateTrajectory();
}

void AQPJumpPadLauncherHologram::SimulateTrajectory()
{
	const AQPBuildableJumppad* const pad = Cast<AQPBuildableJumppad>(mBuildClass.GetDefaultObject());
	if (!pad)
	{
		return;
	}
	const float angle = float(mLaunchAngle);
	const FVector start =
		mLauncherMeshComponent->GetComponentTransform().TransformPosition(pad->GetLauncherBoxComponent()->GetRelativeLocation());
	const FTrajectoryData way = AQPBuildableJumppad::SimulateTrajectory(GetWorld(), start,
		AQPBuildableJumppad::GetLaunchDirection(GetActorTransform(), angle) * pad->GetLaunchVelocity(),
		pad->GetTrajectoryGravityMultiplier(), nullptr);
	mSplineComponent->SetSplinePoints(way.Points, ESplineCoordinateSpace::World);
	mTrajectorySplineComponent->ClearInstances();
	for (const FSplineInstance& arrow :
		AQPBuildableJumppad::MakeArrows(*mSplineComponent, mNumArrows, angle, mDestinationMeshHeightOffset))
	{
		mTrajectorySplineComponent->AddSplineInstance(
			arrow.StartPos, arrow.StartTangent, arrow.EndPos, arrow.EndTangent, true, true, true);
	}
	mDestinationMeshComponent->SetWorldLocationAndRotation(
		way.EndLocation + FVector(0, 0, mDestinationMeshHeightOffset), GetActorRotation() + mDestinationMeshRotation);
}

// Construction

bool AQPJumpPadLauncherHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mLaunchAngle >= 0 && mLaunchAngle <= 90;
}

void AQPJumpPadLauncherHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableJumppad>(inBuildable)->SetLaunchAngle(float(mLaunchAngle));
}
