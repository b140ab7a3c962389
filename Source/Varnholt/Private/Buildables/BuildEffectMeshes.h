#pragma once

#include "Containers/Array.h"

class IQPSplineBuildableInterface;
class UObject;
class USplineMeshComponent;

/** What a belt or pipe looks like, in pieces of equal length that are bent along its curve. The caller registers them. */
TArray<USplineMeshComponent*> CreateSplineSegments(const IQPSplineBuildableInterface& building, UObject* outer);
