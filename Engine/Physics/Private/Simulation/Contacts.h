#pragma once

#include "Collision/Convex.h"
#include "Containers/Array.h"

/** Where two solids touch, or soon will. */
struct FContacts
{
	struct FPoint
	{
		FVector Place;
		/** How far they are still apart there; negative where they reach into each other. */
		double Gap;
	};

	/** Unit, from the second to the first. */
	FVector Normal;
	/** All around the common area: whatever rests on these rests still. */
	TArray<FPoint, TInlineAllocator<8>> Points;
};

/** False when they are farther apart than the margin. */
bool FindContacts(const FConvex& first, const FConvex& second, double margin, FContacts& outContacts);
/** The same with a triangle of the ground, which holds up what has its middle above and holds down what has it below. */
bool FindGroundContacts(
	const FConvex& solid, const FConvex& triangle, const FVector& triangleNormal, double margin, FContacts& outContacts);
