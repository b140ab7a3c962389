#pragma once

#include "Containers/EnumAsByte.h"
#include "Engine/ActorInstanceHandle.h"
#include "Engine/EngineTypes.h"
#include "Math/Transform.h"
#include "UObject/ObjectPtr.h"
#include "BodyInstance.generated.h"

class FRigidBody;
class UPhysicalMaterial;
class UPrimitiveComponent;

/**
 * Collision settings of a component. All its bodies in the scene share them.
 *
 * Responses can be changed here at any time, also before registration, and apply to the next query. Other changes should be made through
 * the component, which also updates bodies and overlaps.
 */
USTRUCT()
struct ENGINE_API FBodyInstance
{
	GENERATED_BODY()

	FName GetCollisionProfileName() const { return CollisionProfileName; }
	/** Copies the settings of a profile. An unknown name is logged once and changes nothing. */
	void SetCollisionProfileName(FName profile);
	/** Loads the settings of the named profile. Needed for content files, which contain only the profile's name. */
	void ApplyCollisionProfile();
	ECollisionEnabled::Type GetCollisionEnabled() const { return CollisionEnabled; }
	ECollisionChannel GetObjectType() const { return GetWhole().ObjectType; }
	const FCollisionResponseContainer& GetResponseToChannels() const { return CollisionResponses; }
	/** Returns the weaker of the bone's response and that of the whole mesh. */
	ECollisionResponse GetResponseToChannel(ECollisionChannel channel) const
	{
		return FMath::Min(CollisionResponses.GetResponse(channel), GetWhole().CollisionResponses.GetResponse(channel));
	}

	// Changing a single setting changes the profile name to "Custom".

	void SetCollisionEnabled(ECollisionEnabled::Type enabled);
	void SetObjectType(ECollisionChannel channel);
	void SetResponseToChannel(ECollisionChannel channel, ECollisionResponse response);
	void SetResponseToAllChannels(ECollisionResponse response);

	// Read by the scene for each body near a query. Any thread.

	bool IsQueryEnabled() const
	{
		return !GetWhole().bOwnerCollisionOff && CollisionEnabledHasQuery(GetWhole().CollisionEnabled);
	}
	bool IsPhysicsEnabled() const
	{
		return !GetWhole().bOwnerCollisionOff && CollisionEnabledHasPhysics(GetWhole().CollisionEnabled);
	}
	bool IsMovable() const { return bMovable; }
	const AActor* GetOwnerActor() const { return OwnerActor; }
	const UPrimitiveComponent* GetOwnerComponent() const { return OwnerComponent; }
	const FActorInstanceHandle& GetOwnerHandle() const { return OwnerHandle; }
	const TWeakObjectPtr<UPrimitiveComponent>& GetWeakOwnerComponent() const { return WeakOwnerComponent; }
	const TWeakObjectPtr<UPhysicalMaterial>& GetSurfaceMaterial() const { return SurfaceMaterial; }

	/** Sets the owner of the bodies. Called before they are created. Without an owner, queries report no actor or component. */
	void SetOwner(UPrimitiveComponent* component, AActor* actor, bool movable, UPhysicalMaterial* surface);
	void SetOwnerCollisionOff(bool off) { bOwnerCollisionOff = off; }

	bool IsValidBodyInstance() const { return Body != INDEX_NONE; }

	// World transform of the body. Moving it does not change its velocity, and does not move other bodies of the same mesh.

	FTransform GetBodyTransform() const;
	void SetBodyTransform(const FTransform& transform, ETeleportType teleport = ETeleportType::None, bool autoWake = true);

	/** For the body of a bone: stores whether physics may move it. Has no other effect, because all bones of a mesh move as one. */
	void SetInstanceSimulatePhysics(bool simulate) { bSimulatePhysics = simulate; }

	/** In cm per second. Also stored while the body is not simulated. */
	FVector LinearVelocity;
	/** In radians per second. */
	FVector AngularVelocity;
	/** Set while the bodies are simulated, otherwise null. */
	FRigidBody* Rigid = nullptr;

	/** Returns the component's body instance. For the body of a bone, that is another object. */
	const FBodyInstance& GetWhole() const { return Whole ? *Whole : *this; }
	FBodyInstance& GetWhole() { return Whole ? *Whole : *this; }
	void SetWhole(FBodyInstance* whole) { Whole = whole; }

	/** Index of the body in the scene, if the component has only one. */
	int32 Body = INDEX_NONE;
	/** Bone to which the body belongs. */
	FName BoneName;
	/** Replaces the material of the collision shapes. May be null. */
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterialOverride;
	UPROPERTY()
	float LinearDamping = 0.01f;
	UPROPERTY()
	float AngularDamping = 0.f;
	UPROPERTY()
	float MassInKgOverride = 100.f;
	/** Offset of the center of mass. */
	UPROPERTY()
	FVector COMNudge;
	UPROPERTY()
	uint8 bOverrideMass : 1 = false;
	UPROPERTY()
	uint8 bSimulatePhysics : 1 = false;
	UPROPERTY()
	uint8 bEnableGravity : 1 = true;
	UPROPERTY()
	uint8 bStartAwake : 1 = true;
	UPROPERTY()
	uint8 bNotifyRigidBodyCollision : 1 = false;

private:
	uint8 bOwnerCollisionOff : 1 = false;
	uint8 bMovable : 1 = true;
	UPROPERTY()
	TEnumAsByte<ECollisionEnabled::Type> CollisionEnabled = ECollisionEnabled::QueryAndPhysics;
	UPROPERTY()
	TEnumAsByte<ECollisionChannel> ObjectType = ECC_WorldDynamic;
	UPROPERTY()
	FName CollisionProfileName;
	UPROPERTY()
	FCollisionResponseContainer CollisionResponses;

	FBodyInstance* Whole = nullptr;
	/** Only compared with ignored objects, never dereferenced. */
	const AActor* OwnerActor = nullptr;
	const UPrimitiveComponent* OwnerComponent = nullptr;
	// Created on the game thread, because worker threads may copy weak references but not create them.
	FActorInstanceHandle OwnerHandle;
	TWeakObjectPtr<UPrimitiveComponent> WeakOwnerComponent;
	TWeakObjectPtr<UPhysicalMaterial> SurfaceMaterial;
};
