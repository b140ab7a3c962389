#pragma once

#include "Math/Vector2D.h"

/** Where a widget lies, and how large it is. There is no layout: whoever needs another answer sets one. */
struct FGeometry
{
	const FVector2D& GetLocalSize() const { return Size; }
	const FVector2D& GetAbsolutePosition() const { return Position; }
	FVector2D GetAbsoluteSize() const { return Size * Scale; }
	FVector2D LocalToAbsolute(const FVector2D& point) const { return Position + point * Scale; }
	FVector2D AbsoluteToLocal(const FVector2D& point) const { return Scale != 0. ? (point - Position) / Scale : point; }
	bool IsUnderLocation(const FVector2D& point) const
	{
		const FVector2D local = AbsoluteToLocal(point);
		return local.X >= 0. && local.Y >= 0. && local.X < Size.X && local.Y < Size.Y;
	}
	bool operator==(const FGeometry&) const = default;

	FVector2D Size = FVector2D::ZeroVector;
	FVector2D Position = FVector2D::ZeroVector;
	double Scale = 1.;
};
