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
 * The collision settings of a component, shared by all its bodies in the scene.
 *
 * They may change at any time, before registration too, and count for the next query. Whoever changes more than how bodies answer
 * goes through the component, which also keeps bodies and overlaps up to date.
 */
USTRUCT()
struct ENGINE_API FBodyInstance
{
	GENERATED_BODY()

	FName GetCollisionProfileName() const { return CollisionProfileName; }
	/** Takes the settings of a profile over. An unknown name is logged once and changes nothing. */
	void SetCollisionProfileName(FName profile);
	/** For content, which names a profile without its settings. */
	void ApplyCollisionProfile();
	ECollisionEnabled::Type GetCollisionEnabled() const { return CollisionEnabled; }
	ECollisionChannel GetObjectType() const { return GetWhole().ObjectType; }
	const FCollisionResponseContainer& GetResponseToChannels() const { return CollisionResponses; }
	/** The weaker of the bone's answer and the mesh's. */
	ECollisionResponse GetResponseToChannel(ECollisionChannel channel) const
	{
		return FMath::Min(CollisionResponses.GetResponse(channel), GetWhole().CollisionResponses.GetResponse(channel));
	}

	// Whoever changes a part of a profile is on their own: its name becomes "Custom".

	void SetCollisionEnabled(ECollisionEnabled::Type enabled);
	void SetObjectType(ECollisionChannel channel);
	void SetResponseToChannel(ECollisionChannel channel, ECollisionResponse response);
	void SetResponseToAllChannels(ECollisionResponse response);

	// What the scene asks of each body that a query comes near. Any thread may.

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

	/** Names the owner for the time in which there are bodies. Without one a body belongs to nobody. */
	void SetOwner(UPrimitiveComponent* component, AActor* actor, bool movable, UPhysicalMaterial* surface);
	void SetOwnerCollisionOff(bool off) { bOwnerCollisionOff = off; }

	bool IsValidBodyInstance() const { return Body != INDEX_NONE; }

	// The body's place in the world. One that is moved by hand keeps its speed; others of the same mesh stay where they are.

	FTransform GetBodyTransform() const;
	void SetBodyTransform(const FTransform& transform, ETeleportType teleport = ETeleportType::None, bool autoWake = true);

	/** For the body of a bone: whether physics may move it. Recorded, since all bones of a mesh move as one. */
	void SetInstanceSimulatePhysics(bool simulate) { bSimulatePhysics = simulate; }

	/** Kept as well while nothing is simulated, for the time when it is. */
	FVector LinearVelocity;
	/** Radians a second. */
	FVector AngularVelocity;
	/** While the bodies move by themselves. */
	FRigidBody* Rigid = nullptr;

	/** The instance of the component, which for the body of a bone is another one. */
	const FBodyInstance& GetWhole() const { return Whole ? *Whole : *this; }
	FBodyInstance& GetWhole() { return Whole ? *Whole : *this; }
	void SetWhole(FBodyInstance* whole) { Whole = whole; }

	/** The body in the scene, where a component has a single one. */
	int32 Body = INDEX_NONE;
	/** The bone whose body this is. */
	FName BoneName;
	/** Wins over the material of the body's shapes. */
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterialOverride;
	UPROPERTY()
	float LinearDamping = 0.01f;
	UPROPERTY()
	float AngularDamping = 0.f;
	UPROPERTY()
	float MassInKgOverride = 100.f;
	/** Moves the centre of mass. */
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
	/** Compared with what queries ignore, never looked into. */
	const AActor* OwnerActor = nullptr;
	const UPrimitiveComponent* OwnerComponent = nullptr;
	// Made on the game thread, since workers may copy such references but not make them
	FActorInstanceHandle OwnerHandle;
	TWeakObjectPtr<UPrimitiveComponent> WeakOwnerComponent;
	TWeakObjectPtr<UPhysicalMaterial> SurfaceMaterial;
};
