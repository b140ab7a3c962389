#pragma once

#include "CoreTypes.h"

/** Space around a widget, separately for each side. */
struct FMargin
{
	float Left = 0.f;
	float Top = 0.f;
	float Right = 0.f;
	float Bottom = 0.f;

	constexpr FMargin() = default;
	constexpr FMargin(float all) : FMargin(all, all) {}
	constexpr FMargin(float horizontal, float vertical) : FMargin(horizontal, vertical, horizontal, vertical) {}
	constexpr FMargin(float left, float top, float right, float bottom) : Left(left), Top(top), Right(right), Bottom(bottom) {}
	constexpr bool operator==(const FMargin&) const = default;
};
