#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "InstancedSplineMeshComponent.generated.h"

/** How the floats of a spline's pieces are packed for the graphics card. Nothing is drawn here, so there is nothing to say. */
USTRUCT()
struct RIBBONMESH_API FSplineDataSettings
{
	GENERATED_BODY()
};

/** One piece of a spline, local to the component. The tangents are as long as the piece. */
struct FSplineInstance
{
	FVector StartPos;
	FVector StartTangent;
	FVector EndPos;
	FVector EndTangent;
};

/** Shows a mesh bent along the pieces of a spline: belts, pipes, tracks and wires. Collision is up to others. */
UCLASS()
class RIBBONMESH_API UInstancedSplineMeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit UInstancedSplineMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Gives the index. Legal before registration, which keeps all instances. The three switches concern drawing alone. */
	int32 AddSplineInstance(const FVector& startPos, const FVector& startTangent, const FVector& endPos,
		const FVector& endTangent, bool mergeWithLast, bool updateBounds, bool markRenderStateDirty);
	bool RemoveInstance(int32 index) override;
	void ClearInstances() override;
	const TArray<FSplineInstance>& GetSplineInstances() const { return SplineInstances; }

	/** Local. */
	void SetSplineUpDir(const FVector& up) { SplineUpDir = up; }

	UPROPERTY(EditAnywhere)
	int32 PerInstanceDataCountOffset = 0;
	UPROPERTY(EditAnywhere)
	FSplineDataSettings SplineDataSettings;

protected:
	FBox CalcInstanceBox(int32 index) const override;

private:
	TArray<FSplineInstance> SplineInstances;
	FVector SplineUpDir = FVector::UpVector;
};
