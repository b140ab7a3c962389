#include "PhysicsEngine/BodyInstance.h"

#include "Components/PrimitiveComponent.h"
#include "PhysicalMaterials/PhysicalMaterial.h"

namespace
{
	const FName CustomProfile(TEXT("Custom"));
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

void FBodyInstance::SetResponseToChannels(const FCollisionResponseContainer& responses)
{
	if (!(CollisionResponses == responses))
	{
		CollisionResponses = responses;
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
