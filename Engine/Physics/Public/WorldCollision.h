#pragma once

#include "CollisionQueryParams.h"
#include "Delegates/Delegate.h"
#include "Engine/OverlapResult.h"
#include "Math/Quat.h"

/** Refers to a query that will run in the next frame. Invalid by default. */
struct FTraceHandle
{
	uint64 FrameNumber = 0;
	int32 Index = INDEX_NONE;

	bool operator==(const FTraceHandle&) const = default;
	bool IsValid() const { return Index != INDEX_NONE; }
	void Invalidate() { *this = FTraceHandle(); }
};

/** Parameters and results of an overlap query. The callback gets this struct, and can move the results out of it. */
struct FOverlapDatum
{
	FVector Pos;
	FQuat Rot;
	ECollisionChannel TraceChannel = ECC_WorldStatic;
	uint32 UserData = 0;
	TArray<FOverlapResult> OutOverlaps;
};

DECLARE_DELEGATE_TwoParams(FOverlapDelegate, const FTraceHandle&, FOverlapDatum&);
