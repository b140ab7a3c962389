#include "Collision/Ground.h"

#include "PhysicsEngine/HeightField.h"

FHeightField::FHeightField(int32 columns, int32 rows, TArray<float> heights)
	: Columns(columns), Rows(rows), Heights(MoveTemp(heights))
{
	check(Columns >= 2 && Rows >= 2 && Heights.Num() == Columns * Rows);
	for (int32 i = 0; i < Heights.Num(); ++i)
	{
		Bounds += FVector(i % Columns, i / Columns, Heights[i]);
	}
}

namespace
{
	/** A triangle of the ground, in world space. The hull's first normal is perpendicular to it. */
	struct FTriangle
	{
		FPosedHull Hull;
		FConvex Solid;

		FTriangle(const FVector& a, const FVector& b, const FVector& c)
		{
			Solid.Center = a;
			Solid.Hull = &Hull;
			Hull.Points.Add(FVector::ZeroVector);
			Hull.Points.Add(b - a);
			Hull.Points.Add(c - a);
			const FVector normal = ((b - a) ^ (c - a)).GetSafeNormal(0);
			Hull.Normals.Add(normal.Z < 0 ? -normal : normal);
			for (const FVector& edge : {b - a, c - b, a - c})
			{
				Hull.Edges.Add(edge.GetSafeNormal(0));
				Hull.Normals.Add((edge ^ normal).GetSafeNormal(0));
			}
		}
		FTriangle(const FTriangle&) = delete;
		const FVector& GetNormal() const { return Hull.Normals[0]; }
	};

	/** Calls the function with each triangle near the path of a box, roughly from start to end, until the function returns false. */
	template <typename Function>
	void ForEachTriangle(
		const FHeightField& field, const FTransform& transform, const FBox& start, const FVector& way, Function function)
	{
		const FBox box = start.InverseTransformBy(transform).ExpandBy(1e-3);
		const FVector move = transform.InverseTransformVector(way);
		const FBox whole = box + box.ShiftBy(move);
		const auto toCell = [](double value, int32 count)
		{ return FMath::Clamp(FMath::FloorToInt(FMath::Clamp(value, -1., 1e9)), 0, count - 2); };
		const int32 firstColumn = toCell(whole.Min.X, field.GetColumns());
		const int32 lastColumn = toCell(whole.Max.X, field.GetColumns());
		for (int32 i = firstColumn; i <= lastColumn; ++i)
		{
			const int32 x = move.X < 0 ? lastColumn - (i - firstColumn) : i;
			// Computes the part of the path on which the box is above this column.
			double enter = 0;
			double leave = 1;
			if (FMath::Abs(move.X) > 1e-9)
			{
				const double first = (x - (move.X > 0 ? box.Max.X : box.Min.X - 1)) / move.X;
				const double last = (x - (move.X > 0 ? box.Min.X - 1 : box.Max.X)) / move.X;
				enter = FMath::Clamp(first, 0., 1.);
				leave = FMath::Clamp(last, 0., 1.);
			}
			const FBox swept = box.ShiftBy(move * enter) + box.ShiftBy(move * leave);
			const int32 lastRow = toCell(swept.Max.Y, field.GetRows());
			for (int32 y = toCell(swept.Min.Y, field.GetRows()); y <= lastRow; ++y)
			{
				const float heights[4] = {
					field.GetHeight(x, y), field.GetHeight(x + 1, y), field.GetHeight(x, y + 1), field.GetHeight(x + 1, y + 1)};
				const double low = FMath::Min(FMath::Min(heights[0], heights[1]), FMath::Min(heights[2], heights[3]));
				const double high = FMath::Max(FMath::Max(heights[0], heights[1]), FMath::Max(heights[2], heights[3]));
				if (high < swept.Min.Z || low > swept.Max.Z)
				{
					continue;
				}
				const FVector a = transform.TransformPosition(FVector(x, y, heights[0]));
				const FVector b = transform.TransformPosition(FVector(x + 1, y, heights[1]));
				const FVector c = transform.TransformPosition(FVector(x, y + 1, heights[2]));
				const FVector d = transform.TransformPosition(FVector(x + 1, y + 1, heights[3]));
				if (!function(FTriangle(a, b, d), enter) || !function(FTriangle(a, d, c), enter))
				{
					return;
				}
			}
		}
	}

	bool TraceTriangle(const FVector& start, const FVector& way, const FTriangle& triangle, FImpact& outImpact)
	{
		const FVector offset = start - triangle.Solid.Center;
		const FVector& up = triangle.GetNormal();
		const double before = offset | up;
		const double after = (offset + way) | up;
		const bool fromAbove = after < -ContactTolerance && before >= -ContactTolerance;
		const bool fromBelow = after > ContactTolerance && before <= ContactTolerance;
		if (!fromAbove && !fromBelow)
		{
			return false;
		}
		const double time = FMath::Max(before / (before - after), 0.);
		const FVector place = offset + way * time;
		for (int32 side = 1; side <= 3; ++side)
		{
			double min, max;
			triangle.Solid.Project(triangle.Hull.Normals[side], min, max);
			const double along = place | triangle.Hull.Normals[side];
			// The tolerance is needed for points exactly between two triangles. Otherwise rounding errors could assign them to neither.
			if (along < min - 1e-6 || along > max + 1e-6)
			{
				return false;
			}
		}
		outImpact = {time, fromAbove ? up : -up, 0};
		return true;
	}
}

bool SweepOverGround(const FConvex& moving, const FVector& way, const FHeightField& field, const FTransform& transform,
	FImpact& outImpact, FVector& outFaceNormal, FVector& outContact)
{
	const bool isPoint = moving.IsPoint();
	bool found = false;
	ForEachTriangle(field, transform, moving.GetBounds(), way,
		[&](const FTriangle& triangle, double enter)
		{
			if (found && enter > outImpact.Time)
			{
				return false;
			}
			FImpact impact;
			if (!(isPoint ? TraceTriangle(moving.Center, way, triangle, impact) : Sweep(moving, way, triangle.Solid, impact)))
			{
				return true;
			}
			if (impact.Depth > 0)
			{
				// Pushes the moving solid out along the triangle's normal, to the side on which its center lies.
				const FVector& up = triangle.GetNormal();
				double min, max;
				moving.Project(up, min, max);
				const double height = (moving.Center - triangle.Solid.Center) | up;
				impact.Normal = height < 0 ? -up : up;
				impact.Depth = moving.Radius + (height < 0 ? height + max : -height - min);
			}
			if (!found || impact.Time < outImpact.Time || (impact.Time == outImpact.Time && impact.Depth > outImpact.Depth))
			{
				found = true;
				outImpact = impact;
				outFaceNormal = (triangle.GetNormal() | impact.Normal) < 0 ? -triangle.GetNormal() : triangle.GetNormal();
				FConvex stopped = moving;
				stopped.Center += way * impact.Time;
				outContact = isPoint ? stopped.Center : GetContactPoint(stopped, triangle.Solid, impact.Normal);
			}
			return true;
		});
	return found;
}

void ForEachTriangleIn(const FBox& box, const FHeightField& field, const FTransform& transform,
	TFunctionRef<void(const FConvex& triangle, const FVector& normal)> function)
{
	ForEachTriangle(field, transform, box, FVector::ZeroVector,
		[&](const FTriangle& triangle, double)
		{
			function(triangle.Solid, triangle.GetNormal());
			return true;
		});
}

bool DoesOverlapGround(const FConvex& solid, const FHeightField& field, const FTransform& transform)
{
	bool found = false;
	ForEachTriangle(field, transform, solid.GetBounds(), FVector::ZeroVector,
		[&](const FTriangle& triangle, double)
		{
			found = DoOverlap(solid, triangle.Solid);
			return !found;
		});
	return found;
}

double FindNearestGround(const FVector& point, const FHeightField& field, const FTransform& transform, FVector& outNearest)
{
	// Starts with the distance to a nearby grid point. Only triangles within this distance have to be searched.
	const FVector local = transform.InverseTransformPosition(point);
	const int32 x = FMath::Clamp(FMath::RoundToInt(local.X), 0, field.GetColumns() - 1);
	const int32 y = FMath::Clamp(FMath::RoundToInt(local.Y), 0, field.GetRows() - 1);
	outNearest = transform.TransformPosition(FVector(x, y, field.GetHeight(x, y)));
	double nearest = FVector::Dist(point, outNearest);
	ForEachTriangle(field, transform, FBox::BuildAABB(point, FVector(nearest)), FVector::ZeroVector,
		[&](const FTriangle& triangle, double)
		{
			const FCoreDistance apart = GetCoreDistance(FConvex(point), triangle.Solid);
			if (apart.Distance < nearest)
			{
				nearest = apart.Distance;
				outNearest = apart.Distance > 0 ? apart.OnSecond : point;
			}
			return true;
		});
	return nearest;
}
