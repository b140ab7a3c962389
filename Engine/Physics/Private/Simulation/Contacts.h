#pragma once

#include "Collision/Convex.h"
#include "Containers/Array.h"

/** Contact points of two solids that touch or will touch soon. */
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
	/** Contact points. They surround the whole contact area, so that a resting body does not rock. */
	TArray<FPoint, TInlineAllocator<8>> Points;
};

/** Returns false if the distance between the solids is greater than `margin`. */
bool FindContacts(const FConvex& first, const FConvex& second, double margin, FContacts& outContacts);
/** Finds the contact points of a solid and a triangle. The solid is pushed to the side of the triangle on which its center lies. */
bool FindGroundContacts(
	const FConvex& solid, const FConvex& triangle, const FVector& triangleNormal, double margin, FContacts& outContacts);
