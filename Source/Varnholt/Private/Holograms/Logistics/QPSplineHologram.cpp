#include "Holograms/Logistics/QPSplineHologram.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Components/SplineMeshComponent.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineBuildings.h"

AQPSplineHologram::AQPSplineHologram()
{
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("mSplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->SetMobility(EComponentMobility::Movable);
	mSplineComponent->ClearSplinePoints();
	mSplineData.SetNum(2);
}

void AQPSplineHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPSplineHologram, mSplineData);
	DOREPLIFETIME(AQPSplineHologram, mBuildStep);
}

void AQPSplineHologram::BeginPlay()
{
	Super::BeginPlay();
	mBuildStep = ESplineHologramBuildStep::SHBS_FindStart;
	check(mSplineComponent);
	OnRep_SplineData();
}

void AQPSplineHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	if (!IsHologramLocked())
	{
		mAim = hitResult.Location;
	}
}

bool AQPSplineHologram::IsStillAimedAtStart() const
{
	constexpr double SameAim = 50.;
	return mAim.Equals(mAimAtStart, SameAim);
}

void AQPSplineHologram::OnRep_SplineData()
{
	if (!HasAuthority())
	{
		// A malicious server can send any length.
		FSplineBuildings::RemoveEndlessLine(mSplineData);
		if (mSplineData.Num() < 2)
		{
			const FVector tangent(50, 0, 0);
			mSplineData = {{FVector::ZeroVector, tangent, tangent}, {FVector(100, 0, 0), tangent, tangent}};
		}
	}
	if (HasActorBegunPlay() || IsActorBeginningPlay())
	{
		UpdateSplineComponent();
	}
}

void AQPSplineHologram::GetLastSplineData(FSplinePointData& out_data) const
{
	if (!mSplineData.IsEmpty())
	{
		out_data = mSplineData.Last();
	}
}

void AQPSplineHologram::UpdateSplineComponent()
{
	constexpr ESplineCoordinateSpace::Type local = ESplineCoordinateSpace::Local;
	mSplineComponent->ClearSplinePoints(false);
	for (const FSplinePointData& point : mSplineData)
	{
		mSplineComponent->AddSplinePointFromData(point, local, false);
	}
	mSplineComponent->UpdateSpline();
	UpdateClearanceData();
}

void AQPSplineHologram::UpdateEnds(USceneComponent* first, USceneComponent* last)
{
	if (first && last)
	{
		const FSplinePointData& start = mSplineData[0];
		const FSplinePointData& end = mSplineData.Last();
		first->SetRelativeLocationAndRotation(start.Location, (-start.LeaveTangent).ToOrientationQuat());
		last->SetRelativeLocationAndRotation(end.Location, end.ArriveTangent.ToOrientationQuat());
	}
}

void AQPSplineHologram::UpdateSplineMeshes(UStaticMesh* mesh, float meshLength, float maxLength)
{
	const int32 numMeshes = mSplineMeshes.Num();
	UQPSplineMeshGenerationLibrary::BuildSplineMeshes(mSplineComponent, maxLength, mesh, meshLength, mSplineMeshes,
		[](USplineMeshComponent* piece)
		{
			SetupPreviewMesh(piece);
			piece->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		});
	if (mSplineMeshes.Num() > numMeshes)
	{
		// The new meshes do not have the material state and colors of the existing meshes yet.
		OnRep_PlacementMaterialState();
		ApplyMeshPrimitiveData(mCustomizationData);
	}
}

bool AQPSplineHologram::AreMessageMembersSound() const
{
	// Limits for splines from clients. Longer ones can only come from a modified client, and would block the server.
	constexpr int32 MostPoints = 100;
	constexpr double Farthest = 100000.;
	constexpr double Longest = 4 * Farthest;
	const auto isTooFar = [](const FSplinePointData& point)
	{
		return point.Location.GetAbsMax() > Farthest || point.ArriveTangent.GetAbsMax() > Farthest ||
			   point.LeaveTangent.GetAbsMax() > Farthest;
	};
	double length = 0;
	for (int32 index = 1; index < mSplineData.Num(); ++index)
	{
		const FSplinePointData& start = mSplineData[index - 1];
		const FSplinePointData& end = mSplineData[index];
		length += FVector::Dist(start.Location, end.Location) + start.LeaveTangent.Size() + end.ArriveTangent.Size();
	}
	return mSplineData.Num() >= 2 && mSplineData.Num() <= MostPoints && !mSplineData.ContainsByPredicate(isTooFar) &&
		   length <= Longest;
}

void AQPSplineHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	// Guests may walk very far between the two clicks. The server would disconnect them for such a long line.
	if (IsNetMode(NM_Client) && !AreMessageMembersSound())
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

void AQPSplineHologram::CheckIdenticalBuilding()
{
	constexpr float Tolerance = 50.f;
	constexpr ESplineCoordinateSpace::Type world = ESplineCoordinateSpace::World;
	const FVector start = GetActorLocation();
	const FVector end = GetActorTransform().TransformPosition(mSplineData.Last().Location);
	for (const AQPBuildable* const building : FindBuildingsAround(GetWorld(), start, Tolerance))
	{
		const USplineComponent* const spline =
			building->GetClass() == mBuildClass ? building->FindComponentByClass<USplineComponent>() : nullptr;
		if (!spline)
		{
			continue;
		}
		const FVector first = spline->GetLocationAtDistanceAlongSpline(0, world);
		const FVector last = spline->GetLocationAtDistanceAlongSpline(spline->GetSplineLength(), world);
		if ((first.Equals(start, Tolerance) && last.Equals(end, Tolerance)) ||
			(first.Equals(end, Tolerance) && last.Equals(start, Tolerance)))
		{
			AddConstructDisqualifier(UQPCDIdenticalOverlappingBuildable::StaticClass());
		}
	}
}

void AQPSplineHologram::CheckEndsInSameDesigner(const USceneComponent* start, const USceneComponent* end)
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints || mBuildStep == ESplineHologramBuildStep::SHBS_FindStart || !start || !end)
	{
		return;
	}
	if (blueprints->IsLocationInsideABlueprintDesigner(start->GetComponentLocation()) !=
		blueprints->IsLocationInsideABlueprintDesigner(end->GetComponentLocation()))
	{
		AddConstructDisqualifier(UQPCDDesignerWorldCommingling::StaticClass());
	}
}
