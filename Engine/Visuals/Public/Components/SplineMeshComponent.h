#pragma once

#include "Components/StaticMeshComponent.h"
#include "SplineMeshComponent.generated.h"

UENUM()
namespace ESplineMeshAxis
{
	enum Type : int
	{
		X,
		Y,
		Z
	};
}

/** The curve that deforms the mesh, relative to the component. The length of the tangents matches that of the curve. */
USTRUCT()
struct FSplineMeshParams
{
	GENERATED_BODY()

	UPROPERTY()
	FVector StartPos = FVector::ZeroVector;
	UPROPERTY()
	FVector StartTangent = FVector(100, 0, 0);
	UPROPERTY()
	FVector2D StartScale = FVector2D::UnitVector;
	UPROPERTY()
	FVector2D StartOffset = FVector2D::ZeroVector;
	UPROPERTY()
	float StartRoll = 0.f;
	UPROPERTY()
	FVector EndPos = FVector(100, 0, 0);
	UPROPERTY()
	FVector EndTangent = FVector(100, 0, 0);
	UPROPERTY()
	FVector2D EndScale = FVector2D::UnitVector;
	UPROPERTY()
	FVector2D EndOffset = FVector2D::ZeroVector;
	UPROPERTY()
	float EndRoll = 0.f;
};

/** Shows a mesh that is deformed along a part of a spline. */
UCLASS()
class ENGINE_API USplineMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit USplineMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// After several changes, only the last call needs to update the mesh.

	void SetStartAndEnd(const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent,
		bool updateMesh = true);
	/** Scales the Y and Z axes of the mesh, across the curve. */
	void SetStartScale(FVector2D scale, bool updateMesh = true);
	void SetEndScale(FVector2D scale, bool updateMesh = true);
	void SetSplineUpDir(const FVector& up, bool updateMesh = true);
	/** Sets the axis of the mesh that follows the curve. */
	void SetForwardAxis(ESplineMeshAxis::Type axis, bool updateMesh = true);
	void UpdateMesh();

	FVector GetStartTangent() const { return SplineParams.StartTangent; }
	FVector GetEndPosition() const { return SplineParams.EndPos; }
	FVector GetEndTangent() const { return SplineParams.EndTangent; }

	/** Returns the bounds of a mesh that is deformed along a curve. The width is the largest distance of the mesh from the curve. */
	static FBox CalcBoxAround(
		const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent, double width);
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	/** Returns the bounding box of the mesh, deformed like the mesh. */
	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override;

	UPROPERTY()
	FSplineMeshParams SplineParams;
	UPROPERTY()
	FVector SplineUpDir = FVector::UpVector;
	UPROPERTY()
	TEnumAsByte<ESplineMeshAxis::Type> ForwardAxis = ESplineMeshAxis::X;

private:
	template <typename T>
	void Set(T& member, const T& value, bool updateMesh);
	/** Moves a point of the original mesh to its place on the curve. `along` is the fraction of the length. */
	FVector Bend(double along, FVector2D beside) const;

	/** Created on first use. */
	mutable TSharedPtr<const FCollisionGeometry> BentGeometry;
};
