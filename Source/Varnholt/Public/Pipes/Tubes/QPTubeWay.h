#pragma once

#include "CoreMinimal.h"

class UQPPipeConnectionComponentBase;
class USplineComponent;

/**
 * A path through a piece of tube, from one connection to another along a spline. Implements most functions that travelers call on a piece.
 */
struct VARNHOLT_API FQPTubeWay
{
	float GetLength() const;
	/** Returns location and direction in world space. If the distance is beyond an end, returns the values at this end. */
	void GetPlace(float distance, FVector& out_location, FVector& out_direction) const;
	/** Returns the connection at this distance, or null if the distance lies between the two ends. */
	UQPPipeConnectionComponentBase* GetEndAt(float distance) const;
	/** Returns the connection at the other end. Null if `end` is not one of the two ends. */
	UQPPipeConnectionComponentBase* GetOtherEnd(const UQPPipeConnectionComponentBase* end) const;

	UQPPipeConnectionComponentBase* Begin = nullptr;
	UQPPipeConnectionComponentBase* End = nullptr;
	const USplineComponent* Course = nullptr;
};
