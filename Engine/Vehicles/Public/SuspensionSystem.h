#pragma once

#include "Math/Vector.h"
#include "VehicleSystemTemplate.h"

/** Path on which a wheel searches for the ground: from its center when fully raised to its lowest point when fully dropped. */
struct FSuspensionTrace
{
	FVector Start;
	FVector End;

	/** Points up, along the strut. */
	FVector TraceDir() const { return (Start - End).GetSafeNormal(); }
	double Length() const { return FVector::Dist(Start, End); }
};

namespace Chaos
{
	struct FSimpleSuspensionConfig
	{
		/** Distance from the position of the wheel's bone, in cm. */
		float MaxRaise = 10.f;
		float MaxDrop = 10.f;
		/** In newtons per cm. */
		float SpringRate = 250.f;
		/** With 1, the spring returns without oscillating. */
		float DampingRatio = 0.5f;
	};

	/** Spring and damper between a wheel and the chassis. */
	class ENGINE_API FSimpleSuspensionSim : public TVehicleSystem<FSimpleSuspensionConfig>
	{
	public:
		explicit FSimpleSuspensionSim(FSimpleSuspensionConfig* config) : TVehicleSystem(config) {}

		float GetTravel() const { return Setup().MaxRaise + Setup().MaxDrop; }
		/** 0 when fully extended, 1 when fully compressed. */
		float GetNormalizedLength() const { return GetTravel() > 0 ? Compression / GetTravel() : 0.f; }

		/** In cm. 0 when fully extended. */
		float Compression = 0.f;
		/** In newtons. */
		float Force = 0.f;
	};
}
