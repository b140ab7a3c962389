#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "PumpHeadLiftPath.generated.h"

class USplineComponent;

/** How far the fluid of a pump gets: a stretch along one pipe, and where it goes on from there. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPumpHeadLiftLocationPath
{
	GENERATED_BODY()

	/** The continuations stay. */
	void SetData(const USplineComponent* spline, float startDistance, float endDistance, bool isReversed);
	/** The answer is valid until the next one is added. */
	FPumpHeadLiftLocationPath& AddNextPath();
	void Clear();

	float GetLongestPathLength() const;
	/** One for each branch that is long enough. */
	TArray<FTransform> GetTransformsAtDistance(float distance) const;

	TWeakObjectPtr<const USplineComponent> Spline;
	float StartDistance = 0;
	float EndDistance = 0;
	/** Against the pipe's own direction. */
	bool bReverseDirection = false;
	TArray<FPumpHeadLiftLocationPath> NextPaths;
};
