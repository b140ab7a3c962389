#include "Holograms/QPHologramHelpers.h"

#include "Buildables/QPAttachmentPoint.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/HitResult.h"
#include "Engine/StaticMesh.h"
#include "Holograms/QPBuildableHologram.h"
#include "Settings/QPFactorySettings.h"

FQPHologramHelpers::FAxisDirection FQPHologramHelpers::FindClosestAxisDirection(
	const FVector& direction, FFoundationSideSelectionFlags excludedSides)
{
	static const FAxisDirection sides[] = {
		{EFoundationSide::FoundationFront, FVector::ForwardVector},
		{EFoundationSide::FoundationRight, FVector::RightVector},
		{EFoundationSide::FoundationBack, FVector::BackwardVector},
		{EFoundationSide::FoundationLeft, FVector::LeftVector},
		{EFoundationSide::FoundationTop, FVector::UpVector},
		{EFoundationSide::FoundationBottom, FVector::DownVector},
	};
	FAxisDirection closest;
	float best = -1.f;
	for (const FAxisDirection& side : sides)
	{
		const float alignment = float(side.Direction | direction);
		if (alignment > best && !excludedSides.GetValueForSide(side.Side))
		{
			best = alignment;
			closest = side;
		}
	}
	return closest;
}

// Heights and lengths that depend on the player's aim

float FHologramHelpers::CalcPoleHeight(const FHitResult& hitResult, const FVector& poleLocation)
{
	const FVector aim = hitResult.TraceEnd - hitResult.TraceStart;
	const FVector toViewer = (hitResult.TraceStart - poleLocation).GetSafeNormal2D();
	const double approach = aim | toViewer;
	if (FMath::Abs(approach) < UE_SMALL_NUMBER)
	{
		return 0.f;
	}
	const double distance = FVector::Dist2D(poleLocation, hitResult.TraceStart);
	const double way = distance * (aim.GetSafeNormal2D() | toViewer) / approach;
	return float(hitResult.TraceStart.Z + way * aim.Z - poleLocation.Z);
}

double FHologramHelpers::CalcVisibleHeight(const FHitResult& hitResult, const FVector& foot)
{
	const double height = CalcPoleHeight(hitResult, foot);
	const bool isInTheWay =
		hitResult.IsValidBlockingHit() && FVector::DistSquared(hitResult.TraceStart, hitResult.Location) <
											  FVector::DistSquared(hitResult.TraceStart, foot + FVector(0, 0, height));
	return isInTheWay ? hitResult.Location.Z - foot.Z : height;
}

float FHologramHelpers::CalcPoleHeightAndHorisontalOffset(
	float& out_horizontalOffset, const FHitResult& hitResult, const FVector& poleLocation)
{
	constexpr double OffsetPerRadian = 140.625;
	out_horizontalOffset = 0.f;
	const float height = CalcPoleHeight(hitResult, poleLocation);
	const FVector aim = (hitResult.TraceEnd - hitResult.TraceStart).GetSafeNormal2D();
	if (aim.IsZero())
	{
		return height;
	}
	const FVector toPole =
		FVector(poleLocation.X, poleLocation.Y, 0) - FVector(hitResult.TraceStart.X, hitResult.TraceStart.Y, 0);
	if (toPole.Size() < 1.)
	{
		return 0.f;
	}
	const FVector direction = toPole.GetSafeNormal();
	const double angle = FMath::Acos(FMath::Clamp(aim | direction, -1., 1.));
	out_horizontalOffset = float((aim ^ direction).Z > 0 ? angle * OffsetPerRadian : angle * -OffsetPerRadian);
	return height;
}

float FHologramHelpers::FindRightAngleBetweenLocations(const FVector& from, const FVector& to, const FVector& direction)
{
	const double cosine = FMath::Clamp(direction.GetSafeNormal() | (to - from).GetSafeNormal2D(), -1., 1.);
	return FMath::Fmod(float(FMath::RadiansToDegrees(FMath::Acos(cosine))), 90.f);
}

// Clearance: the boxes around a building in which nothing else can be built

static void AddClearance(FBox& box, const FQPClearanceData& clearance, bool skipExcludedFromSnapping)
{
	if (clearance.IsValid() && !(skipExcludedFromSnapping && clearance.ExcludeForSnapping))
	{
		box += clearance.GetTransformedClearanceBox();
	}
}

int32 FHologramHelpers::CountPreviews(const AQPHologram& root)
{
	int32 count = 1;
	for (const AQPHologram* const child : root.GetHologramChildren())
	{
		count += IsValid(child) ? CountPreviews(*child) : 0;
	}
	return count;
}

FBox FHologramHelpers::CreateBoxFromCombinedClearanceData(
	const TArray<FQPClearanceData>& clearanceData, bool skipExcludedFromSnapping)
{
	FBox box(ForceInit);
	for (const FQPClearanceData& clearance : clearanceData)
	{
		AddClearance(box, clearance, skipExcludedFromSnapping);
	}
	return box;
}

FBox FHologramHelpers::CreateBoxFromCombinedClearanceData(
	const TArray<const FQPClearanceData*>& clearanceData, bool skipExcludedFromSnapping)
{
	FBox box(ForceInit);
	for (const FQPClearanceData* const clearance : clearanceData)
	{
		AddClearance(box, *clearance, skipExcludedFromSnapping);
	}
	return box;
}

// Meshes that are added to nearby buildings, to show where the preview can snap

static UStaticMeshComponent* CreateMark(USceneComponent* parent, UStaticMesh* mesh, UMaterialInterface* material)
{
	UStaticMeshComponent* const mark = NewObject<UStaticMeshComponent>(parent);
	mark->SetupAttachment(parent);
	mark->SetStaticMesh(mesh);
	mark->SetMaterial(0, material);
	mark->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	mark->ComponentTags = {TEXT("CustomMaterial"), TEXT("HologramIgnore")};
	return mark;
}

/** Registers a mesh, and makes it visible through walls. */
static void RegisterOnTop(UStaticMeshComponent* mark)
{
	mark->SetRenderCustomDepth(true);
	mark->SetCustomDepthStencilValue(1);
	mark->SetCustomDepthStencilWriteMask(ERendererStencilMask::ERSM_255);
	mark->RegisterComponent();
}

UStaticMeshComponent* FHologramHelpers::CreateBoxMeshComponent(
	USceneComponent* parent, const FTransform& transform, const FVector& halfExtent)
{
	if (!IsValid(parent))
	{
		return nullptr;
	}
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	UStaticMeshComponent* const mark = CreateMark(parent, settings->mClearanceMesh, settings->mBlueprintProxyMaterial);
	mark->ComponentTags.Add(TEXT("BuildEffectIgnore"));
	const FVector meshExtent =
		settings->mClearanceMesh ? settings->mClearanceMesh->GetBoundingBox().GetExtent() : FVector::OneVector;
	mark->SetRelativeTransform(FTransform(transform.GetRotation(), transform.GetLocation() - FVector(0, 0, halfExtent.Z),
		halfExtent / meshExtent.ComponentMax(FVector(UE_KINDA_SMALL_NUMBER))));
	mark->RegisterComponent();
	return mark;
}

UStaticMeshComponent* FHologramHelpers::CreateConnectionRepresentation(
	UQPConnectionComponent* connection, bool isOutput, float heightOffset)
{
	constexpr double Distance = 150.;
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	UStaticMeshComponent* const mark = CreateMark(connection, settings->mDefaultConveyorConnectionArrowMesh,
		isOutput ? settings->mDefaultOutputConnectionMaterial : settings->mDefaultInputConnectionMaterial);
	mark->ComponentTags.Add(
		isOutput ? AQPBuildableHologram::mOutputConnectionMeshTag : AQPBuildableHologram::mInputConnectionMeshTag);
	mark->SetRelativeLocationAndRotation(FVector(Distance, 0, heightOffset), FRotator(0, isOutput ? 0 : 180, 0));
	RegisterOnTop(mark);
	return mark;
}

UStaticMeshComponent* FHologramHelpers::CreateAttachmentPointRepresentation(
	const FQPAttachmentPoint* attachmentPoint, AQPBuildable* owner)
{
	constexpr double Distance = 50.;
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	UStaticMeshComponent* const mark = CreateMark(
		owner->GetRootComponent(), settings->mDefaultAttachmentPointConnectionMesh, settings->mDefaultNeutralConnectionMaterial);
	const FTransform& point = attachmentPoint->RelativeTransform;
	mark->SetRelativeTransform(FTransform(point.GetRotation() * FRotator(0, 0, 90).Quaternion(),
		point.GetLocation() + point.GetRotation().GetForwardVector() * Distance, point.GetScale3D()));
	RegisterOnTop(mark);
	return mark;
}
