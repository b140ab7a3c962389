#include "PhysicsEngine/BodySetup.h"

#include "PhysicalMaterials/PhysicalMaterial.h"
#include "PhysicsEngine/CollisionGeometry.h"

TSharedPtr<const FCollisionGeometry> UBodySetup::GetGeometry()
{
	if (!Geometry && AggGeom.GetElementCount() > 0)
	{
		TArray<FCollisionPart> parts;
		for (const FKSphereElem& sphere : AggGeom.SphereElems)
		{
			parts.Add(FCollisionPart(FCollisionShape::MakeSphere(sphere.Radius), sphere.Center));
		}
		for (const FKBoxElem& box : AggGeom.BoxElems)
		{
			parts.Add(FCollisionPart(
				FCollisionShape::MakeBox(FVector(box.X, box.Y, box.Z) / 2), box.Center, box.Rotation.Quaternion()));
		}
		for (const FKSphylElem& capsule : AggGeom.SphylElems)
		{
			parts.Add(FCollisionPart(FCollisionShape::MakeCapsule(capsule.Radius, capsule.Length / 2 + capsule.Radius),
				capsule.Center, capsule.Rotation.Quaternion()));
		}
		for (const FKConvexElem& hull : AggGeom.ConvexElems)
		{
			parts.Add(FCollisionPart(MakeShared<const FConvexHull>(hull.VertexData)));
		}
		Geometry = MakeShared<const FCollisionGeometry>(MoveTemp(parts));
	}
	return Geometry && !Geometry->IsEmpty() ? Geometry : nullptr;
}
