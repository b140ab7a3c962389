#include "Components/SceneComponent.h"

#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/Actor.h"
#include "Net/Core/PushModel/PushModel.h"

USceneComponent::USceneComponent(const FObjectInitializer& initializer) : Super(initializer) {}

void USceneComponent::PostInitProperties()
{
	Super::PostInitProperties();
	// If the component was copied from a template, AttachParent is still the template's parent, which does not have this component as a
	// child.
	if (AttachParent && !AttachParent->AttachChildren.Contains(this))
	{
		AttachParent = nullptr;
		AttachSocketName = NAME_None;
	}
	UpdateComponentToWorld();
}

FTransform USceneComponent::CalcNewComponentToWorld(const FTransform& relative, const USceneComponent* parent, FName socket) const
{
	if (!parent)
	{
		return relative;
	}
	FTransform result = relative * (socket.IsNone() ? parent->ComponentToWorld : parent->GetSocketTransform(socket));
	if (bAbsoluteLocation)
	{
		result.SetTranslation(relative.GetTranslation());
	}
	if (bAbsoluteRotation)
	{
		result.SetRotation(relative.GetRotation());
	}
	if (bAbsoluteScale)
	{
		result.SetScale3D(relative.GetScale3D());
	}
	return result;
}

void USceneComponent::UpdateComponentToWorld(EUpdateTransformFlags flags, ETeleportType teleport)
{
	if (flags != EUpdateTransformFlags::PropagateFromParent && GetNetPushIdDynamic() != INDEX_NONE)
	{
		// Marks these members as changed for replication. Every function that changes them calls this one.
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, AttachParent, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, AttachSocketName, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, RelativeLocation, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, RelativeRotation, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, RelativeScale3D, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, bAbsoluteLocation, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, bAbsoluteRotation, this);
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, bAbsoluteScale, this);
	}
	const FTransform updated = CalcNewComponentToWorld(GetRelativeTransform(), AttachParent, AttachSocketName);
	if (updated == ComponentToWorld)
	{
		return;
	}
	ComponentToWorld = updated;
	if (IsRegistered())
	{
		UpdateBounds();
		OnUpdateTransform(flags, teleport);
	}
	for (int32 index = 0; index < AttachChildren.Num(); ++index)
	{
		AttachChildren[index]->UpdateComponentToWorld(EUpdateTransformFlags::PropagateFromParent, teleport);
	}
}

void USceneComponent::OnUpdateTransform(EUpdateTransformFlags, ETeleportType) {}

bool USceneComponent::MayMove() const
{
	const AActor* const owner = GetOwner();
	if (Mobility != EComponentMobility::Static || !IsRegistered() || (owner && !owner->IsActorInitialized()))
	{
		return true;
	}
	UE_LOG(LogActor, Warning, TEXT("%s is static and registered: it does not move"), *GetPathName());
	return false;
}

bool USceneComponent::MoveComponent(
	const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, uint32 moveFlags, ETeleportType teleport)
{
	return MoveComponentImpl(delta, newRotation, sweep, outHit, moveFlags, teleport);
}

bool USceneComponent::MoveComponentImpl(
	const FVector& delta, const FQuat& newRotation, bool, FHitResult* outHit, uint32, ETeleportType teleport)
{
	const FVector start = GetComponentLocation();
	if (outHit)
	{
		*outHit = FHitResult(start, start + delta);
	}
	if (delta.IsZero() && newRotation == GetComponentQuat())
	{
		return true;
	}
	if (!MayMove())
	{
		return false;
	}
	SetWorldPlace(start + delta, newRotation, teleport);
	UpdateOverlaps();
	return true;
}

void USceneComponent::SetWorldPlace(
	const FVector& location, const FQuat& rotation, ETeleportType teleport, EUpdateTransformFlags flags)
{
	FVector relativeLocation = location;
	FQuat relativeRotation = rotation;
	if (AttachParent)
	{
		const FTransform parent = AttachParent->GetSocketTransform(AttachSocketName);
		if (!bAbsoluteLocation)
		{
			relativeLocation = parent.InverseTransformPosition(location);
		}
		if (!bAbsoluteRotation)
		{
			relativeRotation = parent.InverseTransformRotation(rotation);
		}
	}
	RelativeLocation = relativeLocation;
	// Changes the relative rotation only if the rotation is new. Otherwise rounding errors would change it.
	if (rotation != GetComponentQuat())
	{
		RelativeRotation = relativeRotation.Rotator();
	}
	UpdateComponentToWorld(flags, teleport);
}

void USceneComponent::SetWorldLocation(const FVector& location, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	MoveComponent(location - GetComponentLocation(), GetComponentQuat(), sweep, outSweepHit, 0, teleport);
}

void USceneComponent::SetWorldRotation(const FRotator& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetWorldRotation(rotation.Quaternion(), sweep, outSweepHit, teleport);
}

void USceneComponent::SetWorldRotation(const FQuat& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	MoveComponent(FVector::ZeroVector, rotation, sweep, outSweepHit, 0, teleport);
}

void USceneComponent::SetWorldLocationAndRotation(
	const FVector& location, const FRotator& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetWorldLocationAndRotation(location, rotation.Quaternion(), sweep, outSweepHit, teleport);
}

void USceneComponent::SetWorldLocationAndRotation(
	const FVector& location, const FQuat& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	MoveComponent(location - GetComponentLocation(), rotation, sweep, outSweepHit, 0, teleport);
}

void USceneComponent::SetWorldScale3D(const FVector& scale)
{
	FVector relative = scale;
	if (AttachParent && !bAbsoluteScale)
	{
		relative *= FTransform::GetSafeScaleReciprocal(AttachParent->GetSocketTransform(AttachSocketName).GetScale3D());
	}
	SetRelativeScale3D(relative);
}

void USceneComponent::SetWorldTransform(const FTransform& transform, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetWorldScale3D(transform.GetScale3D());
	SetWorldLocationAndRotation(transform.GetLocation(), transform.GetRotation(), sweep, outSweepHit, teleport);
}

void USceneComponent::AddWorldOffset(const FVector& delta, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	MoveComponent(delta, GetComponentQuat(), sweep, outSweepHit, 0, teleport);
}

void USceneComponent::AddWorldRotation(const FRotator& delta, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	AddWorldRotation(delta.Quaternion(), sweep, outSweepHit, teleport);
}

void USceneComponent::AddWorldRotation(const FQuat& delta, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetWorldRotation(delta * GetComponentQuat(), sweep, outSweepHit, teleport);
}

void USceneComponent::SetRelativeLocation(const FVector& location, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetRelativeLocationAndRotation(location, RelativeRotation, sweep, outSweepHit, teleport);
}

void USceneComponent::SetRelativeRotation(const FRotator& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetRelativeLocationAndRotation(RelativeLocation, rotation, sweep, outSweepHit, teleport);
}

void USceneComponent::SetRelativeRotation(const FQuat& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetRelativeLocationAndRotation(RelativeLocation, rotation.Rotator(), sweep, outSweepHit, teleport);
}

void USceneComponent::SetRelativeLocationAndRotation(
	const FVector& location, const FRotator& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	if (sweep)
	{
		const FTransform target =
			CalcNewComponentToWorld(FTransform(rotation, location, RelativeScale3D), AttachParent, AttachSocketName);
		MoveComponent(target.GetLocation() - GetComponentLocation(), target.GetRotation(), sweep, outSweepHit, 0, teleport);
		return;
	}
	if (outSweepHit)
	{
		*outSweepHit = FHitResult(GetComponentLocation(), GetComponentLocation());
	}
	if ((location != RelativeLocation || rotation != RelativeRotation) && MayMove())
	{
		RelativeLocation = location;
		RelativeRotation = rotation;
		UpdateComponentToWorld(EUpdateTransformFlags::None, teleport);
		UpdateOverlaps();
	}
}

void USceneComponent::SetRelativeLocationAndRotation(
	const FVector& location, const FQuat& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetRelativeLocationAndRotation(location, rotation.Rotator(), sweep, outSweepHit, teleport);
}

void USceneComponent::SetRelativeScale3D(const FVector& scale)
{
	if (scale != RelativeScale3D && MayMove())
	{
		RelativeScale3D = scale;
		UpdateComponentToWorld();
		UpdateOverlaps();
	}
}

void USceneComponent::SetRelativeTransform(
	const FTransform& transform, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetRelativeScale3D(transform.GetScale3D());
	SetRelativeLocationAndRotation(transform.GetLocation(), transform.Rotator(), sweep, outSweepHit, teleport);
}

void USceneComponent::AddRelativeLocation(const FVector& delta, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetRelativeLocation(RelativeLocation + delta, sweep, outSweepHit, teleport);
}

void USceneComponent::SetAbsolute(bool location, bool rotation, bool scale)
{
	bAbsoluteLocation = location;
	bAbsoluteRotation = rotation;
	bAbsoluteScale = scale;
	UpdateComponentToWorld();
}

void USceneComponent::SetupAttachment(USceneComponent* parent, FName socket)
{
	checkf(!IsRegistered(), TEXT("%s is registered: attach it with AttachToComponent"), *GetPathName());
	checkf(parent != this, TEXT("%s cannot hang on itself"), *GetPathName());
	ChangeParent(parent, socket);
	UpdateComponentToWorld();
}

void USceneComponent::ChangeParent(USceneComponent* parent, FName socket)
{
	if (parent != ListedIn)
	{
		if (ListedIn)
		{
			ListedIn->AttachChildren.Remove(this);
			ListedIn->OnChildDetached(this);
		}
		AttachParent = ListedIn = parent;
		if (parent)
		{
			parent->AttachChildren.Add(this);
			parent->OnChildAttached(this);
		}
	}
	AttachSocketName = parent ? socket : NAME_None;
}

bool USceneComponent::AttachToComponent(USceneComponent* parent, const FAttachmentTransformRules& rules, FName socket)
{
	if (!parent || parent == this || parent->IsAttachedTo(this) || parent->IsBeingDestroyed())
	{
		return false;
	}
	const FTransform world = ComponentToWorld;
	ChangeParent(parent, socket);

	const FTransform parentToWorld = parent->GetSocketTransform(socket);
	if (rules.LocationRule == EAttachmentRule::SnapToTarget)
	{
		RelativeLocation = FVector::ZeroVector;
	}
	else if (rules.LocationRule == EAttachmentRule::KeepWorld)
	{
		RelativeLocation = bAbsoluteLocation ? world.GetLocation() : parentToWorld.InverseTransformPosition(world.GetLocation());
	}
	if (rules.RotationRule == EAttachmentRule::SnapToTarget)
	{
		RelativeRotation = FRotator::ZeroRotator;
	}
	else if (rules.RotationRule == EAttachmentRule::KeepWorld)
	{
		RelativeRotation =
			bAbsoluteRotation ? world.Rotator() : parentToWorld.InverseTransformRotation(world.GetRotation()).Rotator();
	}
	if (rules.ScaleRule == EAttachmentRule::SnapToTarget)
	{
		RelativeScale3D = FVector::OneVector;
	}
	else if (rules.ScaleRule == EAttachmentRule::KeepWorld)
	{
		RelativeScale3D = bAbsoluteScale ? world.GetScale3D()
										 : world.GetScale3D() * FTransform::GetSafeScaleReciprocal(parentToWorld.GetScale3D());
	}
	UpdateComponentToWorld(EUpdateTransformFlags::None, ETeleportType::TeleportPhysics);
	OnAttachmentChanged();
	UpdateOverlaps();
	return true;
}

void USceneComponent::DetachFromComponent(const FDetachmentTransformRules& rules)
{
	if (!ListedIn)
	{
		return;
	}
	const FTransform world = ComponentToWorld;
	ChangeParent(nullptr, NAME_None);
	if (rules.LocationRule == EDetachmentRule::KeepWorld)
	{
		RelativeLocation = world.GetLocation();
	}
	if (rules.RotationRule == EDetachmentRule::KeepWorld)
	{
		RelativeRotation = world.Rotator();
	}
	if (rules.ScaleRule == EDetachmentRule::KeepWorld)
	{
		RelativeScale3D = world.GetScale3D();
	}
	UpdateComponentToWorld(EUpdateTransformFlags::None, ETeleportType::TeleportPhysics);
	OnAttachmentChanged();
	UpdateOverlaps();
}

USceneComponent* USceneComponent::GetChildComponent(int32 index) const
{
	return AttachChildren.IsValidIndex(index) ? AttachChildren[index].Get() : nullptr;
}

void USceneComponent::GetChildrenComponents(bool includeAllDescendants, TArray<USceneComponent*>& outChildren) const
{
	outChildren.Reset();
	for (USceneComponent* child : AttachChildren)
	{
		outChildren.Add(child);
	}
	for (int32 index = 0; includeAllDescendants && index < outChildren.Num(); ++index)
	{
		const USceneComponent* const parent = outChildren[index];
		for (USceneComponent* child : parent->AttachChildren)
		{
			outChildren.Add(child);
		}
	}
}

AActor* USceneComponent::GetAttachParentActor() const
{
	return AttachParent ? AttachParent->GetOwner() : nullptr;
}

bool USceneComponent::IsAttachedTo(const USceneComponent* other) const
{
	const USceneComponent* parent = ListedIn;
	while (parent && parent != other)
	{
		parent = parent->ListedIn;
	}
	return parent != nullptr;
}

FTransform USceneComponent::GetSocketTransform(FName, ERelativeTransformSpace space) const
{
	return GetInnerTransform(FTransform::Identity, space);
}

FTransform USceneComponent::GetInnerTransform(const FTransform& place, ERelativeTransformSpace space) const
{
	if (space == RTS_Component || space == RTS_ParentBoneSpace)
	{
		return place;
	}
	const FTransform inWorld = place * ComponentToWorld;
	return space == RTS_Actor && GetOwner() ? inWorld.GetRelativeTransform(GetOwner()->GetTransform()) : inWorld;
}

void USceneComponent::SetMobility(EComponentMobility::Type mobility)
{
	if (mobility != Mobility)
	{
		Mobility = mobility;
		if (IsPhysicsStateCreated())
		{
			RecreatePhysicsState();
		}
	}
}

FBoxSphereBounds USceneComponent::CalcBounds(const FTransform& localToWorld) const
{
	return FBoxSphereBounds(localToWorld.GetLocation(), FVector::ZeroVector, 0);
}

void USceneComponent::UpdateBounds()
{
	Bounds = bUseAttachParentBound && AttachParent ? AttachParent->Bounds : CalcBounds(ComponentToWorld);
}

bool USceneComponent::ShouldRender() const
{
	const AActor* const owner = GetOwner();
	return bVisible && !bHiddenInGame && !(owner && owner->IsHidden());
}

bool USceneComponent::IsVisible() const
{
	return ShouldRender();
}

void USceneComponent::SetVisibility(bool visible, bool propagateToChildren)
{
	if (bVisible != visible)
	{
		bVisible = visible;
		MARK_PROPERTY_DIRTY_FROM_NAME(USceneComponent, bVisible, this);
		OnVisibilityChanged();
	}
	for (int32 index = 0; propagateToChildren && index < AttachChildren.Num(); ++index)
	{
		AttachChildren[index]->SetVisibility(visible, true);
	}
}

void USceneComponent::SetHiddenInGame(bool hidden, bool propagateToChildren)
{
	if (bHiddenInGame != hidden)
	{
		bHiddenInGame = hidden;
		OnHiddenInGameChanged();
	}
	for (int32 index = 0; propagateToChildren && index < AttachChildren.Num(); ++index)
	{
		AttachChildren[index]->SetHiddenInGame(hidden, true);
	}
}

void USceneComponent::OnVisibilityChanged()
{
	MarkRenderStateDirty();
}

void USceneComponent::OnHiddenInGameChanged()
{
	MarkRenderStateDirty();
}

void USceneComponent::OnRegister()
{
	Super::OnRegister();
	UpdateComponentToWorld();
	UpdateBounds();
}

void USceneComponent::DestroyComponent(bool promoteChildren)
{
	if (promoteChildren && !IsBeingDestroyed())
	{
		USceneComponent* const parent = AttachParent;
		const FName socket = AttachSocketName;
		while (!AttachChildren.IsEmpty())
		{
			USceneComponent* const child = AttachChildren[0];
			if (!parent || !child->AttachToComponent(parent, FAttachmentTransformRules::KeepWorldTransform, socket))
			{
				child->DetachFromComponent(FDetachmentTransformRules::KeepWorldTransform);
			}
		}
	}
	Super::DestroyComponent(promoteChildren);
}

void USceneComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	Super::OnComponentDestroyed(destroyingHierarchy);
	while (!AttachChildren.IsEmpty())
	{
		AttachChildren.Last()->DetachFromComponent(FDetachmentTransformRules::KeepWorldTransform);
	}
	ChangeParent(nullptr, NAME_None);
}

void USceneComponent::BeginDestroy()
{
	for (USceneComponent* child : AttachChildren)
	{
		child->AttachParent = child->ListedIn = nullptr;
	}
	AttachChildren.Empty();
	ChangeParent(nullptr, NAME_None);
	Super::BeginDestroy();
}
