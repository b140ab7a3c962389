#include "Simulation/Contacts.h"

#include "Collision/NarrowPhase.h"

// The collision tests return only a distance and a direction. A resting body needs several contact points. So the two faces that point
// towards each other are projected along this direction. The contact points are the corners of the area that both faces cover.

namespace
{
	using FOutline = TArray<FVector, TInlineAllocator<16>>;

	/** Part of a core's surface that points in a certain direction, in world space. It is a face, a line or a point. */
	struct FFeature
	{
		/** Corners in their order around the face. */
		FOutline Corners;
		/** Zero if the feature is not a face. */
		FVector Normal;
	};

	FFeature GetBoxFace(const FConvex& box, const FVector& direction)
	{
		int32 facing = 0;
		for (int32 axis = 1; axis < 3; ++axis)
		{
			if (FMath::Abs(box.Axes[axis] | direction) > FMath::Abs(box.Axes[facing] | direction))
			{
				facing = axis;
			}
		}
		FFeature face;
		face.Normal = (box.Axes[facing] | direction) < 0 ? -box.Axes[facing] : box.Axes[facing];
		const FVector middle = box.Center + face.Normal * box.Extents[facing];
		const FVector right = box.Axes[(facing + 1) % 3] * box.Extents[(facing + 1) % 3];
		const FVector up = box.Axes[(facing + 2) % 3] * box.Extents[(facing + 2) % 3];
		face.Corners = {middle + right + up, middle - right + up, middle - right - up, middle + right - up};
		return face;
	}

	FFeature GetHullFace(const FConvex& solid, const FVector& direction)
	{
		FFeature face;
		double best = -DBL_MAX;
		for (const FVector& normal : solid.Hull->Normals)
		{
			if ((normal | direction) > best)
			{
				best = normal | direction;
				face.Normal = normal;
			}
		}
		double min, max;
		solid.Project(face.Normal, min, max);
		FVector middle;
		for (const FVector& point : solid.Hull->Points)
		{
			if ((point | face.Normal) > max - 0.01)
			{
				face.Corners.Add(solid.Center + point);
				middle += solid.Center + point;
			}
		}
		middle /= double(face.Corners.Num());
		const FVector right = (face.Corners[0] - middle).GetSafeNormal();
		const FVector up = face.Normal ^ right;
		face.Corners.Sort(
			[&](const FVector& a, const FVector& b) {
				return FMath::Atan2((a - middle) | up, (a - middle) | right) <
					   FMath::Atan2((b - middle) | up, (b - middle) | right);
			});
		return face;
	}

	FFeature GetFeature(const FConvex& solid, const FVector& direction)
	{
		if (solid.Hull)
		{
			return GetHullFace(solid, direction);
		}
		if (solid.AxisCount == 3)
		{
			return GetBoxFace(solid, direction);
		}
		FFeature feature;
		feature.Corners.Add(solid.Center);
		if (solid.AxisCount == 1)
		{
			const FVector half = solid.Axes[0] * solid.Extents[0];
			feature.Corners = {solid.Center + half, solid.Center - half};
		}
		return feature;
	}

	/** Removes the parts of the outline that are outside the face, seen along `direction`. */
	void ClipToFace(FOutline& outline, const FFeature& face, const FVector& direction)
	{
		FVector middle;
		for (const FVector& corner : face.Corners)
		{
			middle += corner;
		}
		middle /= double(face.Corners.Num());
		for (int32 side = 0; side < face.Corners.Num() && !outline.IsEmpty(); ++side)
		{
			const FVector corner = face.Corners[side];
			FVector inward = direction ^ (face.Corners[(side + 1) % face.Corners.Num()] - corner);
			inward = ((middle - corner) | inward) < 0 ? -inward : inward;
			const FOutline before = outline;
			outline.Reset();
			for (int32 i = 0; i < before.Num(); ++i)
			{
				const FVector& from = before[i];
				const FVector& to = before[(i + 1) % before.Num()];
				const double fromInside = (from - corner) | inward;
				const double toInside = (to - corner) | inward;
				if (fromInside >= 0)
				{
					outline.Add(from);
				}
				// An outline with two corners is a single line, visited in both directions. Its intersection must be added only once.
				if ((fromInside >= 0) != (toInside >= 0) && (before.Num() > 2 || i == 0))
				{
					outline.Add(from + (to - from) * (fromInside / (fromInside - toInside)));
				}
			}
		}
	}

	/** Adds the corners of the area in which two features (faces, edges or corners) overlap. At least one feature has to be a face. */
	void LayOver(const FFeature& first, const FFeature& second, double radii, double margin, FContacts& outContacts)
	{
		const FVector normal = outContacts.Normal;
		const bool isOnSecond = second.Corners.Num() > 2;
		const FFeature& face = isOnSecond ? second : first;
		// Ignores the face if its own normal is nearly perpendicular to the contact normal.
		constexpr double LeastSlope = 0.2;
		if (face.Corners.Num() < 3 || FMath::Abs(face.Normal | normal) < LeastSlope)
		{
			return;
		}
		FOutline outline = isOnSecond ? first.Corners : second.Corners;
		ClipToFace(outline, face, normal);
		for (const FVector& place : outline)
		{
			// Computes the distance to the plane of the face, measured along the contact normal.
			const double toFace = ((face.Corners[0] - place) | face.Normal) / (normal | face.Normal);
			const double gap = (isOnSecond ? -toFace : toFace) - radii;
			if (gap <= margin)
			{
				outContacts.Points.Add({isOnSecond ? place + normal * toFace : place, gap});
			}
		}
	}

	/** Keeps only four contact points: the deepest one, and three others that form a large area with it. */
	void KeepFour(FContacts& contacts)
	{
		TArray<FContacts::FPoint, TInlineAllocator<8>>& points = contacts.Points;
		constexpr int32 Enough = 4;
		if (points.Num() <= Enough)
		{
			return;
		}
		const auto bringTo = [&points](int32 place, auto getWorth)
		{
			int32 best = place;
			double most = -DBL_MAX;
			for (int32 i = place; i < points.Num(); ++i)
			{
				const double worth = getWorth(points[i]);
				if (worth > most)
				{
					most = worth;
					best = i;
				}
			}
			Swap(points[place], points[best]);
		};
		using FPoint = FContacts::FPoint;
		bringTo(0, [](const FPoint& point) { return -point.Gap; });
		const FVector deepest = points[0].Place;
		bringTo(1, [&](const FPoint& point) { return FVector::DistSquared(point.Place, deepest); });
		const FVector across = contacts.Normal ^ (points[1].Place - deepest);
		bringTo(2, [&](const FPoint& point) { return (point.Place - deepest) | across; });
		bringTo(3, [&](const FPoint& point) { return -((point.Place - deepest) | across); });
		points.SetNum(Enough);
	}
}

bool FindContacts(const FConvex& first, const FConvex& second, double margin, FContacts& outContacts)
{
	const FPenetration penetration = GetPenetration(first, second, margin);
	if (-penetration.Depth > margin)
	{
		return false;
	}
	outContacts.Normal = penetration.Normal;
	outContacts.Points.Reset();
	LayOver(GetFeature(first, -penetration.Normal), GetFeature(second, penetration.Normal), first.Radius + second.Radius, margin,
		outContacts);
	if (outContacts.Points.IsEmpty())
	{
		outContacts.Points.Add({GetContactPoint(first, second, penetration.Normal), -penetration.Depth});
	}
	KeepFour(outContacts);
	return true;
}

bool FindGroundContacts(
	const FConvex& solid, const FConvex& triangle, const FVector& triangleNormal, double margin, FContacts& outContacts)
{
	const bool isBelow = ((solid.Center - triangle.Center) | triangleNormal) < 0;
	outContacts.Normal = isBelow ? -triangleNormal : triangleNormal;
	outContacts.Points.Reset();
	FFeature face;
	face.Normal = outContacts.Normal;
	for (const FVector& corner : triangle.Hull->Points)
	{
		face.Corners.Add(triangle.Center + corner);
	}
	LayOver(GetFeature(solid, -outContacts.Normal), face, solid.Radius, margin, outContacts);
	if (outContacts.Points.IsEmpty())
	{
		// The solid can still touch the triangle's edge, for example on a ridge.
		const FCoreDistance apart = GetCoreDistance(solid, triangle);
		if (apart.Distance > 1e-6 && apart.Distance - solid.Radius <= margin)
		{
			outContacts.Normal = apart.Normal;
			outContacts.Points.Add({apart.OnSecond, apart.Distance - solid.Radius});
		}
	}
	return !outContacts.Points.IsEmpty();
}
