#include "CollisionQueryParams.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Overlaps.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

UPrimitiveComponent::UPrimitiveComponent(const FObjectInitializer& initializer) : Super(initializer) {}

UPrimitiveComponent::~UPrimitiveComponent() = default;

// Called after a change of the collision settings. Creates or removes the bodies if necessary, and updates the overlaps.
void UPrimitiveComponent::OnCollisionSettingsChanged()
{
	if (!IsRegistered())
	{
		return;
	}
	// CreatePhysicsState and DestroyPhysicsState also update the overlaps. If neither has to be called, the overlaps are updated here.
	if (ShouldCreatePhysicsState() == IsPhysicsStateCreated())
	{
		UpdateSimulation();
		UpdateOverlaps();
	}
	else if (IsPhysicsStateCreated())
	{
		DestroyPhysicsState();
	}
	else
	{
		CreatePhysicsState();
	}
}

void UPrimitiveComponent::SetCollisionEnabled(ECollisionEnabled::Type enabled)
{
	if (BodyInstance.GetCollisionEnabled() != enabled)
	{
		BodyInstance.SetCollisionEnabled(enabled);
		OnCollisionSettingsChanged();
	}
}

ECollisionEnabled::Type UPrimitiveComponent::GetCollisionEnabled() const
{
	const AActor* const owner = GetOwner();
	return owner && !owner->GetActorEnableCollision() ? ECollisionEnabled::NoCollision : BodyInstance.GetCollisionEnabled();
}

void UPrimitiveComponent::OnActorEnableCollisionChanged()
{
	BodyInstance.SetOwnerCollisionOff(!GetOwner()->GetActorEnableCollision());
	OnCollisionSettingsChanged();
}

void UPrimitiveComponent::SetCollisionProfileName(FName profile, bool updateOverlaps)
{
	BodyInstance.SetCollisionProfileName(profile);
	if (updateOverlaps || (IsRegistered() && ShouldCreatePhysicsState() != IsPhysicsStateCreated()))
	{
		OnCollisionSettingsChanged();
	}
}

void UPrimitiveComponent::SetCollisionObjectType(ECollisionChannel channel)
{
	BodyInstance.SetObjectType(channel);
	OnCollisionSettingsChanged();
}

void UPrimitiveComponent::SetCollisionResponseToChannel(ECollisionChannel channel, ECollisionResponse response)
{
	BodyInstance.SetResponseToChannel(channel, response);
	OnCollisionSettingsChanged();
}

void UPrimitiveComponent::SetCollisionResponseToAllChannels(ECollisionResponse response)
{
	BodyInstance.SetResponseToAllChannels(response);
	OnCollisionSettingsChanged();
}

void UPrimitiveComponent::SetPhysMaterialOverride(UPhysicalMaterial* material)
{
	BodyInstance.PhysMaterialOverride = material;
	if (IsPhysicsStateCreated())
	{
		RecreatePhysicsState();
	}
}

void UPrimitiveComponent::OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport)
{
	Super::OnUpdateTransform(flags, teleport);
	if (IsPhysicsStateCreated() && !EnumHasAnyFlags(flags, EUpdateTransformFlags::SkipPhysicsUpdate))
	{
		MoveBodies();
	}
	MarkRenderTransformDirty();
}

TSharedPtr<const FCollisionGeometry> UPrimitiveComponent::GetCollisionGeometry() const
{
	UBodySetup* const setup = const_cast<UPrimitiveComponent*>(this)->GetBodySetup();
	return setup ? setup->GetGeometry() : nullptr;
}

bool UPrimitiveComponent::ShouldCreatePhysicsState() const
{
	// Ignores the actor's setting. If the actor's collision is off, the bodies stay in the scene, but queries ignore them.
	return BodyInstance.GetCollisionEnabled() != ECollisionEnabled::NoCollision;
}

void UPrimitiveComponent::OnCreatePhysicsState()
{
	Super::OnCreatePhysicsState();
	UPhysicalMaterial* surface = BodyInstance.PhysMaterialOverride;
	if (UBodySetup* const setup = GetBodySetup(); setup && !surface)
	{
		surface = setup->PhysMaterial;
	}
	BodyInstance.ApplyCollisionProfile();
	BodyInstance.SetOwner(this, GetOwner(), Mobility == EComponentMobility::Movable, surface);
	BodyInstance.SetOwnerCollisionOff(GetOwner() && !GetOwner()->GetActorEnableCollision());
	CreateBodies();
	UpdateOverlaps();
}

void UPrimitiveComponent::CreateBodies()
{
	if (const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry())
	{
		BodyInstance.Body = GetWorld()->GetPhysicsScene()->AddBody(BodyInstance, geometry.ToSharedRef(), GetComponentTransform());
		UpdateSimulation();
	}
}

void UPrimitiveComponent::DestroyBodies()
{
	if (BodyInstance.IsValidBodyInstance())
	{
		GetWorld()->GetPhysicsScene()->StopSimulating(BodyInstance);
		GetWorld()->GetPhysicsScene()->RemoveBody(BodyInstance.Body);
		BodyInstance.Body = INDEX_NONE;
	}
}

void UPrimitiveComponent::OnDestroyPhysicsState()
{
	DestroyBodies();
	Super::OnDestroyPhysicsState();
	if (!IsRecreatingPhysicsState())
	{
		EndAllOverlaps(true);
	}
}

FBodyInstance* UPrimitiveComponent::GetBodyInstance(FName bone, bool getWelded, int32 index) const
{
	return const_cast<FBodyInstance*>(&BodyInstance);
}

bool UPrimitiveComponent::CanCharacterStepUp(APawn* pawn) const
{
	return CanCharacterStepUpOn == ECB_Owner && GetOwner() ? GetOwner()->CanBeBaseForCharacter(pawn)
														   : CanCharacterStepUpOn == ECB_Yes;
}

FCollisionShape UPrimitiveComponent::GetCollisionShape(float inflation) const
{
	const FVector extent = Bounds.BoxExtent + inflation;
	return FCollisionShape::MakeBox(FVector::Max(extent, FVector::ZeroVector));
}

void UPrimitiveComponent::GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const
{
	outRadius = float(Bounds.BoxExtent.Size2D());
	outHalfHeight = float(Bounds.BoxExtent.Z);
}

bool UPrimitiveComponent::GetSquaredDistanceToCollision(
	const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const
{
	if (!BodyInstance.IsValidBodyInstance())
	{
		return false;
	}
	const double distance = GetWorld()->GetPhysicsScene()->GetNearestPoint(BodyInstance.Body, point, outClosestPoint);
	outSquaredDistance = float(distance * distance);
	return true;
}

float UPrimitiveComponent::GetClosestPointOnCollision(const FVector& point, FVector& outPoint, FName bone) const
{
	float squared;
	return GetSquaredDistanceToCollision(point, squared, outPoint) ? FMath::Sqrt(squared) : -1.f;
}

bool UPrimitiveComponent::LineTraceComponent(
	FHitResult& outHit, const FVector& start, const FVector& end, const FCollisionQueryParams& params)
{
	return SweepComponent(outHit, start, end, FQuat::Identity, FCollisionShape(), params.bTraceComplex);
}

bool UPrimitiveComponent::SweepComponent(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
	const FCollisionShape& shape, bool traceComplex)
{
	outHit = FHitResult(start, end);
	return BodyInstance.IsValidBodyInstance() && GetWorld()->GetPhysicsScene()->SweepBody(BodyInstance.Body, outHit,
													 {FCollisionPart(shape)}, FTransform(rotation, start), end);
}

bool UPrimitiveComponent::OverlapComponent(const FVector& position, const FQuat& rotation, const FCollisionShape& shape) const
{
	return BodyInstance.IsValidBodyInstance() &&
		   GetWorld()->GetPhysicsScene()->OverlapBody(BodyInstance.Body, {FCollisionPart(shape)}, FTransform(rotation, position));
}

void UPrimitiveComponent::InitSweepCollisionParams(FCollisionQueryParams& outParams, FCollisionResponseParams& outResponse) const
{
	outParams.AddIgnoredActor(GetOwner());
	outParams.AddIgnoredActors(MoveIgnoreActors);
	outParams.AddIgnoredComponents(MoveIgnoreComponents);
	outParams.bReturnPhysicalMaterial = bReturnMaterialOnMove;
	outParams.bTraceComplex = bTraceComplexOnMove;
	outResponse.CollisionResponse = GetCollisionResponseToChannels();
}

void UPrimitiveComponent::IgnoreActorWhenMoving(AActor* actor, bool ignore)
{
	if (ignore && actor)
	{
		MoveIgnoreActors.AddUnique(actor);
	}
	else
	{
		MoveIgnoreActors.Remove(actor);
	}
}

void UPrimitiveComponent::IgnoreComponentWhenMoving(UPrimitiveComponent* component, bool ignore)
{
	if (ignore && component)
	{
		MoveIgnoreComponents.AddUnique(component);
	}
	else
	{
		MoveIgnoreComponents.Remove(component);
	}
}

bool UPrimitiveComponent::MoveComponentImpl(
	const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, uint32 moveFlags, ETeleportType teleport)
{
	const TSharedPtr<const FCollisionGeometry> geometry =
		sweep && IsRegistered() && CollisionEnabledHasQuery(GetCollisionEnabled()) ? GetCollisionGeometry() : nullptr;
	if (!geometry || delta.IsZero())
	{
		return Super::MoveComponentImpl(delta, newRotation, sweep, outHit, moveFlags, teleport);
	}

	FCollisionQueryParams params;
	FCollisionResponseParams response;
	InitSweepCollisionParams(params, response);
	const FTransform start = GetComponentTransform();
	const FVector end = start.GetLocation() + delta;
	const auto find = [&](TArray<FHitResult>& hits)
	{
		GetWorld()->GetPhysicsScene()->SweepMulti(hits, geometry->GetParts(), start, end,
			FCollisionFilter(GetCollisionObjectType(), response.CollisionResponse), params);
		return FHitResult::GetFirstBlockingHit(hits);
	};
	TArray<FHitResult> hits;
	FHitResult* blocking = find(hits);
	if (blocking && blocking->bStartPenetrating)
	{
		// The component already overlaps a body. It can move out of this body, but not deeper into it.
		const double tolerance = (moveFlags & MOVE_ALONG_OVERLAPPED) != 0 ? 1e-3 * delta.Size() : 0.;
		blocking = hits.FindByPredicate([&](const FHitResult& hit)
			{ return hit.bBlockingHit && hit.bStartPenetrating && (hit.Normal | delta) <= -tolerance; });
		if (!blocking)
		{
			params.bFindInitialOverlaps = false;
			blocking = find(hits);
		}
	}

	const FHitResult hit = blocking ? *blocking : FHitResult(start.GetLocation(), end);
	if (outHit)
	{
		*outHit = hit;
	}
	TArray<FOverlapInfo> passed;
	for (const FHitResult& other : hits)
	{
		if (!other.bBlockingHit && !other.bStartPenetrating && bGenerateOverlapEvents)
		{
			passed.Add(FOverlapInfo(other));
		}
	}
	const FVector moved = blocking ? hit.Location - start.GetLocation() : delta;
	if (moved.IsZero() && newRotation == start.GetRotation())
	{
		DispatchBlockingHit(hit);
		return false;
	}
	if (!MayMove())
	{
		return false;
	}
	SetWorldPlace(start.GetLocation() + moved, newRotation, teleport);
	UpdateOverlaps(&passed);
	DispatchBlockingHit(hit);
	return true;
}
