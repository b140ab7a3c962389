#include "Collision/NarrowPhase.h"

// Two convex solids with flat faces do not overlap if there is a plane that separates them. Only planes that are parallel to a face of one
// solid, or to an edge of each solid, have to be tested. The same planes also give the penetration depth and the time of the first contact.

namespace
{
	/**
	 * A plane that is parallel to two edges is used only if it is better than all face planes by this amount. So contacts between faces get
	 * the exact normal of a face.
	 */
	constexpr double FaceBias = 1e-6;

	/** Calls the function with each possible separating axis of the two solids, until the function returns false. */
	template <typename Function>
	bool ForEachAxis(const FConvex& first, const FConvex& second, Function function)
	{
		for (const FVector& normal : first.GetNormals())
		{
			if (!function(normal, 0.))
			{
				return false;
			}
		}
		for (const FVector& normal : second.GetNormals())
		{
			if (!function(normal, 0.))
			{
				return false;
			}
		}
		for (const FVector& a : first.GetEdges())
		{
			for (const FVector& b : second.GetEdges())
			{
				const FVector across = a ^ b;
				const double squared = across.SizeSquared();
				if (squared > 1e-12 && !function(across / FMath::Sqrt(squared), FaceBias))
				{
					return false;
				}
			}
		}
		return true;
	}

	/**
	 * Gaps between two solids along an axis, without the radius of spheres and capsules. Above is positive if the first solid is above the
	 * second one, Below if it is below.
	 */
	struct FGap
	{
		double Above;
		double Below;

		FGap(const FConvex& first, const FConvex& second, const FVector& offset, const FVector& axis)
		{
			double minFirst, maxFirst, minSecond, maxSecond;
			first.Project(axis, minFirst, maxFirst);
			second.Project(axis, minSecond, maxSecond);
			const double between = offset | axis;
			Above = between + minFirst - maxSecond;
			Below = minSecond - maxFirst - between;
		}
	};

	/**
	 * Returns a direction in which the first solid can leave the second one. Used if faces and edges give none, as for concentric spheres.
	 */
	FVector GetAnyWayOut(const FConvex& first, const FConvex& second)
	{
		const FConvex& line = first.AxisCount > 0 ? first : second;
		if (line.AxisCount == 0)
		{
			return FVector::UpVector;
		}
		const FVector& along = line.Axes[0];
		return (along ^ (FMath::Abs(along.Z) < 0.9 ? FVector::UpVector : FVector::ForwardVector)).GetSafeNormal();
	}

	FPenetration GetCorePenetration(const FConvex& first, const FConvex& second, double margin = DBL_MAX)
	{
		const FVector offset = first.Center - second.Center;
		double widest = -DBL_MAX;
		FVector normal;
		ForEachAxis(first, second,
			[&](const FVector& axis, double bias)
			{
				const FGap gap(first, second, offset, axis);
				if (gap.Above > widest + bias)
				{
					widest = gap.Above;
					normal = axis;
				}
				if (gap.Below > widest + bias)
				{
					widest = gap.Below;
					normal = -axis;
				}
				return widest <= margin;
			});
		if (normal.IsZero())
		{
			return {0, GetAnyWayOut(first, second)};
		}
		return {-widest, normal};
	}

	FPenetration GetRoundPenetration(const FConvex& first, const FConvex& second, const FCoreDistance& apart)
	{
		const double radius = first.Radius + second.Radius;
		if (apart.Distance > 1e-9)
		{
			return {radius - apart.Distance, apart.Normal};
		}
		const FPenetration core = GetCorePenetration(first, second);
		return {radius + core.Depth, core.Normal};
	}

	bool SweepFlat(const FConvex& moving, const FVector& way, const FConvex& other, FImpact& outImpact)
	{
		const FVector offset = moving.Center - other.Center;
		const double length = FMath::Max(way.Size(), ContactTolerance);
		double touch = -DBL_MAX;
		double touchOfNormal = -DBL_MAX;
		double enter = 0;
		double leave = 1;
		bool inside = true;
		FVector normal;
		// Tests one plane. The solids overlap from `enter` to `leave`, where 0 is the start of the path and 1 its end.
		const auto narrow = [&](double room, double speed, const FVector& direction, double bias)
		{
			const double deep = room + ContactTolerance;
			if (deep >= 0)
			{
				inside = false;
				if (deep + speed >= 0)
				{
					return false;
				}
			}
			if (speed < 0)
			{
				enter = FMath::Max(enter, -deep / speed);
				const double time = -room / speed;
				touch = FMath::Max(touch, time);
				if (time > touchOfNormal + bias / length)
				{
					touchOfNormal = time;
					normal = direction;
				}
			}
			else if (speed > 0)
			{
				leave = FMath::Min(leave, -deep / speed);
			}
			return enter < leave;
		};
		const bool collides = ForEachAxis(moving, other,
			[&](const FVector& axis, double bias)
			{
				const FGap gap(moving, other, offset, axis);
				const double speed = way | axis;
				return narrow(gap.Above, speed, axis, bias) && narrow(gap.Below, -speed, -axis, bias);
			});
		if (inside)
		{
			const FPenetration penetration = GetCorePenetration(moving, other);
			outImpact = {0, penetration.Normal, penetration.Depth};
			return penetration.Depth > ContactTolerance;
		}
		if (!collides)
		{
			return false;
		}
		outImpact = {FMath::Max(touch, 0.), normal, 0};
		return true;
	}

	/**
	 * Moves the solid forward until its distance to `other` is `distance`. Returns false if it never comes that close. The solid has to
	 * start farther away. Distances are measured without the radius of spheres and capsules.
	 *
	 * Each step assumes the current speed of approach. This cannot overshoot, because the solids are convex.
	 */
	bool Approach(
		const FConvex& start, const FVector& way, const FConvex& other, double distance, double& time, FCoreDistance& apart)
	{
		constexpr int32 MaxSteps = 64;
		for (int32 step = 0; step < MaxSteps; ++step)
		{
			const double room = apart.Distance - distance;
			if (room <= 1e-9)
			{
				break;
			}
			const double speed = -(way | apart.Normal);
			if (speed <= 0 || time + room / speed >= 1)
			{
				return false;
			}
			time += room / speed;
			FConvex moving = start;
			moving.Center += way * time;
			apart = GetCoreDistance(moving, other);
		}
		return true;
	}

	bool SweepRound(const FConvex& moving, const FVector& way, const FConvex& other, FImpact& outImpact)
	{
		const double radius = moving.Radius + other.Radius;
		FCoreDistance apart = GetCoreDistance(moving, other);
		if (apart.Distance < radius - ContactTolerance)
		{
			const FPenetration penetration = GetRoundPenetration(moving, other, apart);
			outImpact = {0, penetration.Normal, penetration.Depth};
			return true;
		}
		double touch = 0;
		if (!Approach(moving, way, other, radius, touch, apart))
		{
			return false;
		}
		outImpact = {touch, apart.Normal, 0};
		return Approach(moving, way, other, radius - ContactTolerance, touch, apart);
	}

	/** Optimized version of DoOverlap for two boxes, which are the most common case. */
	bool DoBoxesOverlap(const FConvex& first, const FConvex& second)
	{
		// The comparisons are written so that boxes with NaN count as separated. Any comparison with NaN is false.
		const FVector offset = second.Center - first.Center;
		double cosines[3][3];
		double reaches[3][3];
		double offsetAlong[3];
		for (int32 i = 0; i < 3; ++i)
		{
			offsetAlong[i] = offset | first.Axes[i];
			double reach = first.Extents[i];
			for (int32 j = 0; j < 3; ++j)
			{
				cosines[i][j] = first.Axes[i] | second.Axes[j];
				reaches[i][j] = FMath::Abs(cosines[i][j]);
				reach += second.Extents[j] * reaches[i][j];
			}
			if (!(FMath::Abs(offsetAlong[i]) - reach < -ContactTolerance))
			{
				return false;
			}
		}
		for (int32 j = 0; j < 3; ++j)
		{
			const double reach = second.Extents[j] + first.Extents[0] * reaches[0][j] + first.Extents[1] * reaches[1][j] +
								 first.Extents[2] * reaches[2][j];
			if (!(FMath::Abs(offset | second.Axes[j]) - reach < -ContactTolerance))
			{
				return false;
			}
		}
		for (int32 i = 0; i < 3; ++i)
		{
			const int32 i1 = (i + 1) % 3;
			const int32 i2 = (i + 2) % 3;
			for (int32 j = 0; j < 3; ++j)
			{
				const int32 j1 = (j + 1) % 3;
				const int32 j2 = (j + 2) % 3;
				const double reach = first.Extents[i1] * reaches[i2][j] + first.Extents[i2] * reaches[i1][j] +
									 second.Extents[j1] * reaches[i][j2] + second.Extents[j2] * reaches[i][j1];
				const double room = FMath::Abs(offsetAlong[i2] * cosines[i1][j] - offsetAlong[i1] * cosines[i2][j]) - reach;
				// Scales the tolerance by the length of the axis, which is at most 1. The first comparison usually avoids the square root.
				if (room >= -ContactTolerance)
				{
					const double squared = 1 - cosines[i][j] * cosines[i][j];
					if (squared > 1e-12 && room >= -ContactTolerance * FMath::Sqrt(squared))
					{
						return false;
					}
				}
			}
		}
		return true;
	}

	/** Returns true if at least one solid is a sphere or capsule. Very small radii are ignored. */
	bool IsRound(const FConvex& first, const FConvex& second)
	{
		return first.Radius + second.Radius > 2 * ContactTolerance;
	}
}

FPenetration GetPenetration(const FConvex& first, const FConvex& second, double margin)
{
	if (!IsRound(first, second))
	{
		return GetCorePenetration(first, second, margin);
	}
	return GetRoundPenetration(first, second, GetCoreDistance(first, second));
}

bool DoOverlap(const FConvex& first, const FConvex& second)
{
	if (IsRound(first, second))
	{
		return GetCoreDistance(first, second).Distance < first.Radius + second.Radius - ContactTolerance;
	}
	if (first.AxisCount == 3 && second.AxisCount == 3)
	{
		return DoBoxesOverlap(first, second);
	}
	const FVector offset = first.Center - second.Center;
	return ForEachAxis(first, second,
		[&](const FVector& axis, double)
		{
			const FGap gap(first, second, offset, axis);
			return gap.Above < -ContactTolerance && gap.Below < -ContactTolerance;
		});
}

bool Sweep(const FConvex& moving, const FVector& way, const FConvex& other, FImpact& outImpact)
{
	return IsRound(moving, other) ? SweepRound(moving, way, other, outImpact) : SweepFlat(moving, way, other, outImpact);
}

FVector GetContactPoint(const FConvex& first, const FConvex& second, const FVector& normal)
{
	// Returns the point of the second solid that is nearest to the first solid's center, if this point touches the first solid.
	const FCoreDistance toSecond = GetCoreDistance(FConvex(first.Center), second);
	const FVector below = toSecond.OnSecond + toSecond.Normal * second.Radius;
	if (GetCoreDistance(FConvex(below), first).Distance <= first.Radius + ContactTolerance)
	{
		return below;
	}
	// The solids touch in a single point. Moves the first solid away a little, because finding nearest points requires a gap.
	FConvex lifted = first;
	lifted.Center += normal;
	return GetCoreDistance(lifted, second).OnSecond + normal * second.Radius;
}

FVector GetFaceNormal(const FConvex& solid, const FVector& place, const FVector& direction, const FVector& normal)
{
	if (solid.Radius > 0)
	{
		return normal;
	}
	const FVector offset = place - solid.Center;
	double opposed = DBL_MAX;
	FVector result = normal;
	const auto consider = [&](const FVector& face, double room)
	{
		// Faces within 0.01 cm of `place` count as touched, because long sweeps are less exact.
		if (room < 0.01 && (face | direction) < opposed)
		{
			opposed = face | direction;
			result = face;
		}
	};
	for (const FVector& face : solid.GetNormals())
	{
		double min, max;
		solid.Project(face, min, max);
		const double height = offset | face;
		consider(face, FMath::Abs(max - height));
		// Adds the opposite direction, because a box has only one normal for each pair of faces.
		if (!solid.Hull)
		{
			consider(-face, FMath::Abs(min - height));
		}
	}
	return result;
}
