#pragma once

#include "Collision/Convex.h"
#include "Containers/Array.h"

/** Contact points of two solids that touch or are about to. */
struct FContacts
{
	struct FPoint
	{
		FVector Place;
		/** Distance between the solids at this point, in cm. Negative if they overlap. */
		double Gap;
	};

	/** Unit vector from the second to the first solid. */
	FVector Normal;
	/** Points around the whole contact area, so that a resting body does not rock. */
	TArray<FPoint, TInlineAllocator<8>> Points;
};

/** Returns false if the solids are farther apart than the margin. */
bool FindContacts(const FConvex& first, const FConvex& second, double margin, FContacts& outContacts);
/**
 * Finds the contacts with a triangle of a height field. The solid is pushed up if its center is above the ground, and down if it is below.
 */
bool FindGroundContacts(
	const FConvex& solid, const FConvex& triangle, const FVector& triangleNormal, double margin, FContacts& outContacts);
