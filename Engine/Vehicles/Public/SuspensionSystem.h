#pragma once

#include "Math/Vector.h"
#include "VehicleSystemTemplate.h"

/** Where a wheel looks for ground: from its centre when it is all the way up to its lowest point when it is all the way down. */
struct FSuspensionTrace
{
	FVector Start;
	FVector End;

	/** Up, along the strut. */
	FVector TraceDir() const { return (Start - End).GetSafeNormal(); }
	double Length() const { return FVector::Dist(Start, End); }
};

namespace Chaos
{
	struct FSimpleSuspensionConfig
	{
		/** Centimetres from where the wheel's bone is. */
		float MaxRaise = 10.f;
		float MaxDrop = 10.f;
		/** Newton for each centimetre. */
		float SpringRate = 250.f;
		/** 1 comes back without swinging over. */
		float DampingRatio = 0.5f;
	};

	/** A spring with a damper that holds the chassis above a wheel. */
	class ENGINE_API FSimpleSuspensionSim : public TVehicleSystem<FSimpleSuspensionConfig>
	{
	public:
		explicit FSimpleSuspensionSim(FSimpleSuspensionConfig* config) : TVehicleSystem(config) {}

		float GetTravel() const { return Setup().MaxRaise + Setup().MaxDrop; }
		/** From 0, all the way down, to 1. */
		float GetNormalizedLength() const { return GetTravel() > 0 ? Compression / GetTravel() : 0.f; }

		/** Centimetres from all the way down. */
		float Compression = 0.f;
		/** Newton. */
		float Force = 0.f;
	};
}
