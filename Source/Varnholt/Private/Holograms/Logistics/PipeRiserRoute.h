#pragma once

#include "CoreMinimal.h"

struct FSplineBuilder;

/**
 * Lays a pipe as a plumber would: level runs and risers with bends between them, and not one slope.
 *
 * Goes from where the pipe's straight first piece stops to where its straight last piece begins. Which corners there are follows from the
 * two places, and from the lines along which the pipe leaves the one and reaches the other.
 */
class FPipeRiserRoute
{
public:
	/** The end normal points against the pipe's way. */
	FPipeRiserRoute(FSplineBuilder& builder, const FVector& start, const FVector& startNormal, float startClearance,
		const FVector& end, const FVector& endNormal, float bendRadius);

	/** False when no sound shape reaches the end. */
	bool Lay();

private:
	void Begin();
	bool LayStraight(const FVector& end, const FVector& normal);
	bool LayBends(const FVector& end, const FVector& normal);

	/** The ends are almost above each other: one of them goes up or down at once. */
	bool LayRiser();
	/** Follows the lines of both ends as far as it can. */
	bool LayAlongLines();
	/** Both lines are long enough to put another point between the bends. */
	bool LayBetweenLines(const FVector& corner, float endLeg);
	/** The end's line leads away from the start: turns around at the end of a riser. */
	bool LayBehind(float endLeg);
	/** A riser next to the end. */
	bool LayRiserAtEnd();

	FSplineBuilder& Builder;
	const FVector Start;
	const FVector Away;
	const float StartClearance;
	const FVector From;
	const FVector To;
	const FVector Normal;
	const float Radius;
	/** Level, from one place to the other. */
	float Run = 0;
	FVector RunDirection;
	/** Up or down, towards the end. */
	FVector Vertical;
	/** Square to the start's line, in the upright plane of that, towards the end. */
	FVector Side = FVector::ZeroVector;
};
