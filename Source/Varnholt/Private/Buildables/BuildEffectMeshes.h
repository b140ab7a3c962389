#pragma once

#include "Containers/Array.h"

class IQPSplineBuildableInterface;
class UObject;
class USplineMeshComponent;

/** Returns meshes of equal length that follow the spline of a belt or pipe. The caller registers them. */
TArray<USplineMeshComponent*> CreateSplineSegments(const IQPSplineBuildableInterface& building, UObject* outer);
