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

/** What bends the mesh, in the component's own space. Tangents are as long as the way. */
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

/** Shows a mesh bent along one piece of a spline. */
UCLASS()
class ENGINE_API USplineMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit USplineMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Several changes in a row: only the last one, or UpdateMesh, needs to update.

	void SetStartAndEnd(const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent,
		bool updateMesh = true);
	/** Across the way: Y and Z of the mesh. */
	void SetStartScale(FVector2D scale, bool updateMesh = true);
	void SetEndScale(FVector2D scale, bool updateMesh = true);
	void SetSplineUpDir(const FVector& up, bool updateMesh = true);
	/** Which axis of the mesh runs along the way. */
	void SetForwardAxis(ESplineMeshAxis::Type axis, bool updateMesh = true);
	void UpdateMesh();

	FVector GetStartTangent() const { return SplineParams.StartTangent; }
	FVector GetEndPosition() const { return SplineParams.EndPos; }
	FVector GetEndTangent() const { return SplineParams.EndTangent; }

	/** Around a mesh that is bent along a curve. The width is how far it reaches from the curve at most. */
	static FBox CalcBoxAround(
		const FVector& startPos, const FVector& startTangent, const FVector& endPos, const FVector& endTangent, double width);
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	/** The mesh's box, bent like the mesh. */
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
	/** Puts a point of the unbent mesh in its place, as a fraction of the way and beside it. */
	FVector Bend(double along, FVector2D beside) const;

	/** Made when somebody asks. */
	mutable TSharedPtr<const FCollisionGeometry> BentGeometry;
};
