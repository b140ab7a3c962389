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

/** Part of a spline along which the mesh is deformed. Positions and tangents are relative to the component. */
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

/** Mesh that is deformed along a part of a spline, for example a piece of a pipe. */
UCLASS()
class ENGINE_API USplineMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit USplineMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Shape of the curve. Only the last of several calls has to update the mesh.

	void SetStartAndEnd(const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent,
		bool updateMesh = true);
	/** Sets the scale of the mesh at the start of the curve, in the two directions across the curve. */
	void SetStartScale(FVector2D scale, bool updateMesh = true);
	void SetEndScale(FVector2D scale, bool updateMesh = true);
	void SetSplineUpDir(const FVector& up, bool updateMesh = true);
	/** Sets which axis of the original mesh follows the curve. */
	void SetForwardAxis(ESplineMeshAxis::Type axis, bool updateMesh = true);
	void UpdateMesh();

	FVector GetStartTangent() const { return SplineParams.StartTangent; }
	FVector GetEndPosition() const { return SplineParams.EndPos; }
	FVector GetEndTangent() const { return SplineParams.EndTangent; }

	/** Returns the bounds of a mesh along the curve. `width` is the mesh's maximum distance from the curve. */
	static FBox CalcBoxAround(
		const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent, double width);
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	/** Returns the collision shape: the bounding box of the original mesh, deformed along the curve. */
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
	/** Converts a point to its location in the deformed mesh. `along` is 0 to 1. `beside` is the offset across the curve. */
	FVector Bend(double along, FVector2D beside) const;

	/** Collision shape of the deformed mesh. Null until it is needed for the first time. */
	mutable TSharedPtr<const FCollisionGeometry> BentGeometry;
};
