#pragma once

#include "CoreMinimal.h"

class UQPPipeConnectionComponentBase;
class USplineComponent;

/** A way through a piece of tube, from one connection to another along a curve. Answers travellers what they ask of the piece. */
struct VARNHOLT_API FQPTubeWay
{
	float GetLength() const;
	/** In the world. Distances beyond the ends mean the ends. */
	void GetPlace(float distance, FVector& out_location, FVector& out_direction) const;
	/** Null on the way between them. */
	UQPPipeConnectionComponentBase* GetEndAt(float distance) const;
	/** Null for a connection that is none of its ends. */
	UQPPipeConnectionComponentBase* GetOtherEnd(const UQPPipeConnectionComponentBase* end) const;

	UQPPipeConnectionComponentBase* Begin = nullptr;
	UQPPipeConnectionComponentBase* End = nullptr;
	const USplineComponent* Course = nullptr;
};
