#include "PhysicsEngine/CollisionGeometry.h"

#include "Collision/Convex.h"
#include "PhysicsEngine/HeightField.h"

namespace
{
	struct FFace
	{
		FVector Normal;
		double Height;
		/** Area of the triangle from which the normal was computed. The largest triangle gives the most accurate normal. */
		double Area;
	};

	void AddFace(TArray<FFace>& faces, const FFace& face)
	{
		FFace* const same = faces.FindByPredicate([&](const FFace& other) { return (other.Normal | face.Normal) > 1 - 1e-7; });
		if (!same)
		{
			faces.Add(face);
		}
		else if (face.Area > same->Area)
		{
			*same = face;
		}
	}
}

FConvexHull::FConvexHull(TArrayView<const FVector> points)
{
	FBox bounds;
	for (const FVector& point : points)
	{
		bounds += point;
		Points.AddUnique(point);
	}
	const double flat = 1e-7 * bounds.GetSize().GetMax();

	// Tests all planes through three points. A plane is a face if all other points are on one side of it.
	TArray<FFace> faces;
	for (int32 a = 0; a < Points.Num(); ++a)
	{
		for (int32 b = a + 1; b < Points.Num(); ++b)
		{
			for (int32 c = b + 1; c < Points.Num(); ++c)
			{
				const FVector across = (Points[b] - Points[a]) ^ (Points[c] - Points[a]);
				const FVector normal = across.GetSafeNormal();
				bool above = false;
				bool below = false;
				for (int32 i = 0; i < Points.Num() && !(above && below); ++i)
				{
					const double height = (Points[i] - Points[a]) | normal;
					above |= height > flat;
					below |= height < -flat;
				}
				if (above != below)
				{
					const FVector outward = above ? -normal : normal;
					AddFace(faces, {outward, Points[a] | outward, across.Size()});
				}
			}
		}
	}

	const auto isOn = [flat](const FVector& point, const FFace& face) { return (point | face.Normal) > face.Height - 4 * flat; };
	Points.RemoveAll(
		[&](const FVector& point) { return !faces.ContainsByPredicate([&](const FFace& face) { return isOn(point, face); }); });

	// Two faces share an edge if they have two common points.
	for (int32 i = 0; i < faces.Num(); ++i)
	{
		Normals.Add(faces[i].Normal);
		for (int32 j = i + 1; j < faces.Num(); ++j)
		{
			const FVector* first = nullptr;
			FVector edge;
			for (const FVector& point : Points)
			{
				if (isOn(point, faces[i]) && isOn(point, faces[j]))
				{
					if (first && FVector::DistSquared(point, *first) > edge.SizeSquared())
					{
						edge = point - *first;
					}
					first = first ? first : &point;
				}
			}
			edge.Normalize();
			if (!edge.IsZero() &&
				!Edges.ContainsByPredicate([&](const FVector& other) { return FMath::Abs(other | edge) > 1 - 1e-9; }))
			{
				Edges.Add(edge);
			}
		}
	}
}

FCollisionGeometry::FCollisionGeometry(TArray<FCollisionPart> parts) : Parts(MoveTemp(parts))
{
	Parts.RemoveAll([](const FCollisionPart& part) { return part.Hull && part.Hull->GetNormals().IsEmpty(); });
	LocalBounds = GetBounds(FTransform::Identity);
}

FCollisionGeometry::FCollisionGeometry(TSharedRef<const FHeightField> heightField) : HeightField(heightField)
{
	LocalBounds = GetBounds(FTransform::Identity);
}

FBox FCollisionGeometry::GetBounds(const FTransform& transform) const
{
	FBox bounds;
	if (HeightField)
	{
		bounds += HeightField->GetBounds().TransformBy(transform);
	}
	for (const FCollisionPart& part : Parts)
	{
		FPosedHull hull;
		bounds += FConvex(part, transform, hull).GetBounds();
	}
	return bounds;
}
