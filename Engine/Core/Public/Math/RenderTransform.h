#pragma once

#include "Math/Transform.h"

/** What a renderer takes for one instance: three scaled axes and an origin, 48 bytes. */
struct ENGINE_API FRenderTransform
{
	FVector3f TransformRows[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
	FVector3f Origin;

	FRenderTransform() = default;
	explicit FRenderTransform(const FTransform3f& transform);
	explicit FRenderTransform(const FMatrix44f& matrix);

	bool operator==(const FRenderTransform&) const = default;
	FMatrix44f ToMatrix44f() const { return {TransformRows[0], TransformRows[1], TransformRows[2], Origin}; }
};
static_assert(sizeof(FRenderTransform) == 48);
