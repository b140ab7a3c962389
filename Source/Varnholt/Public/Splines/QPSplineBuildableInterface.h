#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPSplineBuildableInterface.generated.h"

class UQPConnectionComponent;
class USplineComponent;
class UStaticMesh;
struct FSplinePointData;

UINTERFACE(NotBlueprintable)
class VARNHOLT_API UQPSplineBuildableInterface : public UInterface
{
	GENERATED_BODY()
};

/** Building that follows a spline between two connections */
class VARNHOLT_API IQPSplineBuildableInterface
{
	GENERATED_BODY()
public:
	virtual UQPConnectionComponent* GetSplineConnection0() const = 0;
	virtual UQPConnectionComponent* GetSplineConnection1() const = 0;
	virtual USplineComponent* GetSplineComponent() const = 0;
	virtual const TArray<FSplinePointData>& GetSplinePointData() const = 0;
	virtual TArray<FSplinePointData>* GetMutableSplinePointData() = 0;
	/** Mesh that is repeated along the spline, and its length */
	virtual UStaticMesh* GetSplineMesh() const = 0;
	virtual float GetMeshLength() const = 0;

	/** Returns a cube that always contains the spline. It is cheap to calculate, but larger than necessary. */
	FBox GetSplineBoundingBox() const;
};
