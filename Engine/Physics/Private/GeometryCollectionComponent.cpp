#include "GeometryCollection/GeometryCollectionComponent.h"

UGeometryCollectionComponent::UGeometryCollectionComponent(const FObjectInitializer& initializer) : Super(initializer) {}

void UGeometryCollectionComponent::AddRadialImpulse(
	FVector origin, float radius, float strength, ERadialImpulseFalloff falloff, bool velocityChange)
{
	RadialImpulses.Add({origin, radius, strength, falloff, velocityChange});
}
