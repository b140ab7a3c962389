#include "Components/BrushComponent.h"
#include "Engine/BlockingVolume.h"
#include "Engine/World.h"
#include "GameFramework/PhysicsVolume.h"
#include "GameFramework/WorldSettings.h"
#include "PhysicsEngine/PhysScene.h"

AVolume::AVolume(const FObjectInitializer& initializer) : Super(initializer)
{
	BrushComponent = CreateDefaultSubobject<UBrushComponent>(TEXT("BrushComponent0"));
	BrushComponent->Mobility = EComponentMobility::Static;
	RootComponent = BrushComponent;
}

bool AVolume::EncompassesPoint(FVector point, float sphereRadius, float* outDistanceToPoint) const
{
	FVector nearest;
	const float distance = BrushComponent ? BrushComponent->GetClosestPointOnCollision(point, nearest) : -1.f;
	if (outDistanceToPoint)
	{
		*outDistanceToPoint = distance;
	}
	return distance >= 0.f && distance <= sphereRadius;
}

FBoxSphereBounds AVolume::GetBounds() const
{
	return BrushComponent ? BrushComponent->Bounds : FBoxSphereBounds();
}

ABlockingVolume::ABlockingVolume(const FObjectInitializer& initializer) : Super(initializer)
{
	GetBrushComponent()->BodyInstance.SetCollisionProfileName(TEXT("BlockAll"));
	GetBrushComponent()->SetGenerateOverlapEvents(false);
}

void APhysicsVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	GetWorld()->GetPhysicsScene()->PhysicsVolumes.AddUnique(this);
}

void APhysicsVolume::PostUnregisterAllComponents()
{
	if (FPhysScene* const scene = GetWorld() ? GetWorld()->GetPhysicsScene() : nullptr)
	{
		scene->PhysicsVolumes.RemoveSingle(this);
	}
	Super::PostUnregisterAllComponents();
}

float APhysicsVolume::GetGravityZ() const
{
	return GetWorld()->GetGravityZ();
}

bool APhysicsVolume::IsOverlapInVolume(const USceneComponent& component) const
{
	if (bPhysicsOnContact)
	{
		const UPrimitiveComponent* const primitive = Cast<UPrimitiveComponent>(&component);
		return primitive && GetBrushComponent()->OverlapComponent(
								primitive->GetComponentLocation(), primitive->GetComponentQuat(), primitive->GetCollisionShape());
	}
	return EncompassesPoint(component.GetComponentLocation());
}
