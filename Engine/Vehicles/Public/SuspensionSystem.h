#pragma once

#include "Math/Vector.h"
#include "VehicleSystemTemplate.h"

/**
 * Line along which a wheel searches for the ground. It starts at the center of the wheel in its highest position. It ends at the bottom of
 * the wheel in its lowest position.
 */
struct FSuspensionTrace
{
	FVector Start;
	FVector End;

	/** Returns the direction from End to Start, which is upwards. */
	FVector TraceDir() const { return (Start - End).GetSafeNormal(); }
	double Length() const { return FVector::Dist(Start, End); }
};

namespace Chaos
{
	struct FSimpleSuspensionConfig
	{
		/** Distances that the wheel can move up and down from the position of its bone, in cm. */
		float MaxRaise = 10.f;
		float MaxDrop = 10.f;
		/** Stiffness of the spring, in N/cm. */
		float SpringRate = 250.f;
		/** Damping of the spring. At 1 or higher, the spring does not oscillate. */
		float DampingRatio = 0.5f;
	};

	/** Spring and damper between a wheel and the chassis. */
	class ENGINE_API FSimpleSuspensionSim : public TVehicleSystem<FSimpleSuspensionConfig>
	{
	public:
		explicit FSimpleSuspensionSim(FSimpleSuspensionConfig* config) : TVehicleSystem(config) {}

		float GetTravel() const { return Setup().MaxRaise + Setup().MaxDrop; }
		/** Returns the compression of the spring, despite the name: 0 is fully extended, 1 is fully compressed. */
		float GetNormalizedLength() const { return GetTravel() > 0 ? Compression / GetTravel() : 0.f; }

		/** Distance by which the spring is compressed, in cm. */
		float Compression = 0.f;
		/** Force of the spring, in N. */
		float Force = 0.f;
	};
}
