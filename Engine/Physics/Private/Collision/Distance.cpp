#include "Collision/NarrowPhase.h"

// Computes the distance between two convex cores with the GJK algorithm. The differences between all points of the two cores form another
// convex solid, whose distance from the origin is the result.
//
// The search keeps up to four points of this solid that surround its nearest point to the origin. In each step, it adds the point that is
// farthest in the direction of the origin, until there is no better one. The result is exact, because the cores have flat faces.

namespace
{
	struct FDifference
	{
		FVector Point;
		FVector OnFirst;
		FVector OnSecond;
		/** Weight of Point if it is a corner of an FSimplex. FSimplex::Nearest is the weighted sum of the corners. */
		double Weight = 0;
	};

	/** Point, line, triangle or tetrahedron with up to four corners. Nearest is its point that is closest to the origin. */
	struct FSimplex
	{
		FDifference Corners[4];
		int32 Count = 0;
		FVector Nearest;

		void Keep(const FDifference& a, double weight)
		{
			Corners[Count] = a;
			Corners[Count++].Weight = weight;
		}
	};

	FSimplex MakePoint(const FDifference& a)
	{
		FSimplex simplex;
		simplex.Keep(a, 1);
		simplex.Nearest = a.Point;
		return simplex;
	}

	FSimplex SolveLine(const FDifference& a, const FDifference& b)
	{
		const FVector ab = b.Point - a.Point;
		const double along = -(a.Point | ab);
		const double whole = ab.SizeSquared();
		if (along <= 0)
		{
			return MakePoint(a);
		}
		if (along >= whole)
		{
			return MakePoint(b);
		}
		FSimplex simplex;
		simplex.Keep(a, 1 - along / whole);
		simplex.Keep(b, along / whole);
		simplex.Nearest = a.Point + ab * (along / whole);
		return simplex;
	}

	/** Finds the point of the triangle that is nearest to the origin. The result contains only the corners needed to compute this point. */
	FSimplex SolveTriangle(const FDifference& a, const FDifference& b, const FDifference& c)
	{
		const FVector ab = b.Point - a.Point;
		const FVector ac = c.Point - a.Point;
		const double abA = -(ab | a.Point);
		const double acA = -(ac | a.Point);
		const double abB = -(ab | b.Point);
		const double acB = -(ac | b.Point);
		const double abC = -(ab | c.Point);
		const double acC = -(ac | c.Point);
		const double beyondAB = abA * acB - abB * acA;
		const double beyondAC = abC * acA - abA * acC;
		const double beyondBC = abB * acC - abC * acB;
		if (beyondAB <= 0 && abA >= 0 && abB <= 0)
		{
			return SolveLine(a, b);
		}
		if (beyondAC <= 0 && acA >= 0 && acC <= 0)
		{
			return SolveLine(a, c);
		}
		if (beyondBC <= 0 && acB - abB >= 0 && abC - acC >= 0)
		{
			return SolveLine(b, c);
		}
		const double whole = beyondAB + beyondAC + beyondBC;
		const FVector normal = ab ^ ac;
		const double squared = normal.SizeSquared();
		if (beyondAB > 0 && beyondAC > 0 && beyondBC > 0 && squared > 0)
		{
			FSimplex simplex;
			simplex.Keep(a, beyondBC / whole);
			simplex.Keep(b, beyondAC / whole);
			simplex.Keep(c, beyondAB / whole);
			// Computes the nearest point from the normal. The weighted sum of the corners would be less accurate.
			simplex.Nearest = normal * ((a.Point | normal) / squared);
			return simplex;
		}
		return abA <= 0 && acA <= 0 ? MakePoint(a) : abB >= 0 && acB <= abB ? MakePoint(b) : MakePoint(c);
	}

	/** Finds the point of the tetrahedron that is nearest to the origin. Keeps all four corners if the origin is inside. */
	FSimplex SolveTetrahedron(const FSimplex& simplex)
	{
		constexpr int32 Faces[4][4] = {{0, 1, 2, 3}, {0, 1, 3, 2}, {0, 2, 3, 1}, {1, 2, 3, 0}};
		FSimplex best = simplex;
		best.Nearest = FVector::ZeroVector;
		double nearest = DBL_MAX;
		for (const auto& face : Faces)
		{
			const FDifference& a = simplex.Corners[face[0]];
			const FDifference& b = simplex.Corners[face[1]];
			const FDifference& c = simplex.Corners[face[2]];
			const FVector normal = (b.Point - a.Point) ^ (c.Point - a.Point);
			const double toOrigin = -(a.Point | normal);
			const double toFourth = (simplex.Corners[face[3]].Point - a.Point) | normal;
			// Skips the face if the origin is on its inner side. Never skips faces of a flat tetrahedron.
			if (toOrigin * toFourth > 0 && FMath::Abs(toFourth) > 1e-12 * normal.SizeSquared())
			{
				continue;
			}
			const FSimplex solved = SolveTriangle(a, b, c);
			const double squared = solved.Nearest.SizeSquared();
			if (squared < nearest)
			{
				nearest = squared;
				best = solved;
			}
		}
		return best;
	}
}

FCoreDistance GetCoreDistance(const FConvex& first, const FConvex& second)
{
	// Computes all points relative to the center of the second solid. Otherwise precision would be lost far from the world's origin.
	const FVector offset = first.Center - second.Center;
	const auto findDifference = [&](const FVector& direction)
	{
		FDifference difference;
		difference.OnFirst = offset + first.GetSupport(direction);
		difference.OnSecond = second.GetSupport(-direction);
		difference.Point = difference.OnFirst - difference.OnSecond;
		return difference;
	};

	FSimplex simplex = MakePoint(findDifference(-offset));
	constexpr int32 MaxSteps = 64;
	for (int32 step = 0; step < MaxSteps; ++step)
	{
		const double squared = simplex.Nearest.SizeSquared();
		const FDifference added = findDifference(-simplex.Nearest);
		// Stops when no point is closer to the origin than simplex.Nearest.
		if (squared - (simplex.Nearest | added.Point) <= 1e-14 * squared)
		{
			break;
		}
		FSimplex solved;
		if (simplex.Count == 1)
		{
			solved = SolveLine(simplex.Corners[0], added);
		}
		else if (simplex.Count == 2)
		{
			solved = SolveTriangle(simplex.Corners[0], simplex.Corners[1], added);
		}
		else
		{
			simplex.Corners[3] = added;
			solved = SolveTetrahedron(simplex);
		}
		// Stops if rounding errors prevent further progress: the new nearest point is not nearer to the origin than the last one.
		if (solved.Nearest.SizeSquared() >= squared)
		{
			break;
		}
		simplex = solved;
		if (simplex.Count == 4 || simplex.Nearest.SizeSquared() < 1e-20)
		{
			simplex.Nearest = FVector::ZeroVector;
			break;
		}
	}

	FCoreDistance result;
	result.Distance = simplex.Nearest.Size();
	result.Normal = result.Distance > 0 ? simplex.Nearest / result.Distance : FVector::ZeroVector;
	result.OnFirst = second.Center;
	result.OnSecond = second.Center;
	for (int32 i = 0; i < simplex.Count; ++i)
	{
		result.OnFirst += simplex.Corners[i].OnFirst * simplex.Corners[i].Weight;
		result.OnSecond += simplex.Corners[i].OnSecond * simplex.Corners[i].Weight;
	}
	return result;
}
