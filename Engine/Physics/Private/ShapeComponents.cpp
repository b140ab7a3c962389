#include "Components/BoxComponent.h"
#include "Components/BrushComponent.h"
#include "Components/CapsuleComponent.h"
#include "Components/SphereComponent.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/CollisionGeometry.h"

UShapeComponent::UShapeComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	BodyInstance.SetCollisionProfileName(TEXT("OverlapAllDynamic"));
	bHiddenInGame = true;
}

TSharedPtr<const FCollisionGeometry> UShapeComponent::GetCollisionGeometry() const
{
	if (!Geometry)
	{
		Geometry = MakeShared<const FCollisionGeometry>(TArray<FCollisionPart>{FCollisionPart(GetUnscaledShape())});
	}
	return Geometry;
}

FBoxSphereBounds UShapeComponent::CalcBounds(const FTransform& localToWorld) const
{
	if (const FCollisionShape shape = GetUnscaledShape(); shape.IsSphere())
	{
		// The bounds of a sphere are computed directly, which is faster. Thousands of spheres may move in the same frame.
		const double radius = shape.GetSphereRadius() * localToWorld.GetScale3D().GetAbs().GetMin();
		return FBoxSphereBounds(localToWorld.GetTranslation(), FVector(radius), radius);
	}
	return FBoxSphereBounds(GetCollisionGeometry()->GetBounds(localToWorld));
}

void UShapeComponent::OnShapeChanged(bool updateOverlaps)
{
	Geometry.Reset();
	if (IsRegistered())
	{
		UpdateBounds();
		MarkRenderStateDirty();
		DestroyBodies();
		if (IsPhysicsStateCreated())
		{
			CreateBodies();
		}
		if (updateOverlaps)
		{
			UpdateOverlaps();
		}
	}
}

void UBoxComponent::SetBoxExtent(FVector extent, bool updateOverlaps)
{
	BoxExtent = extent;
	OnShapeChanged(updateOverlaps);
}

FCollisionShape UBoxComponent::GetCollisionShape(float inflation) const
{
	return FCollisionShape::MakeBox(FVector::Max(GetScaledBoxExtent() + inflation, FVector::ZeroVector));
}

void USphereComponent::SetSphereRadius(float radius, bool updateOverlaps)
{
	SphereRadius = radius;
	OnShapeChanged(updateOverlaps);
}

FCollisionShape USphereComponent::GetCollisionShape(float inflation) const
{
	return FCollisionShape::MakeSphere(FMath::Max(GetScaledSphereRadius() + inflation, 0.f));
}

void UCapsuleComponent::SetCapsuleSize(float radius, float halfHeight, bool updateOverlaps)
{
	InitCapsuleSize(radius, halfHeight);
	OnShapeChanged(updateOverlaps);
}

float UCapsuleComponent::GetShapeScale() const
{
	return float(GetComponentScale().GetAbs().GetMin());
}

float UCapsuleComponent::GetScaledCapsuleRadius() const
{
	const FVector scale = GetComponentScale().GetAbs();
	return CapsuleRadius * float(FMath::Min(scale.X, scale.Y));
}

float UCapsuleComponent::GetScaledCapsuleHalfHeight() const
{
	return FMath::Max(CapsuleHalfHeight * float(FMath::Abs(GetComponentScale().Z)), GetScaledCapsuleRadius());
}

FCollisionShape UCapsuleComponent::GetCollisionShape(float inflation) const
{
	const float radius = FMath::Max(GetScaledCapsuleRadius() + inflation, 0.f);
	return FCollisionShape::MakeCapsule(radius, FMath::Max(GetScaledCapsuleHalfHeight() + inflation, radius));
}

UBrushComponent::UBrushComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	BodyInstance.SetCollisionProfileName(TEXT("OverlapAllDynamic"));
	bHiddenInGame = true;
}

bool UBrushComponent::ShouldCreatePhysicsState() const
{
	// A brush needs its body even without collision, because code measures distances to it.
	return true;
}

FBoxSphereBounds UBrushComponent::CalcBounds(const FTransform& localToWorld) const
{
	const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry();
	return geometry ? FBoxSphereBounds(geometry->GetBounds(localToWorld)) : Super::CalcBounds(localToWorld);
}
