#pragma once

#include "Containers/String.h"
#include "Math/Color.h"
#include "Math/Quat.h"
#include "Math/Vector.h"

class AActor;
class UWorld;

/** Set this macro to 0 to compile the functions below as empty functions. */
#ifndef ENABLE_DRAW_DEBUG
	#define ENABLE_DRAW_DEBUG 1
#endif

// Functions that draw lines and shapes for debugging. Without a graphics device, calls are only recorded (see VisualRecords.h).

#if ENABLE_DRAW_DEBUG
	#define DEBUG_SHAPE(...) ENGINE_API void __VA_ARGS__;
#else
	#define DEBUG_SHAPE(...)                                                                                                     \
		inline void __VA_ARGS__ {}
#endif

DEBUG_SHAPE(DrawDebugLine(const UWorld* world, const FVector& start, const FVector& end, const FColor& color,
	bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0, float thickness = 0.f))
DEBUG_SHAPE(DrawDebugPoint(const UWorld* world, const FVector& position, float size, const FColor& color,
	bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0))
DEBUG_SHAPE(DrawDebugDirectionalArrow(const UWorld* world, const FVector& start, const FVector& end, float arrowSize,
	const FColor& color, bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0, float thickness = 0.f))
DEBUG_SHAPE(DrawDebugBox(const UWorld* world, const FVector& center, const FVector& extent, const FColor& color,
	bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0, float thickness = 0.f))
DEBUG_SHAPE(DrawDebugBox(const UWorld* world, const FVector& center, const FVector& extent, const FQuat& rotation,
	const FColor& color, bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0, float thickness = 0.f))
DEBUG_SHAPE(DrawDebugSphere(const UWorld* world, const FVector& center, float radius, int32 segments, const FColor& color,
	bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0, float thickness = 0.f))
DEBUG_SHAPE(DrawDebugCapsule(const UWorld* world, const FVector& center, float halfHeight, float radius, const FQuat& rotation,
	const FColor& color, bool persistentLines = false, float lifeTime = -1.f, uint8 depthPriority = 0, float thickness = 0.f))
DEBUG_SHAPE(
	DrawDebugString(const UWorld* world, const FVector& textLocation, const FString& text, AActor* testBaseActor = nullptr,
		const FColor& color = FColor::White, float duration = -1.f, bool drawShadow = false, float fontScale = 1.f))

#undef DEBUG_SHAPE
