#include "Components/SplineMeshComponent.h"

#include "Engine/StaticMesh.h"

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

void USplineMeshComponent::SetStartPosition(FVector position, bool updateMesh)
{
	Set(SplineParams.StartPos, position, updateMesh);
}

void USplineMeshComponent::SetStartTangent(FVector tangent, bool updateMesh)
{
	Set(SplineParams.StartTangent, tangent, updateMesh);
}

void USplineMeshComponent::SetEndPosition(FVector position, bool updateMesh)
{
	Set(SplineParams.EndPos, position, updateMesh);
}

void USplineMeshComponent::SetEndTangent(FVector tangent, bool updateMesh)
{
	Set(SplineParams.EndTangent, tangent, updateMesh);
}

void USplineMeshComponent::SetStartScale(FVector2D scale, bool updateMesh)
{
	Set(SplineParams.StartScale, scale, updateMesh);
}

void USplineMeshComponent::SetEndScale(FVector2D scale, bool updateMesh)
{
	Set(SplineParams.EndScale, scale, updateMesh);
}

void USplineMeshComponent::SetStartRoll(float roll, bool updateMesh)
{
	Set(SplineParams.StartRoll, roll, updateMesh);
}

void USplineMeshComponent::SetEndRoll(float roll, bool updateMesh)
{
	Set(SplineParams.EndRoll, roll, updateMesh);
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
	if (IsRegistered())
	{
		UpdateBounds();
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
	// The curve stays within the hull of its Bézier points, and the mesh within its greatest width around the curve
	const int32 forward = ForwardAxis;
	const FVector reach = FVector::Max(meshBox.Min.GetAbs(), meshBox.Max.GetAbs());
	const double width = FVector2D(reach[(forward + 1) % 3], reach[(forward + 2) % 3]).Size() *
						 FMath::Max(SplineParams.StartScale.GetAbs().GetMax(), SplineParams.EndScale.GetAbs().GetMax());
	FBox box;
	box += SplineParams.StartPos;
	box += SplineParams.StartPos + SplineParams.StartTangent / 3;
	box += SplineParams.EndPos - SplineParams.EndTangent / 3;
	box += SplineParams.EndPos;
	return FBoxSphereBounds(box.ExpandBy(width)).TransformBy(localToWorld);
}
