#pragma once

#include "Engine/HitResult.h"
#include "Engine/EngineTypes.h"
#include "Math/Color.h"

/** A channel as scripts name it. */
enum ETraceTypeQuery : int
{
	TraceTypeQuery1,
	TraceTypeQuery_MAX = ECC_MAX
};

class UEngineTypes
{
public:
	// Each channel has a trace type of its own, object types included
	static ECollisionChannel ConvertToCollisionChannel(ETraceTypeQuery type) { return ECollisionChannel(type); }
};

/** Whether a script's trace is drawn. */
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

/** Queries as scripts ask them; C++ asks the world itself. */
class ENGINE_API UKismetSystemLibrary
{
public:
	/** Everything the sphere meets up to the nearest that blocks. Nothing is drawn on a machine without a screen. */
	static bool SphereTraceMulti(const UObject* worldContext, const FVector& start, const FVector& end, float radius,
		ETraceTypeQuery channel, bool traceComplex, const TArray<AActor*>& actorsToIgnore, EDrawDebugTrace::Type drawDebugType,
		TArray<FHitResult>& outHits, bool ignoreSelf, FLinearColor traceColour = FLinearColor::Red,
		FLinearColor hitColour = FLinearColor::Green, float drawTime = 5.f);
	/** False when there are none. */
	static bool GetSupportedFullscreenResolutions(TArray<FIntPoint>& outResolutions);
};
