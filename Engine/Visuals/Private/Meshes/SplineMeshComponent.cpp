#include "Components/SplineMeshComponent.h"

#include "Engine/StaticMesh.h"
#include "PhysicsEngine/CollisionGeometry.h"

USplineMeshComponent::USplineMeshComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	Mobility = EComponentMobility::Static;
}

template <typename T>
void USplineMeshComponent::Set(T& member, const T& value, bool updateMesh)
{
	member = value;
	if (updateMesh)
	{
		UpdateMesh();
	}
}

void USplineMeshComponent::SetStartAndEnd(
	const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent, bool updateMesh)
{
	SplineParams.StartPos = startPos;
	SplineParams.StartTangent = startTangent;
	SplineParams.EndPos = endPos;
	Set(SplineParams.EndTangent, endTangent, updateMesh);
}

void USplineMeshComponent::SetStartScale(FVector2D scale, bool updateMesh)
{
	Set(SplineParams.StartScale, scale, updateMesh);
}

void USplineMeshComponent::SetEndScale(FVector2D scale, bool updateMesh)
{
	Set(SplineParams.EndScale, scale, updateMesh);
}

void USplineMeshComponent::SetSplineUpDir(const FVector& up, bool updateMesh)
{
	Set(SplineUpDir, up.GetSafeNormal(), updateMesh);
}

void USplineMeshComponent::SetForwardAxis(ESplineMeshAxis::Type axis, bool updateMesh)
{
	Set(ForwardAxis, TEnumAsByte<ESplineMeshAxis::Type>(axis), updateMesh);
}

void USplineMeshComponent::UpdateMesh()
{
	BentGeometry = nullptr;
	if (IsRegistered())
	{
		UpdateBounds();
	}
	if (IsPhysicsStateCreated())
	{
		RecreatePhysicsState();
	}
	MarkRenderStateDirty();
}

FBoxSphereBounds USplineMeshComponent::CalcBounds(const FTransform& localToWorld) const
{
	const FBox meshBox = GetStaticMesh() ? GetStaticMesh()->GetBoundingBox() : FBox();
	if (!meshBox.IsValid)
	{
		return USceneComponent::CalcBounds(localToWorld);
	}
	const int32 forward = ForwardAxis;
	const FVector reach = FVector::Max(meshBox.Min.GetAbs(), meshBox.Max.GetAbs());
	const double width = FVector2D(reach[(forward + 1) % 3], reach[(forward + 2) % 3]).Size() *
						 FMath::Max(SplineParams.StartScale.GetAbs().GetMax(), SplineParams.EndScale.GetAbs().GetMax());
	return FBoxSphereBounds(
		CalcBoxAround(SplineParams.StartPos, SplineParams.StartTangent, SplineParams.EndPos, SplineParams.EndTangent, width))
		.TransformBy(localToWorld);
}

FBox USplineMeshComponent::CalcBoxAround(
	const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent, double width)
{
	// These are the Bézier points of the curve. The curve never leaves the box around them.
	const FVector points[] = {startPos, startPos + startTangent / 3, endPos - endTangent / 3, endPos};
	FBox box(points, 4);
	FVector beside;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		// The box needs no extra space along the curve, because the mesh extends only sideways.
		double least = 1;
		double most = -1;
		for (int32 line = 0; line < 3; ++line)
		{
			const double direction = (points[line + 1] - points[line]).GetSafeNormal()[axis];
			least = FMath::Min(least, direction);
			most = FMath::Max(most, direction);
		}
		const double along = least > 0 ? least : FMath::Max(-most, 0.);
		beside[axis] = width * FMath::Sqrt(FMath::Max(1 - along * along, 0.));
	}
	return box.ExpandBy(beside);
}

FVector USplineMeshComponent::Bend(double along, FVector2D beside) const
{
	const FSplineMeshParams& curve = SplineParams;
	const FVector place = FMath::CubicInterp(curve.StartPos, curve.StartTangent, curve.EndPos, curve.EndTangent, along);
	const FVector forward = ((curve.EndPos - curve.StartPos) * (6 * along * (1 - along)) +
							 curve.StartTangent * ((3 * along - 4) * along + 1) + curve.EndTangent * ((3 * along - 2) * along))
								.GetSafeNormal();
	const FVector right = (SplineUpDir ^ forward).GetSafeNormal();
	const FVector up = forward ^ right;
	beside =
		beside * FMath::Lerp(curve.StartScale, curve.EndScale, along) + FMath::Lerp(curve.StartOffset, curve.EndOffset, along);
	const double roll = FMath::Lerp(double(curve.StartRoll), double(curve.EndRoll), along);
	const double sine = FMath::Sin(roll);
	const double cosine = FMath::Cos(roll);
	return place + right * (cosine * beside.X - sine * beside.Y) + up * (sine * beside.X + cosine * beside.Y);
}

TSharedPtr<const FCollisionGeometry> USplineMeshComponent::GetCollisionGeometry() const
{
	const TSharedPtr<const FCollisionGeometry> straight = Super::GetCollisionGeometry();
	if (!straight || BentGeometry)
	{
		return straight ? BentGeometry : nullptr;
	}
	const FBox meshBox = GetStaticMesh()->GetBoundingBox();
	const FBox& box = straight->GetLocalBounds();
	const int32 forward = ForwardAxis;
	const auto getFraction = [&](double place)
	{ return (place - meshBox.Min[forward]) / FMath::Max(meshBox.GetSize()[forward], UE_DOUBLE_KINDA_SMALL_NUMBER); };
	const double begin = meshBox.IsValid ? getFraction(box.Min[forward]) : 0.;
	const double end = meshBox.IsValid ? getFraction(box.Max[forward]) : 1.;

	constexpr int32 NumPieces = 4;
	TArray<FCollisionPart> parts;
	for (int32 piece = 0; piece < NumPieces; ++piece)
	{
		TArray<FVector, TInlineAllocator<8>> corners;
		for (int32 corner = 0; corner < 8; ++corner)
		{
			// The convex parts overlap slightly. If they only touched, small objects could pass between two parts.
			const double place = corner & 1 ? FMath::Min(piece + 1.01, double(NumPieces)) : piece;
			const double along = FMath::Lerp(begin, end, place / NumPieces);
			corners.Add(Bend(along, FVector2D((corner & 2 ? box.Max : box.Min)[(forward + 1) % 3],
										(corner & 4 ? box.Max : box.Min)[(forward + 2) % 3])));
		}
		parts.Add(FCollisionPart(MakeShared<const FConvexHull>(corners)));
	}
	BentGeometry = MakeShared<const FCollisionGeometry>(MoveTemp(parts));
	return BentGeometry;
}
