#pragma once

#include "Components/MeshComponent.h"
#include "GeometryCollectionComponent.generated.h"

USTRUCT()
struct FChaosPhysicsCollisionInfo
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UPrimitiveComponent> Component;
	UPROPERTY()
	TObjectPtr<UPrimitiveComponent> OtherComponent;
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	FVector Normal = FVector::ZeroVector;
	UPROPERTY()
	FVector AccumulatedImpulse = FVector::ZeroVector;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnChaosPhysicsCollision, const FChaosPhysicsCollisionInfo&, CollisionInfo);

/** An object that breaks into pieces. This engine only stores impulses, and never raises the collision event. */
UCLASS()
class ENGINE_API UGeometryCollectionComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UGeometryCollectionComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void AddRadialImpulse(
		FVector origin, float radius, float strength, ERadialImpulseFalloff falloff, bool velocityChange = false) override;

	UPROPERTY(BlueprintAssignable)
	FOnChaosPhysicsCollision OnChaosPhysicsCollision;

	struct FRadialImpulse
	{
		FVector Origin;
		float Radius;
		float Strength;
		ERadialImpulseFalloff Falloff;
		bool IsVelocityChange;
	};
	TArray<FRadialImpulse> RadialImpulses;
};
