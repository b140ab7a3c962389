#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "BodySetup.generated.h"

class FCollisionGeometry;
class UPhysicalMaterial;

USTRUCT()
struct FKSphereElem
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Center;
	UPROPERTY()
	float Radius = 1.f;
};

/** X, Y and Z are whole sizes. */
USTRUCT()
struct FKBoxElem
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Center;
	UPROPERTY()
	FRotator Rotation;
	UPROPERTY()
	float X = 1.f;
	UPROPERTY()
	float Y = 1.f;
	UPROPERTY()
	float Z = 1.f;
};

/** A capsule along Z. The length leaves the caps out. */
USTRUCT()
struct FKSphylElem
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Center;
	UPROPERTY()
	FRotator Rotation;
	UPROPERTY()
	float Radius = 1.f;
	UPROPERTY()
	float Length = 1.f;
};

/** The hull around its points: how ramps and wedges collide. */
USTRUCT()
struct FKConvexElem
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FVector> VertexData;
};

USTRUCT()
struct FKAggregateGeom
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FKSphereElem> SphereElems;
	UPROPERTY()
	TArray<FKBoxElem> BoxElems;
	UPROPERTY()
	TArray<FKSphylElem> SphylElems;
	UPROPERTY()
	TArray<FKConvexElem> ConvexElems;

	int32 GetElementCount() const { return SphereElems.Num() + BoxElems.Num() + SphylElems.Num() + ConvexElems.Num(); }
};

/** Who moves a body: its component's setting, animation, or physics. */
UENUM()
enum EPhysicsType : int
{
	PhysType_Default,
	PhysType_Kinematic,
	PhysType_Simulated
};

/** The collision shapes of a mesh, a brush or a bone, in its own space. */
UCLASS()
class ENGINE_API UBodySetup : public UObject
{
	GENERATED_BODY()

public:
	/** What bodies are made of, shared by all; null without shapes. Game thread only. */
	TSharedPtr<const FCollisionGeometry> GetGeometry();

	UPROPERTY()
	FKAggregateGeom AggGeom;
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterial;
	UPROPERTY()
	TEnumAsByte<EPhysicsType> PhysicsType = PhysType_Default;
	/** The bone whose body this is. */
	UPROPERTY()
	FName BoneName;

private:
	TSharedPtr<const FCollisionGeometry> Geometry;
};
