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
	// Each channel, including object types, has the trace type with the same number.

	static ECollisionChannel ConvertToCollisionChannel(ETraceTypeQuery type) { return ECollisionChannel(type); }
};

/** How long a script's trace is drawn. */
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

/** Queries for scripts. C++ code uses the functions of UWorld. */
class ENGINE_API UKismetSystemLibrary
{
public:
	/** Finds everything that the sphere hits, up to the nearest blocking hit. Without a screen, the trace is not drawn. */
	static bool SphereTraceMulti(const UObject* worldContext, const FVector& start, const FVector& end, float radius,
		ETraceTypeQuery channel, bool traceComplex, const TArray<AActor*>& actorsToIgnore, EDrawDebugTrace::Type drawDebugType,
		TArray<FHitResult>& outHits, bool ignoreSelf, FLinearColor traceColour = FLinearColor::Red,
		FLinearColor hitColour = FLinearColor::Green, float drawTime = 5.f);
	/** Returns false if there are none. */
	static bool GetSupportedFullscreenResolutions(TArray<FIntPoint>& outResolutions);
};
