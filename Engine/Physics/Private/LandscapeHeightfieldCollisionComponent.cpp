#include "LandscapeHeightfieldCollisionComponent.h"

#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/HeightField.h"

ULandscapeHeightfieldCollisionComponent::ULandscapeHeightfieldCollisionComponent(const FObjectInitializer& initializer)
	: Super(initializer)
{
	Mobility = EComponentMobility::Static;
	BodyInstance.SetCollisionProfileName(TEXT("BlockAll"));
	bGenerateOverlapEvents = false;
}

void ULandscapeHeightfieldCollisionComponent::SetHeights(int32 columns, TArray<float> heights)
{
	Columns = columns;
	Heights = MoveTemp(heights);
	Geometry.Reset();
	if (IsRegistered())
	{
		UpdateBounds();
		RecreatePhysicsState();
	}
}

TSharedPtr<const FCollisionGeometry> ULandscapeHeightfieldCollisionComponent::GetCollisionGeometry() const
{
	// The number of heights in a content file may be wrong. In this case, the landscape has no collision.
	const int32 rows = Columns >= 2 ? Heights.Num() / Columns : 0;
	if (!Geometry && rows >= 2 && rows * Columns == Heights.Num())
	{
		Geometry = MakeShared<const FCollisionGeometry>(MakeShared<const FHeightField>(Columns, rows, Heights));
	}
	return Geometry;
}

FBoxSphereBounds ULandscapeHeightfieldCollisionComponent::CalcBounds(const FTransform& localToWorld) const
{
	const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry();
	return geometry ? FBoxSphereBounds(geometry->GetBounds(localToWorld)) : Super::CalcBounds(localToWorld);
}
