#include "GameFramework/MovementComponent.h"

#include "CollisionQueryParams.h"
#include "CollisionShape.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "GameFramework/PhysicsVolume.h"

namespace
{
	/** Extra distance when a component is moved out of a body, so that the next move starts outside. In cm. */
	constexpr double Clearance = 0.1;
}

UMovementComponent::UMovementComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryComponentTick.bCanEverTick = true;
	bWantsInitializeComponent = true;
	bAutoActivate = true;
}

void UMovementComponent::SetUpdatedComponent(USceneComponent* component)
{
	if (component && !IsValid(component))
	{
		component = nullptr;
	}
	if (UpdatedComponent && UpdatedComponent != component)
	{
		UpdatedComponent->PhysicsVolumeChangedDelegate.RemoveDynamic(this, &UMovementComponent::PhysicsVolumeChanged);
		UpdatedComponent->SetShouldUpdatePhysicsVolume(false);
		UpdatedComponent->SetPhysicsVolume(nullptr, true);
		UpdatedComponent->PrimaryComponentTick.RemovePrerequisite(this, PrimaryComponentTick);
	}
	UpdatedComponent = component;
	UpdatedPrimitive = Cast<UPrimitiveComponent>(component);
	if (component)
	{
		component->SetShouldUpdatePhysicsVolume(true);
		component->PhysicsVolumeChangedDelegate.AddUniqueDynamic(this, &UMovementComponent::PhysicsVolumeChanged);
		if (component->IsRegistered())
		{
			component->UpdatePhysicsVolume(true);
		}
		// Lets the updated component tick after this movement component. So its tick already uses the new transform.
		component->PrimaryComponentTick.AddPrerequisite(this, PrimaryComponentTick);
	}
	if (bAutoUpdateTickRegistration)
	{
		SetComponentTickEnabled(component && bAutoActivate);
	}
}

void UMovementComponent::OnRegister()
{
	Super::OnRegister();
	USceneComponent* component = UpdatedComponent;
	if (!component && bAutoRegisterUpdatedComponent && GetOwner())
	{
		component = GetOwner()->GetRootComponent();
	}
	SetUpdatedComponent(component);
}

void UMovementComponent::InitializeComponent()
{
	Super::InitializeComponent();
	// Tries again to find the root component, because it may have been created after this component was registered.
	if (!UpdatedComponent && bAutoRegisterUpdatedComponent && GetOwner())
	{
		SetUpdatedComponent(GetOwner()->GetRootComponent());
	}
}

bool UMovementComponent::ShouldSkipUpdate(float) const
{
	if (!UpdatedComponent || UpdatedComponent->Mobility != EComponentMobility::Movable)
	{
		return true;
	}
	return bUpdateOnlyIfRendered && !IsNetMode(NM_DedicatedServer) && !GetOwner()->WasRecentlyRendered(0.41f);
}

APhysicsVolume* UMovementComponent::GetPhysicsVolume() const
{
	return UpdatedComponent ? UpdatedComponent->GetPhysicsVolume() : GetWorld()->GetDefaultPhysicsVolume();
}

bool UMovementComponent::IsInWater() const
{
	const APhysicsVolume* const volume = GetPhysicsVolume();
	return volume && volume->bWaterVolume;
}

float UMovementComponent::GetGravityZ() const
{
	return GetPhysicsVolume()->GetGravityZ();
}

void UMovementComponent::InitCollisionParams(FCollisionQueryParams& outParams, FCollisionResponseParams& outResponse) const
{
	if (UpdatedPrimitive)
	{
		UpdatedPrimitive->InitSweepCollisionParams(outParams, outResponse);
	}
}

bool UMovementComponent::OverlapTest(const FVector& location, const FQuat& rotation, ECollisionChannel channel,
	const FCollisionShape& shape, const AActor* ignoredActor) const
{
	FCollisionQueryParams params(NAME_None, false, ignoredActor);
	FCollisionResponseParams response;
	InitCollisionParams(params, response);
	return GetWorld()->OverlapBlockingTestByChannel(location, rotation, channel, shape, params, response);
}

bool UMovementComponent::IsExceedingMaxSpeed(float maxSpeed) const
{
	// Allows for rounding errors.
	constexpr double Allowance = 1.01;
	return Velocity.SizeSquared() > FMath::Square(FMath::Max(double(maxSpeed), 0.)) * Allowance;
}

void UMovementComponent::StopMovementImmediately()
{
	Velocity = FVector::ZeroVector;
	UpdateComponentVelocity();
}

void UMovementComponent::UpdateComponentVelocity()
{
	if (UpdatedComponent)
	{
		UpdatedComponent->ComponentVelocity = Velocity;
	}
}

FVector UMovementComponent::ConstrainDirectionToPlane(FVector direction) const
{
	return bConstrainToPlane ? FVector::VectorPlaneProject(direction, PlaneConstraintNormal) : direction;
}

bool UMovementComponent::MoveUpdatedComponentImpl(
	const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, ETeleportType teleport)
{
	return UpdatedComponent &&
		   UpdatedComponent->MoveComponent(ConstrainDirectionToPlane(delta), newRotation, sweep, outHit, 0, teleport);
}

bool UMovementComponent::SafeMoveUpdatedComponent(
	const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult& outHit, ETeleportType teleport)
{
	outHit = FHitResult(1.f);
	if (!UpdatedComponent)
	{
		return false;
	}
	bool moved = MoveUpdatedComponent(delta, newRotation, sweep, &outHit, teleport);
	if (outHit.bStartPenetrating)
	{
		// If there is no way out, the component can still move along the surface of the other body. For example, a character leaves the
		// space between the ground and a belt that is a little too low.
		ResolvePenetration(GetPenetrationAdjustment(outHit), outHit, newRotation);
		// Events of these moves may have stopped a projectile.
		moved = UpdatedComponent && UpdatedComponent->MoveComponent(ConstrainDirectionToPlane(delta), newRotation, sweep, &outHit,
										USceneComponent::MOVE_ALONG_OVERLAPPED, teleport);
	}
	return moved;
}

FVector UMovementComponent::GetPenetrationAdjustment(const FHitResult& hit) const
{
	return hit.bStartPenetrating ? ConstrainDirectionToPlane(hit.Normal * (hit.PenetrationDepth + Clearance))
								 : FVector::ZeroVector;
}

bool UMovementComponent::ResolvePenetration(const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation)
{
	return ResolvePenetrationImpl(adjustment, hit, newRotation);
}

bool UMovementComponent::ResolvePenetrationImpl(const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation)
{
	const FVector wayOut = ConstrainDirectionToPlane(adjustment);
	if (wayOut.IsZero() || !UpdatedPrimitive)
	{
		return false;
	}
	const FVector start = UpdatedComponent->GetComponentLocation();
	if (!OverlapTest(start + wayOut, newRotation, UpdatedPrimitive->GetCollisionObjectType(),
			UpdatedPrimitive->GetCollisionShape(), GetOwner()))
	{
		return MoveUpdatedComponent(wayOut, newRotation, false, nullptr, ETeleportType::TeleportPhysics);
	}
	// A second body blocks the way out of the first one. If the component cannot move at all, tries a way out of both.
	FHitResult other;
	bool moved = MoveUpdatedComponent(wayOut, newRotation, true, &other, ETeleportType::TeleportPhysics);
	if (!moved && other.bStartPenetrating)
	{
		const FVector outOfOther = GetPenetrationAdjustment(other);
		if (!outOfOther.IsZero() && outOfOther != wayOut)
		{
			moved = MoveUpdatedComponent(wayOut + outOfOther, newRotation, true, nullptr, ETeleportType::TeleportPhysics);
		}
	}
	return moved;
}

FVector UMovementComponent::ComputeSlideVector(const FVector& delta, float time, const FVector& normal, const FHitResult&) const
{
	return ConstrainDirectionToPlane(FVector::VectorPlaneProject(delta, normal) * time);
}

float UMovementComponent::SlideAlongSurface(
	const FVector& delta, float time, const FVector& normal, FHitResult& hit, bool handleImpact)
{
	if (!hit.bBlockingHit)
	{
		return 0.f;
	}
	const FVector firstNormal = normal;
	FVector slide = ComputeSlideVector(delta, time, normal, hit);
	if ((slide | delta) <= 0)
	{
		return 0.f;
	}
	const FQuat rotation = UpdatedComponent->GetComponentQuat();
	SafeMoveUpdatedComponent(slide, rotation, true, hit);
	float share = hit.Time;
	if (hit.bBlockingHit)
	{
		if (handleImpact)
		{
			HandleImpact(hit, share * time, slide);
		}
		TwoWallAdjust(slide, hit, firstNormal);
		if (!slide.IsNearlyZero(1e-3) && (slide | delta) > 0)
		{
			SafeMoveUpdatedComponent(slide, rotation, true, hit);
			share += hit.Time * (1 - share);
		}
	}
	return FMath::Clamp(share, 0.f, 1.f) * time;
}

void UMovementComponent::TwoWallAdjust(FVector& outDelta, const FHitResult& hit, const FVector& oldHitNormal) const
{
	const FVector delta = outDelta;
	const FVector normal = hit.Normal;
	if ((oldHitNormal | normal) <= 0)
	{
		// In a corner of 90 degrees or less, the component can only move along the line where the two walls meet.
		const FVector along = (normal ^ oldHitNormal).GetSafeNormal();
		outDelta = along * ((delta | along) * (1 - hit.Time));
		return;
	}
	outDelta = ComputeSlideVector(delta, 1 - hit.Time, normal, hit);
	if ((outDelta | delta) <= 0)
	{
		outDelta = FVector::ZeroVector;
	}
	else if (FMath::Abs((normal | oldHitNormal) - 1) < 1e-4)
	{
		// The sweep has hit the same wall again because of rounding errors. Moves the component away from the wall a little.
		outDelta += normal * 0.01;
	}
}
