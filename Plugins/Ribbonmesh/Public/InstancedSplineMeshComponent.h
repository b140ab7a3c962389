#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "InstancedSplineMeshComponent.generated.h"

/** How the floats of spline instances are packed for the graphics card. Empty, because nothing is drawn here. */
USTRUCT()
struct RIBBONMESH_API FSplineDataSettings
{
	GENERATED_BODY()
};

/** One piece of a spline, in the local space of the component. The tangents are as long as the piece. */
struct FSplineInstance
{
	FVector StartPos;
	FVector StartTangent;
	FVector EndPos;
	FVector EndTangent;
};

/** Shows a mesh that is bent along the pieces of a spline: belts, pipes, tracks and wires. Has no collision of its own. */
UCLASS()
class RIBBONMESH_API UInstancedSplineMeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit UInstancedSplineMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Returns the index of the new instance. Can be called before registration. The three bools only affect drawing. */
	int32 AddSplineInstance(const FVector& startPos, const FVector& startTangent, const FVector& endPos,
		const FVector& endTangent, bool mergeWithLast, bool updateBounds, bool markRenderStateDirty);
	bool RemoveInstance(int32 index) override;
	void ClearInstances() override;
	const TArray<FSplineInstance>& GetSplineInstances() const { return SplineInstances; }

	/** Sets the direction that counts as up for all pieces, in local space. Only affects drawing. */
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
