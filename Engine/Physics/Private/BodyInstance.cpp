#include "PhysicsEngine/BodyInstance.h"

#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "PhysicsEngine/PhysScene.h"
#include "Simulation/RigidBody.h"

namespace
{
	const FName CustomProfile(TEXT("Custom"));
}

void FBodyInstance::ApplyCollisionProfile()
{
	if (!CollisionProfileName.IsNone() && CollisionProfileName != CustomProfile)
	{
		SetCollisionProfileName(CollisionProfileName);
	}
}

void FBodyInstance::SetCollisionEnabled(ECollisionEnabled::Type enabled)
{
	if (CollisionEnabled != enabled)
	{
		CollisionEnabled = enabled;
		CollisionProfileName = CustomProfile;
	}
}

void FBodyInstance::SetObjectType(ECollisionChannel channel)
{
	if (ObjectType != channel)
	{
		ObjectType = channel;
		CollisionProfileName = CustomProfile;
	}
}

void FBodyInstance::SetResponseToChannel(ECollisionChannel channel, ECollisionResponse response)
{
	if (CollisionResponses.SetResponse(channel, response))
	{
		CollisionProfileName = CustomProfile;
	}
}

void FBodyInstance::SetResponseToAllChannels(ECollisionResponse response)
{
	if (CollisionResponses.SetAllChannels(response))
	{
		CollisionProfileName = CustomProfile;
	}
}

void FBodyInstance::SetOwner(UPrimitiveComponent* component, AActor* actor, bool movable, UPhysicalMaterial* surface)
{
	OwnerComponent = component;
	OwnerActor = actor;
	OwnerHandle = FActorInstanceHandle(actor);
	WeakOwnerComponent = component;
	SurfaceMaterial = surface;
	bMovable = movable;
}

FTransform FBodyInstance::GetBodyTransform() const
{
	const UPrimitiveComponent* const component = WeakOwnerComponent.Get();
	return component && IsValidBodyInstance() ? component->GetWorld()->GetPhysicsScene()->GetBodyTransform(Body)
											  : FTransform::Identity;
}

void FBodyInstance::SetBodyTransform(const FTransform& transform, ETeleportType, bool autoWake)
{
	UPrimitiveComponent* const component = WeakOwnerComponent.Get();
	if (component && IsValidBodyInstance() && !transform.ContainsNaN())
	{
		component->MoveSingleBody(*this, transform);
		if (FRigidBody* const rigid = GetWhole().Rigid; rigid && autoWake)
		{
			rigid->Wake();
		}
	}
}
