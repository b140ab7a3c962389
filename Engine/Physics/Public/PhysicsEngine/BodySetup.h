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

/** A box. X, Y and Z are the full lengths of its edges. */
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

/** A capsule whose axis is the Z axis. Its length does not include the caps. */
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

/** The convex hull of some points. Used for ramps and wedges, for example. */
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

/** Whether physics moves a body. PhysType_Default uses the setting of the component, BodyInstance.bSimulatePhysics. */
UENUM()
enum EPhysicsType : int
{
	PhysType_Default,
	PhysType_Kinematic,
	PhysType_Simulated
};

/** Collision shapes of a mesh, a brush or a bone, in its local space. */
UCLASS()
class ENGINE_API UBodySetup : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the collision geometry, which all bodies with this setup share. Null if there are no shapes. Game thread only. */
	TSharedPtr<const FCollisionGeometry> GetGeometry();

	UPROPERTY()
	FKAggregateGeom AggGeom;
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterial;
	UPROPERTY()
	TEnumAsByte<EPhysicsType> PhysicsType = PhysType_Default;
	UPROPERTY()
	FName BoneName;

private:
	TSharedPtr<const FCollisionGeometry> Geometry;
};
