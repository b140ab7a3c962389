#pragma once

#include "CoreMinimal.h"

struct FSplineBuilder;

/**
 * Routes a pipe that consists of horizontal parts, vertical parts (risers) and bends between them.
 *
 * The route goes from the end of the pipe's straight first part to the beginning of its straight last part. Its corners depend on these two
 * places, and on the lines along which the pipe leaves the start and reaches the end.
 */
class FPipeRiserRoute
{
public:
	/** @param endNormal   direction from the end connection toward the arriving pipe */
	FPipeRiserRoute(FSplineBuilder& builder, const FVector& start, const FVector& startNormal, float startClearance,
		const FVector& end, const FVector& endNormal, float bendRadius);

	/** Adds the route to the builder. Returns false if no valid shape reaches the end. */
	bool Lay();

private:
	void Begin();
	bool LayStraight(const FVector& end, const FVector& normal);
	bool LayBends(const FVector& end, const FVector& normal);

	/** Lays a vertical part at an end that points up or down. Returns false if no end does, or if the pipe cannot be laid. */
	bool LayRiser();
	/** Lays a pipe that begins and ends with a straight part. Both parts are as long as possible. */
	bool LayAlongLines();
	/** Used by LayAlongLines if both straight parts are long. `corner` is the point where they would meet. */
	bool LayBetweenLines(const FVector& corner, float endLeg);
	/** Used by LayAlongLines if the end faces away from the start. The pipe passes the end, and then turns back. */
	bool LayBehind(float endLeg);
	/** Lays a vertical part beside the end, at a distance of one bend radius. */
	bool LayRiserAtEnd();

	FSplineBuilder& Builder;
	const FVector Start;
	const FVector Away;
	const float StartClearance;
	const FVector From;
	const FVector To;
	const FVector Normal;
	const float Radius;
	/** Horizontal distance between the ends */
	float Run = 0;
	FVector RunDirection;
	/** Up or down vector, depending on whether the end is higher or lower than the start */
	FVector Vertical;
	/** Perpendicular to the start direction, on the side of the end. Vertical if the pipe starts horizontally. */
	FVector Side = FVector::ZeroVector;
};
