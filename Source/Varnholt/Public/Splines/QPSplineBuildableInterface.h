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

/** A building that runs along a curve between two ends. */
class VARNHOLT_API IQPSplineBuildableInterface
{
	GENERATED_BODY()
public:
	virtual UQPConnectionComponent* GetSplineConnection0() const = 0;
	virtual UQPConnectionComponent* GetSplineConnection1() const = 0;
	virtual USplineComponent* GetSplineComponent() const = 0;
	virtual const TArray<FSplinePointData>& GetSplinePointData() const = 0;
	virtual TArray<FSplinePointData>* GetMutableSplinePointData() = 0;
	/** The piece of mesh that is repeated along the curve, and its length. */
	virtual UStaticMesh* GetSplineMesh() const = 0;
	virtual float GetMeshLength() const = 0;

	/** A cube around the middle of the curve, as wide as the curve is long. Costs nothing, and always holds it. */
	FBox GetSplineBoundingBox() const;
};
