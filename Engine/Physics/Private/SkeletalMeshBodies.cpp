#include "Components/SkeletalMeshComponent.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysicsAsset.h"
#include "PhysicsEngine/PhysScene.h"
#include "Simulation/RigidBody.h"

// A skeletal mesh has one body for each bone in its physics asset. The bodies follow the bones. If the mesh is simulated, all its bodies
// move together.

namespace
{
	UPhysicsAsset* GetPhysicsAsset(const USkeletalMeshComponent& component)
	{
		const USkeletalMesh* const mesh = component.GetSkeletalMeshAsset();
		return mesh ? mesh->GetPhysicsAsset() : nullptr;
	}

	FCollisionPart MovePart(const FCollisionPart& part, const FTransform& place)
	{
		if (!part.Hull)
		{
			return FCollisionPart(part.Shape, place.TransformPosition(part.Center), place.GetRotation() * part.Rotation);
		}
		TArray<FVector> points;
		for (const FVector& point : part.Hull->GetPoints())
		{
			points.Add(place.TransformPosition(point));
		}
		return FCollisionPart(TSharedPtr<const FConvexHull>(new FConvexHull(points)));
	}
}

FBodyInstance* USkeletalMeshComponent::GetBodyInstance(FName bone, bool, int32 index) const
{
	if (Bodies.IsValidIndex(index))
	{
		return Bodies[index];
	}
	// If `bone` is None, returns the first body.
	FBodyInstance* const* const found =
		Bodies.FindByPredicate([bone](const FBodyInstance* body) { return bone.IsNone() || body->BoneName == bone; });
	return found ? *found : nullptr;
}

void USkeletalMeshComponent::CreateBodies()
{
	UPhysicsAsset* const asset = GetPhysicsAsset(*this);
	TArray<FCollisionPart> parts;
	for (UBodySetup* const setup : asset ? asset->SkeletalBodySetups : TArray<TObjectPtr<UBodySetup>>())
	{
		const int32 bone = setup ? GetBoneIndex(setup->BoneName) : INDEX_NONE;
		const TSharedPtr<const FCollisionGeometry> geometry = bone != INDEX_NONE ? setup->GetGeometry() : nullptr;
		if (!geometry)
		{
			continue;
		}
		FBodyInstance* const body = new FBodyInstance();
		body->BoneName = setup->BoneName;
		body->SetWhole(&BodyInstance);
		body->SetOwner(this, GetOwner(), Mobility == EComponentMobility::Movable,
			BodyInstance.PhysMaterialOverride ? BodyInstance.PhysMaterialOverride.Get() : setup->PhysMaterial.Get());
		body->SetInstanceSimulatePhysics(setup->PhysicsType != PhysType_Kinematic);
		body->Body = GetWorld()->GetPhysicsScene()->AddBody(*body, geometry.ToSharedRef(), GetAnimatedBone(bone));
		Bodies.Add(body);
		for (const FCollisionPart& part : geometry->GetParts())
		{
			parts.Add(MovePart(part, Super::GetBoneInComponent(bone)));
		}
	}
	if (!Bodies.IsEmpty())
	{
		WholeGeometry = MakeShared<const FCollisionGeometry>(MoveTemp(parts));
		BodyInstance.Body = Bodies[0]->Body;
		UpdateSimulation();
	}
}

void USkeletalMeshComponent::DestroyBodies()
{
	GetWorld()->GetPhysicsScene()->StopSimulating(BodyInstance);
	for (FBodyInstance* const body : Bodies)
	{
		GetWorld()->GetPhysicsScene()->RemoveBody(body->Body);
		delete body;
	}
	Bodies.Empty();
	BodyInstance.Body = INDEX_NONE;
	WholeGeometry.Reset();
}

void USkeletalMeshComponent::GetBodies(TArray<int32>& outBodies) const
{
	for (const FBodyInstance* const body : Bodies)
	{
		outBodies.Add(body->Body);
	}
}

FTransform USkeletalMeshComponent::GetAnimatedBone(int32 bone) const
{
	return Super::GetBoneInComponent(bone) * GetComponentTransform();
}

void USkeletalMeshComponent::MoveBodies()
{
	for (const FBodyInstance* const body : Bodies)
	{
		GetWorld()->GetPhysicsScene()->MoveBody(body->Body, GetAnimatedBone(GetBoneIndex(body->BoneName)));
	}
	if (BodyInstance.Rigid)
	{
		BodyInstance.Rigid->UpdateMass();
		BodyInstance.Rigid->Wake();
	}
}

FTransform USkeletalMeshComponent::GetTransformFromBodies() const
{
	const FTransform bone = Super::GetBoneInComponent(GetBoneIndex(Bodies[0]->BoneName));
	const FTransform body = GetWorld()->GetPhysicsScene()->GetBodyTransform(Bodies[0]->Body);
	const FQuat rotation = body.GetRotation() * bone.GetRotation().Inverse();
	return FTransform(rotation, body.GetLocation() - rotation.RotateVector(bone.GetLocation() * GetComponentScale()));
}

void USkeletalMeshComponent::MoveSingleBody(FBodyInstance& body, const FTransform& transform)
{
	GetWorld()->GetPhysicsScene()->MoveBody(body.Body, transform);
	if (BodyInstance.Rigid)
	{
		BodyInstance.Rigid->UpdateMass();
	}
	if (&body == Bodies[0])
	{
		FollowBodies();
	}
}

void USkeletalMeshComponent::SetPhysicsBlendWeight(float weight)
{
	PhysicsBlendWeight = weight;
}

void USkeletalMeshComponent::SetEnablePhysicsBlending(bool blend)
{
	PhysicsBlendWeight = blend ? 1.f : 0.f;
}

FTransform USkeletalMeshComponent::GetBoneInComponent(int32 index) const
{
	if (PhysicsBlendWeight >= 1)
	{
		if (const FBodyInstance* const body = Bodies.IsEmpty() ? nullptr : GetBodyInstance(GetBoneName(index)))
		{
			return body->GetBodyTransform().GetRelativeTransform(GetComponentTransform());
		}
	}
	return Super::GetBoneInComponent(index);
}
