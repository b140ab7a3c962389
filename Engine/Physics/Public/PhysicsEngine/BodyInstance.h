#pragma once

#include "Engine/EngineTypes.h"
#include "Math/Vector.h"
#include "UObject/NameTypes.h"

class UPhysicalMaterial;

/**
 * The collision settings of a component, and what its body is made with.
 *
 * They may change at any time, before registration too: the component that holds them passes on what its bodies must know.
 */
struct ENGINE_API FBodyInstance
{
	FName GetCollisionProfileName() const { return CollisionProfileName; }
	/** Takes the settings of a profile over. An unknown name is logged once and changes nothing. */
	void SetCollisionProfileName(FName profile);
	ECollisionEnabled::Type GetCollisionEnabled() const { return CollisionEnabled; }
	ECollisionChannel GetObjectType() const { return ObjectType; }
	const FCollisionResponseContainer& GetResponseToChannels() const { return CollisionResponses; }
	ECollisionResponse GetResponseToChannel(ECollisionChannel channel) const { return CollisionResponses.GetResponse(channel); }

	// Whoever changes a part of a profile is on their own: its name becomes "Custom".

	void SetCollisionEnabled(ECollisionEnabled::Type enabled);
	void SetObjectType(ECollisionChannel channel);
	void SetResponseToChannel(ECollisionChannel channel, ECollisionResponse response);
	void SetResponseToAllChannels(ECollisionResponse response);
	void SetResponseToChannels(const FCollisionResponseContainer& responses);

	/** Whether there is a body in a scene. */
	bool IsValidBodyInstance() const { return bHasBody; }

	/** Wins over the material of the body's shapes. */
	UPhysicalMaterial* PhysMaterialOverride = nullptr;
	float LinearDamping = 0.01f;
	float AngularDamping = 0.f;
	float MassInKgOverride = 100.f;
	/** Moves the centre of mass. */
	FVector COMNudge;
	uint8 bOverrideMass : 1 = false;
	uint8 bSimulatePhysics : 1 = false;
	uint8 bEnableGravity : 1 = true;
	uint8 bStartAwake : 1 = true;
	uint8 bNotifyRigidBodyCollision : 1 = false;

private:
	friend class UPrimitiveComponent;

	FName CollisionProfileName;
	FCollisionResponseContainer CollisionResponses;
	ECollisionChannel ObjectType = ECC_WorldStatic;
	ECollisionEnabled::Type CollisionEnabled = ECollisionEnabled::QueryAndPhysics;
	uint8 bHasBody : 1 = false;
};
