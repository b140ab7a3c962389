#include "Collision/Convex.h"

#include "Math/Transform.h"
#include "PhysicsEngine/CollisionGeometry.h"

namespace
{
	/** Minimum half size of a box, in cm. A thinner box could never overlap another body by more than ContactTolerance. */
	constexpr double LeastExtent = 0.01;
}

FConvex::FConvex(const FCollisionPart& part, const FTransform& transform, FPosedHull& hull)
{
	const FVector& scale = transform.GetScale3D();
	const FQuat& rotation = transform.GetRotation();
	if (part.Hull)
	{
		Center = transform.GetTranslation();
		Hull = &hull;
		for (const FVector& point : part.Hull->GetPoints())
		{
			hull.Points.Add(rotation.RotateVector(scale * point));
		}
		const FVector reciprocal = FTransform::GetSafeScaleReciprocal(scale);
		for (const FVector& normal : part.Hull->GetNormals())
		{
			hull.Normals.Add(rotation.RotateVector(normal * reciprocal).GetSafeNormal(0));
		}
		for (const FVector& edge : part.Hull->GetEdges())
		{
			hull.Edges.Add(rotation.RotateVector(edge * scale).GetSafeNormal(0));
		}
		return;
	}

	Center = transform.TransformPosition(part.Center);
	// `scale` applies to the axes of the whole shape. Converts it to the axes of this part, which may be rotated.
	FVector stretch = scale.GetAbs();
	FQuat turned = rotation;
	if (part.Rotation != FQuat::Identity)
	{
		stretch = {(part.Rotation.GetAxisX() * scale).Size(), (part.Rotation.GetAxisY() * scale).Size(),
			(part.Rotation.GetAxisZ() * scale).Size()};
		turned = rotation * part.Rotation;
	}
	const FCollisionShape& shape = part.Shape;
	switch (shape.ShapeType)
	{
	case ECollisionShape::Line:
		break;
	case ECollisionShape::Sphere:
		Radius = shape.GetSphereRadius() * stretch.GetMin();
		break;
	case ECollisionShape::Capsule:
		AxisCount = 1;
		Axes[0] = turned.GetAxisZ();
		Radius = shape.GetCapsuleRadius() * FMath::Min(stretch.X, stretch.Y);
		Extents[0] = FMath::Max(shape.GetCapsuleHalfHeight() * stretch.Z - Radius, 0.);
		break;
	case ECollisionShape::Box:
		if (shape.IsNearlyZero())
		{
			break;
		}
		AxisCount = 3;
		Axes[0] = turned.GetAxisX();
		Axes[1] = turned.GetAxisY();
		Axes[2] = turned.GetAxisZ();
		for (int32 i = 0; i < 3; ++i)
		{
			Extents[i] = FMath::Max(shape.GetBox()[i] * stretch[i], LeastExtent);
		}
		break;
	}
}

FVector FConvex::GetSupport(const FVector& direction) const
{
	FVector support;
	if (Hull)
	{
		double farthest = -DBL_MAX;
		for (const FVector& point : Hull->Points)
		{
			const double reach = point | direction;
			if (reach > farthest)
			{
				farthest = reach;
				support = point;
			}
		}
		return support;
	}
	for (int32 i = 0; i < AxisCount; ++i)
	{
		support += Axes[i] * ((Axes[i] | direction) < 0 ? -Extents[i] : Extents[i]);
	}
	return support;
}

void FConvex::Project(const FVector& direction, double& outMin, double& outMax) const
{
	if (Hull)
	{
		outMin = DBL_MAX;
		outMax = -DBL_MAX;
		for (const FVector& point : Hull->Points)
		{
			const double reach = point | direction;
			outMin = FMath::Min(outMin, reach);
			outMax = FMath::Max(outMax, reach);
		}
		return;
	}
	outMax = 0;
	for (int32 i = 0; i < AxisCount; ++i)
	{
		outMax += FMath::Abs(Axes[i] | direction) * Extents[i];
	}
	outMin = -outMax;
}

FBox FConvex::GetBounds() const
{
	FBox bounds(Center, Center);
	for (int32 i = 0; i < 3; ++i)
	{
		FVector direction;
		direction[i] = 1;
		double min, max;
		Project(direction, min, max);
		bounds.Min[i] += min - Radius;
		bounds.Max[i] += max + Radius;
	}
	return bounds;
}
