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
 * Collision settings of a component, shared by all its bodies in the scene.
 *
 * Responses can be changed here at any time. To change other settings, use the functions of the component, which also update the bodies and
 * overlaps.
 */
USTRUCT()
struct ENGINE_API FBodyInstance
{
	GENERATED_BODY()

	FName GetCollisionProfileName() const { return CollisionProfileName; }
	/** Copies the settings of a profile. An unknown name is logged once and changes nothing. */
	void SetCollisionProfileName(FName profile);
	/** Copies the settings of the stored profile. Called after loading, because content files contain only the profile's name. */
	void ApplyCollisionProfile();
	ECollisionEnabled::Type GetCollisionEnabled() const { return CollisionEnabled; }
	ECollisionChannel GetObjectType() const { return GetWhole().ObjectType; }
	const FCollisionResponseContainer& GetResponseToChannels() const { return CollisionResponses; }
	/** Returns the response to a channel. For the body of a bone, the weaker response of bone and whole mesh. */
	ECollisionResponse GetResponseToChannel(ECollisionChannel channel) const
	{
		return FMath::Min(CollisionResponses.GetResponse(channel), GetWhole().CollisionResponses.GetResponse(channel));
	}

	// Each of these functions changes a single setting, and sets the profile name to "Custom".

	void SetCollisionEnabled(ECollisionEnabled::Type enabled);
	void SetObjectType(ECollisionChannel channel);
	void SetResponseToChannel(ECollisionChannel channel, ECollisionResponse response);
	void SetResponseToAllChannels(ECollisionResponse response);

	// Called by the scene for each body that a collision query may hit. Can be called on any thread.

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

	/** Sets the component and actor that query results contain. Must be called before the body is added to the scene. */
	void SetOwner(UPrimitiveComponent* component, AActor* actor, bool movable, UPhysicalMaterial* surface);
	void SetOwnerCollisionOff(bool off) { bOwnerCollisionOff = off; }

	bool IsValidBodyInstance() const { return Body != INDEX_NONE; }

	// World transform of the body. SetBodyTransform keeps the velocity.

	FTransform GetBodyTransform() const;
	void SetBodyTransform(const FTransform& transform, ETeleportType teleport = ETeleportType::None, bool autoWake = true);

	/** Only stores the setting for a bone. It has no effect, because physics moves all bones as one body. */
	void SetInstanceSimulatePhysics(bool simulate) { bSimulatePhysics = simulate; }

	/** Velocity in cm per second. Also stored while the body is not simulated. */
	FVector LinearVelocity;
	/** Angular velocity in radians per second. */
	FVector AngularVelocity;
	/** Simulation data. Null while physics does not move the body. */
	FRigidBody* Rigid = nullptr;

	/** Returns the settings of the whole component, even if this object belongs to a single bone. */
	const FBodyInstance& GetWhole() const { return Whole ? *Whole : *this; }
	FBodyInstance& GetWhole() { return Whole ? *Whole : *this; }
	void SetWhole(FBodyInstance* whole) { Whole = whole; }

	/** Index of the body in the scene. Only set if the component has a single body. */
	int32 Body = INDEX_NONE;
	FName BoneName;
	/** Physical material that is used instead of the materials of the collision shapes. May be null. */
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterialOverride;
	UPROPERTY()
	float LinearDamping = 0.01f;
	UPROPERTY()
	float AngularDamping = 0.f;
	UPROPERTY()
	float MassInKgOverride = 100.f;
	/** Offset of the center of mass from the center of the body's bounds, in cm. */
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
	/** Only compared with the actors and components that a query ignores. These pointers are never dereferenced. */
	const AActor* OwnerActor = nullptr;
	const UPrimitiveComponent* OwnerComponent = nullptr;
	// Weak references for query results. Created in advance, because worker threads can copy weak references but must not create them.
	FActorInstanceHandle OwnerHandle;
	TWeakObjectPtr<UPrimitiveComponent> WeakOwnerComponent;
	TWeakObjectPtr<UPhysicalMaterial> SurfaceMaterial;
};
