#include "Splines/SplineBuildings.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/BoxComponent.h"
#include "Components/SplineComponent.h"
#include "Math/RotationMatrix.h"
#include "ProxmeshInstanceData.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineUtils.h"

using namespace ESplineCoordinateSpace;

void FSplineBuildings::FillSpline(USplineComponent* spline, const TArray<FSplinePointData>& points)
{
	spline->ClearSplinePoints(false);
	for (const FSplinePointData& point : points)
	{
		spline->AddSplinePointFromData(point, Local, false);
	}
	spline->UpdateSpline();
}

void FSplineBuildings::RemoveEndlessLine(TArray<FSplinePointData>& inout_points)
{
	double length = 0;
	for (int32 index = 1; index < inout_points.Num(); ++index)
	{
		const FSplinePointData& from = inout_points[index - 1];
		const FSplinePointData& to = inout_points[index];
		length += from.LeaveTangent.Size() + FVector::Dist(from.Location, to.Location) + to.ArriveTangent.Size();
	}
	if (!AQPBuildable::IsPossibleLength(length))
	{
		inout_points.Empty();
	}
}

void FSplineBuildings::RemoveEndlessLineOfServer(const AActor& building, TArray<FSplinePointData>& inout_points)
{
	if (!building.HasAuthority())
	{
		RemoveEndlessLine(inout_points);
	}
}

void FSplineBuildings::Unrotate(AActor& building, TArray<FSplinePointData>& points)
{
	const FQuat turn = building.GetActorQuat();
	for (FSplinePointData& point : points)
	{
		point = {
			turn.RotateVector(point.Location), turn.RotateVector(point.ArriveTangent), turn.RotateVector(point.LeaveTangent)};
	}
	// Unregisters the root component, because registered static components cannot be moved.
	USceneComponent* const root = building.GetRootComponent();
	root->UnregisterComponent();
	root->SetWorldRotation(FQuat::Identity);
	root->RegisterComponent();
}

void FSplineBuildings::CreateClearance(const USplineComponent* spline, const TArray<FSplinePointData>& points,
	const FTransform& actorTransform, const FVector2D& halfSize, float stepLength, float tolerance,
	TArray<FQPClearanceData>& out_data, float maxDistance, float height)
{
	if (points.Num() < 2)
	{
		return;
	}
	FVector start = actorTransform.GetLocation() + points[0].Location;
	float distance = 0.f;
	bool isMore = true;
	while (isMore && (maxDistance < 0 || distance < maxDistance))
	{
		FVector end;
		float length = 0.f;
		isMore = UQPSplineMeshGenerationLibrary::GetNextDistanceExceedingTolerance(
			spline, start, distance, stepLength, tolerance, distance, end, length);
		if (length <= 0.01f)
		{
			return;
		}
		FQPClearanceData& clearance = out_data.AddDefaulted_GetRef();
		clearance.Type = EClearanceType::CT_Soft;
		clearance.ExcludeForSnapping = true;
		clearance.ClearanceBox =
			FBox(FVector(-length / 2, -halfSize.X, -halfSize.Y), FVector(length / 2, halfSize.X, halfSize.Y));
		clearance.RelativeTransform = FTransform((end - start).ToOrientationQuat(), (start + end) / 2 + FVector(0, 0, height))
										  .GetRelativeTransform(actorTransform);
		start = end;
	}
}

void FSplineBuildings::CreateCollision(
	USplineComponent* spline, const FVector& extent, float stepLength, UPhysicalMaterial* material)
{
	TArray<UBoxComponent*> boxes;
	UQPSplineMeshGenerationLibrary::BuildSplineCollisionBoxes(
		boxes, spline, extent, stepLength, FVector::ZeroVector, TEXT("ConveyorSpline"));
	for (UBoxComponent* const box : boxes)
	{
		box->SetPhysMaterialOverride(material);
	}
}

TArray<FInstanceData> FSplineBuildings::CreateInstances(const USplineComponent* spline, UStaticMesh* mesh, float meshLength,
	UMaterialInterface* material, float lengthScale, int32 firstBendFloat, int32 numFloats)
{
	TArray<FInstanceData> pieces;
	if (!mesh || meshLength <= 0)
	{
		return pieces;
	}
	const float length = spline->GetSplineLength();
	const int32 count = FMath::FloorToInt(length / meshLength + 0.5f) + 1;
	const float pieceLength = length / float(count);
	for (int32 index = 0; index < count; ++index)
	{
		const float from = float(index) * pieceLength;
		const float to = from + pieceLength;
		const FVector start = spline->GetLocationAtDistanceAlongSpline(from, World);
		const FVector end = spline->GetLocationAtDistanceAlongSpline(to, World);
		const FVector bend[] = {start, spline->GetDirectionAtDistanceAlongSpline(from, World) * pieceLength, end,
			spline->GetDirectionAtDistanceAlongSpline(to, World) * pieceLength};

		FInstanceData& piece = pieces.AddDefaulted_GetRef();
		piece.Mesh = mesh;
		// Disables the mesh collision, because the mesh is only bent when drawn. Collision boxes along the spline replace it.
		piece.CollisionProfile = TEXT("NoCollision");
		if (material)
		{
			piece.OverrideMaterials = {material};
		}
		piece.RelativeTransform =
			FTransform(FRotationMatrix::MakeFromXZ((end - start).GetSafeNormal(), FVector::UpVector).ToQuat(),
				spline->GetLocationAtDistanceAlongSpline(from, Local), FVector(lengthScale, 1, 1));
		piece.NumCustomFloats = numFloats;
		piece.CustomFloats.SetNumZeroed(numFloats);
		float* next = &piece.CustomFloats[firstBendFloat];
		for (const FVector& value : bend)
		{
			*next++ = float(value.X);
			*next++ = float(value.Y);
			*next++ = float(value.Z);
		}
		*next = lengthScale;
	}
	return pieces;
}

// Replacing buildings

void FSplineBuildings::Cut(const USplineComponent* spline, const TArray<FSplinePointData>& points, float distance,
	TArray<FSplinePointData>& out_first, TArray<FSplinePointData>& out_second)
{
	constexpr float Near = 10.f;
	// Minimum share of the segment on each side of the cut. Otherwise, a tangent could be 0 and have no direction.
	constexpr float LeastShare = 0.001f;
	const float key = spline->GetInputKeyAtDistanceAlongSpline(distance);
	const int32 begin = FMath::Clamp(FMath::FloorToInt(key), 0, points.Num() - 2);
	const float share = FMath::Clamp(key - float(begin), LeastShare, 1 - LeastShare);
	out_first = TArray<FSplinePointData>(points.GetData(), begin + 1);
	out_second = TArray<FSplinePointData>(points.GetData() + begin + 1, points.Num() - begin - 1);

	// Divides the tangents of the segment between its two parts, so that the shape stays the same.
	FSplinePointData cut;
	cut.Location = spline->GetLocationAtDistanceAlongSpline(distance, Local);
	const FVector tangent = spline->GetTangentAtDistanceAlongSpline(distance, Local);
	cut.ArriveTangent = tangent * share;
	cut.LeaveTangent = tangent * (1 - share);
	const auto isNear = [&](int32 index)
	{ return FMath::Abs(spline->GetDistanceAlongSplineAtSplinePoint(index) - distance) <= Near; };
	if (begin > 0 && isNear(begin))
	{
		// `cut` replaces the existing point, because two points so close to each other would make a kink.
		cut.ArriveTangent = points[begin].ArriveTangent;
		cut.LeaveTangent = points[begin].LeaveTangent;
		out_first.Pop();
	}
	else if (begin + 1 < points.Num() - 1 && isNear(begin + 1))
	{
		cut.ArriveTangent = points[begin + 1].ArriveTangent;
		cut.LeaveTangent = points[begin + 1].LeaveTangent;
		out_second.RemoveAt(0);
	}
	else
	{
		out_first.Last().LeaveTangent *= share;
		out_second[0].ArriveTangent *= 1 - share;
	}
	out_first.Add(cut);
	out_second.Insert(cut, 0);
	for (FSplinePointData& point : out_second)
	{
		point.Location -= cut.Location;
	}
}

void FSplineBuildings::Append(TArray<FSplinePointData>& inout_points, const TArray<FSplinePointData>& next, const FVector& offset)
{
	inout_points.Last().LeaveTangent = next[0].LeaveTangent;
	for (int32 index = 1; index < next.Num(); ++index)
	{
		inout_points.Add_GetRef(next[index]).Location += offset;
	}
}

void FSplineBuildings::RemovePointsOnStraightLines(TArray<FSplinePointData>& inout_points)
{
	const auto isStraight = [](const FSplinePointData& from, const FSplinePointData& to)
	{
		return USplineComponent::IsSegmentStraight(
			to.Location, to.ArriveTangent.GetSafeNormal2D(), from.Location, from.LeaveTangent.GetSafeNormal2D());
	};
	for (int32 index = inout_points.Num() - 2; index > 0; --index)
	{
		FSplinePointData& before = inout_points[index - 1];
		FSplinePointData& after = inout_points[index + 1];
		if (isStraight(inout_points[index], after) && isStraight(before, inout_points[index]))
		{
			const float length = FSplineUtils::CalcStraightTangentMagnitude(after.Location, before.Location, 1.f);
			after.ArriveTangent = after.ArriveTangent.GetSafeNormal() * length;
			before.LeaveTangent = before.LeaveTangent.GetSafeNormal() * length;
			inout_points.RemoveAt(index);
		}
	}
}

AQPBuildable* FSplineBuildings::BeginReplacement(const AQPBuildable* old, const FVector& location)
{
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(old->GetWorld());
	check(buildables);
	const FTransform transform(location);
	AQPBuildable* const building = buildables->BeginSpawnBuildable(old->GetClass(), transform);
	check(building);
	building->bDeferBeginPlay = true;
	building->TakePlaceOf(*old, old->GetBuiltWithRecipe());
	building->FinishSpawning(transform);
	return building;
}
