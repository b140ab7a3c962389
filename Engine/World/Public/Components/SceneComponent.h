#pragma once

#include "Components/ActorComponent.h"
#include "Math/BoxSphereBounds.h"
#include "UObject/WeakObjectPtr.h"
#include "SceneComponent.generated.h"

class APhysicsVolume;
struct FHitResult;
struct FOverlapInfo;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FPhysicsVolumeChanged, APhysicsVolume*, NewVolume);

/**
 * A component with a transform, which can be attached to another component.
 *
 * Any thread may read the world transform while the component does not move.
 */
UCLASS(Blueprintable)
class ENGINE_API USceneComponent : public UActorComponent
{
	GENERATED_BODY()

public:
	explicit USceneComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	const FTransform& GetComponentTransform() const { return ComponentToWorld; }
	FVector GetComponentLocation() const { return ComponentToWorld.GetLocation(); }
	FRotator GetComponentRotation() const { return ComponentToWorld.Rotator(); }
	FQuat GetComponentQuat() const { return ComponentToWorld.GetRotation(); }
	FVector GetComponentScale() const { return ComponentToWorld.GetScale3D(); }
	FVector GetForwardVector() const { return ComponentToWorld.GetUnitAxis(EAxis::X); }
	FVector GetRightVector() const { return ComponentToWorld.GetUnitAxis(EAxis::Y); }
	FVector GetUpVector() const { return ComponentToWorld.GetUnitAxis(EAxis::Z); }

	void SetWorldLocation(const FVector& location, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetWorldRotation(const FRotator& rotation, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetWorldRotation(const FQuat& rotation, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetWorldLocationAndRotation(const FVector& location, const FRotator& rotation, bool sweep = false,
		FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);
	void SetWorldLocationAndRotation(const FVector& location, const FQuat& rotation, bool sweep = false,
		FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);
	void SetWorldScale3D(const FVector& scale);
	void SetWorldTransform(const FTransform& transform, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void AddWorldOffset(const FVector& delta, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void AddWorldRotation(const FRotator& delta, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void AddWorldRotation(
		const FQuat& delta, bool sweep = false, FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);

	FVector GetRelativeLocation() const { return RelativeLocation; }
	FRotator GetRelativeRotation() const { return RelativeRotation; }
	FVector GetRelativeScale3D() const { return RelativeScale3D; }
	FTransform GetRelativeTransform() const { return FTransform(RelativeRotation, RelativeLocation, RelativeScale3D); }
	void SetRelativeLocation(const FVector& location, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetRelativeRotation(const FRotator& rotation, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetRelativeRotation(const FQuat& rotation, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetRelativeLocationAndRotation(const FVector& location, const FRotator& rotation, bool sweep = false,
		FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);
	void SetRelativeLocationAndRotation(const FVector& location, const FQuat& rotation, bool sweep = false,
		FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);
	virtual void SetRelativeScale3D(const FVector& scale);
	void SetRelativeTransform(const FTransform& transform, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void ResetRelativeTransform() { SetRelativeTransform(FTransform::Identity); }
	void AddRelativeLocation(const FVector& delta, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);

	/** An absolute location, rotation or scale ignores the parent: the relative value is the world value. */
	void SetAbsolute(bool location, bool rotation, bool scale);
	bool IsUsingAbsoluteRotation() const { return bAbsoluteRotation; }

	/** Flag for MoveComponent: a component that overlaps a body at the start can also move along its surface, not only out of it. */
	static constexpr uint32 MOVE_ALONG_OVERLAPPED = 1;
	/** Returns true if nothing blocked the move. A sweep tests only the component's own shape, not those of attached components. */
	bool MoveComponent(const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit = nullptr,
		uint32 moveFlags = 0, ETeleportType teleport = ETeleportType::None);
	/** Computes the world transform again, also for attached components. */
	void UpdateComponentToWorld(
		EUpdateTransformFlags flags = EUpdateTransformFlags::None, ETeleportType teleport = ETeleportType::None);

	/** Attaches the component before it is registered, for example in a constructor. Keeps the relative transform. */
	void SetupAttachment(USceneComponent* parent, FName socket = NAME_None);
	bool AttachToComponent(USceneComponent* parent, const FAttachmentTransformRules& rules, FName socket = NAME_None);
	virtual void DetachFromComponent(const FDetachmentTransformRules& rules);
	USceneComponent* GetAttachParent() const { return AttachParent; }
	FName GetAttachSocketName() const { return AttachSocketName; }
	/** Direct children, in the order in which they were attached. */
	const TArray<TObjectPtr<USceneComponent>>& GetAttachChildren() const { return AttachChildren; }
	USceneComponent* GetChildComponent(int32 index) const;
	void GetChildrenComponents(bool includeAllDescendants, TArray<USceneComponent*>& outChildren) const;
	AActor* GetAttachParentActor() const;
	bool IsAttachedTo(const USceneComponent* other) const;
	virtual void OnAttachmentChanged() {}

	// Sockets: named places on a mesh. An unknown name means the component itself.

	virtual bool DoesSocketExist(FName socket) const { return false; }
	virtual FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const;
	FVector GetSocketLocation(FName socket) const { return GetSocketTransform(socket).GetLocation(); }

	virtual void SetMobility(EComponentMobility::Type mobility);
	EComponentMobility::Type GetMobility() const { return Mobility; }

	// Bounds. These functions also work for components that are not registered.

	virtual FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const;
	FBoxSphereBounds CalcLocalBounds() const { return CalcBounds(FTransform::Identity); }
	virtual void UpdateBounds();
	virtual FVector GetComponentVelocity() const { return ComponentVelocity; }
	virtual bool IsSimulatingPhysics(FName bone = NAME_None) const { return false; }

	// Visibility and hidden-in-game: two independent switches, each with its own callback

	void SetVisibility(bool visible, bool propagateToChildren = false);
	bool GetVisibleFlag() const { return bVisible; }
	/** Returns true if the component is visible and neither it nor its actor is hidden. */
	virtual bool IsVisible() const;
	void SetHiddenInGame(bool hidden, bool propagateToChildren = false);
	virtual bool ShouldRender() const;

	virtual ECollisionEnabled::Type GetCollisionEnabled() const { return ECollisionEnabled::NoCollision; }
	virtual ECollisionChannel GetCollisionObjectType() const { return ECC_WorldDynamic; }
	bool IsCollisionEnabled() const { return GetCollisionEnabled() != ECollisionEnabled::NoCollision; }
	/** Updates the overlaps of this component and its children. Raises events for overlaps that have begun or ended. */
	void UpdateOverlaps(const TArray<FOverlapInfo>* pendingFromSweep = nullptr, bool doNotifies = true);
	APhysicsVolume* GetPhysicsVolume() const;
	void SetPhysicsVolume(APhysicsVolume* volume, bool triggerNotifiers);
	void UpdatePhysicsVolume(bool triggerNotifiers);
	void SetShouldUpdatePhysicsVolume(bool update) { bShouldUpdatePhysicsVolume = update; }

	UPROPERTY()
	FPhysicsVolumeChanged PhysicsVolumeChangedDelegate;

	void PostInitProperties() override;
	void DestroyComponent(bool promoteChildren = false) override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;
	void BeginDestroy() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;
	bool ShouldCreateRenderState() const override { return true; }

	/** Bounds in world space. Only updated while the component is registered. */
	FBoxSphereBounds Bounds;
	/** Set by the code that moves the component. */
	UPROPERTY()
	FVector ComponentVelocity = FVector::ZeroVector;
	UPROPERTY()
	TEnumAsByte<EComponentMobility::Type> Mobility = EComponentMobility::Movable;
	UPROPERTY()
	uint8 bHiddenInGame : 1 = false;
	UPROPERTY()
	uint8 bUseAttachParentBound : 1 = false;

protected:
	void OnRegister() override;
	/** Called when the world transform has changed. */
	virtual void OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport = ETeleportType::None);
	virtual bool MoveComponentImpl(
		const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, uint32 moveFlags, ETeleportType teleport);
	/** Returns false and logs a warning if the component is static and registered. */
	bool MayMove() const;
	/** Moves the component without a sweep and without updating overlaps. */
	void SetWorldPlace(const FVector& location, const FQuat& rotation, ETeleportType teleport,
		EUpdateTransformFlags flags = EUpdateTransformFlags::None);
	/** Converts `place`, which is relative to this component, into `space`. */
	FTransform GetInnerTransform(const FTransform& place, ERelativeTransformSpace space) const;
	virtual void UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies) {}
	virtual void OnChildAttached(USceneComponent* child) {}
	virtual void OnChildDetached(USceneComponent* child) {}
	virtual void OnVisibilityChanged();
	/** Called when the hidden-in-game flag of this component or its actor has changed. */
	virtual void OnHiddenInGameChanged();

	UFUNCTION()
	virtual void OnRep_Transform();
	UFUNCTION()
	virtual void OnRep_AttachParent();
	UFUNCTION()
	virtual void OnRep_Visibility();

private:
	friend class AActor;

	void ChangeParent(USceneComponent* parent, FName socket);
	FTransform CalcNewComponentToWorld(const FTransform& relative, const USceneComponent* parent, FName socket) const;

	FTransform ComponentToWorld;

	UPROPERTY(ReplicatedUsing = OnRep_AttachParent)
	TObjectPtr<USceneComponent> AttachParent;
	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	FName AttachSocketName;
	/** Not a UPROPERTY, because a copy of this component must not get the children of the original. */
	TArray<TObjectPtr<USceneComponent>> AttachChildren;
	/**
	 * Parent whose AttachChildren contains this component. Differs from AttachParent after replication has changed AttachParent, until
	 * OnRep_AttachParent is called. If the rest of the received data is invalid, there is no such call.
	 */
	USceneComponent* ListedIn = nullptr;
	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	FVector RelativeLocation = FVector::ZeroVector;
	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	FRotator RelativeRotation = FRotator::ZeroRotator;
	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	FVector RelativeScale3D = FVector::OneVector;
	/** Physics volume that contains the component. Null means the world's default volume. */
	TWeakObjectPtr<APhysicsVolume> PhysicsVolume;

	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	uint8 bAbsoluteLocation : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	uint8 bAbsoluteRotation : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_Transform)
	uint8 bAbsoluteScale : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_Visibility)
	uint8 bVisible : 1 = true;
	uint8 bShouldUpdatePhysicsVolume : 1 = false;
};
