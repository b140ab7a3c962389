#pragma once

#include "Math/Transform.h"

/** Transform of one instance in the format that renderers use: three scaled axes and an origin, 48 bytes. */
struct ENGINE_API FRenderTransform
{
	FVector3f TransformRows[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
	FVector3f Origin;

	FRenderTransform() = default;
	explicit FRenderTransform(const FTransform3f& transform);
	explicit FRenderTransform(const FMatrix44f& matrix);

	bool operator==(const FRenderTransform&) const = default;
};
static_assert(sizeof(FRenderTransform) == 48);
