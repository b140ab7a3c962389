#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "PumpHeadLiftPath.generated.h"

class USplineComponent;

/** Path of the fluid behind a pump: a section of one pipe, and the paths that continue from the end of that section */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPumpHeadLiftLocationPath
{
	GENERATED_BODY()

	/** Sets the section of the pipe that this path covers. Does not change NextPaths. */
	void SetData(const USplineComponent* spline, float startDistance, float endDistance, bool isReversed);
	/** Adds an empty path to NextPaths. The returned reference is valid until the next call. */
	FPumpHeadLiftLocationPath& AddNextPath();
	void Clear();

	float GetLongestPathLength() const;
	/** Returns the transforms at this distance from the start of the path: one for each branch that is long enough. */
	TArray<FTransform> GetTransformsAtDistance(float distance) const;

	TWeakObjectPtr<const USplineComponent> Spline;
	float StartDistance = 0;
	float EndDistance = 0;
	/** True if the path goes against the direction of the pipe's spline. */
	bool bReverseDirection = false;
	TArray<FPumpHeadLiftLocationPath> NextPaths;
};
