#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "PumpHeadLiftPath.generated.h"

class USplineComponent;

/** Path that the fluid of a pump can reach: a part of one pipe, and the paths that continue from its end */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPumpHeadLiftLocationPath
{
	GENERATED_BODY()

	/** Sets the part of the pipe. The continuations stay unchanged. */
	void SetData(const USplineComponent* spline, float startDistance, float endDistance, bool isReversed);
	/** The returned reference is valid until the next call. */
	FPumpHeadLiftLocationPath& AddNextPath();
	void Clear();

	float GetLongestPathLength() const;
	/** Returns one transform for each branch that is long enough. */
	TArray<FTransform> GetTransformsAtDistance(float distance) const;

	TWeakObjectPtr<const USplineComponent> Spline;
	float StartDistance = 0;
	float EndDistance = 0;
	/** True if the path goes against the direction of the pipe's spline. */
	bool bReverseDirection = false;
	TArray<FPumpHeadLiftLocationPath> NextPaths;
};
