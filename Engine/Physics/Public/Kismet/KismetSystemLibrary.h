#pragma once

#include "Engine/EngineTypes.h"
#include "Engine/HitResult.h"
#include "Math/Color.h"

/** Trace channel in scripts. */
enum ETraceTypeQuery : int
{
	TraceTypeQuery1,
	TraceTypeQuery_MAX = ECC_MAX
};

class UEngineTypes
{
public:
	// Trace types and channels have the same numbers.

	static ECollisionChannel ConvertToCollisionChannel(ETraceTypeQuery type) { return ECollisionChannel(type); }
};

/** Parameter of script functions: how long the path of a trace is shown on the screen. */
namespace EDrawDebugTrace
{
	enum Type : int
	{
		None,
		ForOneFrame,
		ForDuration,
		Persistent
	};
}

class ENGINE_API UKismetSystemLibrary
{
public:
	/** Finds all bodies that a moving sphere hits, up to the nearest blocking one. The parameters for drawing have no effect. */
	static bool SphereTraceMulti(const UObject* worldContext, const FVector& start, const FVector& end, float radius,
		ETraceTypeQuery channel, bool traceComplex, const TArray<AActor*>& actorsToIgnore, EDrawDebugTrace::Type drawDebugType,
		TArray<FHitResult>& outHits, bool ignoreSelf, FLinearColor traceColour = FLinearColor::Red,
		FLinearColor hitColour = FLinearColor::Green, float drawTime = 5.f);
	/** Returns false if there are none. */
	static bool GetSupportedFullscreenResolutions(TArray<FIntPoint>& outResolutions);
};
