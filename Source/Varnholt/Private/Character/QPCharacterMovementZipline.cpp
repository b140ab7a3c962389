#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "DrawDebugHelpers.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Equipment/QPEquipmentZipline.h"
#include "Framework/CollisionChannels.h"
#include "HAL/IConsoleManager.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "VarnholtLog.h"

// Ziplines: the player glides along a wire, hanging below it, and changes to the next wire at its end.

static TAutoConsoleVariable<bool> VisualizeMovement(
	TEXT("p.Zipline.VisualizeMovement"), false, TEXT("ZRT: Whenever we should visualize the movement delta of the zipline"));
static TAutoConsoleVariable<bool> VisualizeNetworkCorrection(TEXT("p.Zipline.VisualizeNetworkCorrection"), false,
	TEXT("ZRT: Whenever we should visualize the network correction applied by the Server when moving along the zipline"));
/** Seconds for which debug drawings stay on the screen. */
static constexpr float ShownFor = 5.f;

namespace
{
	/** Height of the wire, which the hands hold, above the location of the character, in cm. */
	constexpr double HandHeight = 200;
	// How far the wire sags in its middle, in cm.
	constexpr double Sag = 48;
	/** Distance to the end of the current wire, in cm, at which the player moves on to the next wire. */
	constexpr double HandOver = 150;

	/**
	 * Before a pole, the player swings Swing cm to the right within SwingTime seconds. Slow players swing over a distance of ShortestSwing
	 * cm.
	 */
	constexpr double Swing = 90;
	constexpr double SwingTime = 0.25;
	constexpr double ShortestSwing = 150;

	double GetSag(double share)
	{
		const double sag = FMath::Pow(FMath::Max(1.03 * FMath::Sin(UE_PI * share), 0.), 1.03);
		return share < 0 || share > 1 ? 1. : FMath::Min(sag, 1.);
	}

	bool Holds(const FPlayerZiplineData& ride)
	{
		return IQPDismantleInterface::IsStillThere(ride.AttachActor.Get());
	}
}

void UQPCharacterMovementComponent::TickZipline(float deltaTime)
{
	AQPEquipmentZipline* const zipline = FindEquipment<AQPEquipmentZipline>();
	if (zipline)
	{
		zipline->OnPlayerWantsToGrab(mHoldsOn);
	}
	mStep.mZiplineCooldown = FMath::Max(mStep.mZiplineCooldown - deltaTime, 0.f);
	if (!IsOnZipline())
	{
		const FWireInstance* strand = nullptr;
		const bool mayGrab = zipline && mHoldsOn && mStep.mZiplineCooldown <= 0.f && (IsFalling() || IsMovingOnGround());
		if (const AQPBuildableWire* const wire =
				mayGrab ? zipline->FindWire(GetStepEyes(), mStep.mView.Vector(), strand) : nullptr)
		{
			StartZiplineMovement(wire, strand->Locations[0], strand->Locations[1], CharacterOwner->GetActorForwardVector());
		}
		return;
	}
	const bool jumps = CharacterOwner->bPressedJump && CharacterOwner->JumpKeyHoldTime == 0.f;
	if (!zipline || !Holds(mStep.mZipline) || bWantsToCrouch)
	{
		StopZiplineMovement(FVector::ZeroVector);
	}
	else if (jumps || !mHoldsOn)
	{
		const FVector ahead = mStep.mView.Vector().GetSafeNormal2D();
		StopZiplineMovement((ahead + FVector::UpVector) * zipline->GetJumpLaunchVelocity());
	}
}

void UQPCharacterMovementComponent::StartZiplineMovement(
	const AQPBuildableWire* wire, const FVector& pointA, const FVector& pointB, const FVector& forward)
{
	if (!IsValid(wire))
	{
		UE_LOG(LogGame, Warning, TEXT("Could not start zipline movement on %s %s"), *GetPathNameSafe(CharacterOwner),
			ToString(GetWorld()->GetNetMode()));
		return;
	}
	FPlayerZiplineData& ride = mStep.mZipline;
	ride.AttachActor = const_cast<AQPBuildableWire*>(wire);
	ride.PointA = pointA;
	ride.PointB = pointB;
	ride.Direction = (pointB - pointA).GetSafeNormal();
	if ((ride.Direction | forward) < 0)
	{
		ride.Direction = -ride.Direction;
	}
	ride.SpeedMultiplier = float(1 + mZiplineSpeedMultiplierUp * FMath::Max(ride.Direction.Z, 0.) +
								 mZiplineSpeedMultiplierDown * FMath::Max(-ride.Direction.Z, 0.));
	SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_Zipline));
}

void UQPCharacterMovementComponent::StopZiplineMovement(const FVector& exitVelocity)
{
	const FVector direction = mStep.mZipline.Direction;
	SetMovementMode(MOVE_Falling);
	const FVector side = direction ^ FVector::UpVector;
	Velocity = direction * (direction | Velocity) + FVector(0, 0, exitVelocity.Z) + side * (side | exitVelocity);
}

void UQPCharacterMovementComponent::LeaveZipline()
{
	const AQPEquipmentZipline* const zipline = FindEquipment<AQPEquipmentZipline>();
	mStep.mZiplineCooldown = zipline ? zipline->GetReattachCooldown() : 0.f;
	mStep.mZipline.AttachActor = nullptr;
}

void UQPCharacterMovementComponent::PhysZipline(float deltaTime)
{
	if (deltaTime < MIN_TICK_TIME)
	{
		return;
	}
	if (!Holds(mStep.mZipline) || (bJustTeleported && !CharacterOwner->HasAuthority()))
	{
		// Searches for the wire again, because a correction from the server contains the movement mode, but not the wire.
		FindZipline();
	}
	FPlayerZiplineData& ride = mStep.mZipline;
	if (!Holds(ride))
	{
		return;
	}
	// Approaches the wanted speed exponentially, so that the result does not depend on the length of the steps.
	const bool isFast = mIsSprinting && Velocity.Size() >= ride.SpeedMultiplier * mZiplineSpeed * mZiplineSprintSettingsCutoff;
	const double wanted = ride.SpeedMultiplier * (isFast ? mZiplineSprintSpeed : mZiplineSpeed);
	const double rate = isFast ? mZiplineVelocityInterpolationSprintSpeed : mZiplineVelocityInterpolationSpeed;
	const double speed = ride.Direction | Velocity;
	Velocity = ride.Direction * (wanted + (speed - wanted) * FMath::Exp(-rate * deltaTime));

	const FVector strand = ride.PointB - ride.PointA;
	const FVector location = UpdatedComponent->GetComponentLocation();
	const double share = ((location - ride.PointA) | strand) / FMath::Max(strand.SizeSquared(), 1.);
	const FVector hands = FVector(0, 0, HandHeight + Sag * GetSag(share));
	const FVector next = location + Velocity * deltaTime;
	ride.GrabPoint = ride.PointA + ride.Direction * ((next + hands - ride.PointA) | ride.Direction);
	const double toPole = FMath::Min(FVector::Dist(ride.GrabPoint, ride.PointA), FVector::Dist(ride.GrabPoint, ride.PointB));
	const double swing = Swing * FMath::Clamp(2 - toPole / FMath::Max(Velocity.Size() * SwingTime, ShortestSwing), 0., 1.);
	const FVector offset = ride.GrabPoint - hands + (FVector::UpVector ^ ride.Direction) * swing - next;
	const FVector pull = offset * (1 - FMath::Exp(-double(mZiplineCorrectionSpeedMultiplier) * deltaTime));

	bJustTeleported = false;
	const FVector delta = Velocity * deltaTime + pull;
	if (VisualizeMovement.GetValueOnGameThread())
	{
		DrawDebugDirectionalArrow(GetWorld(), location, location + delta, 10.f, FColor::Green, false, ShownFor);
	}
	FHitResult hit;
	SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
	if (hit.Time < 1.f)
	{
		HandleImpact(hit, deltaTime, delta);
		SlideAlongSurface(delta, 1 - hit.Time, hit.Normal, hit, true);
	}
	const FVector end = (strand | ride.Direction) > 0 ? ride.PointB : ride.PointA;
	if (hit.bBlockingHit && hit.Time <= UE_SMALL_NUMBER)
	{
		StopZiplineMovement(FVector::ZeroVector);
	}
	else if (((end - ride.GrabPoint) | ride.Direction) <= HandOver && !GoOnToNextWire())
	{
		StopZiplineMovement(FVector::ZeroVector);
	}
}

void UQPCharacterMovementComponent::FindZipline()
{
	/** Search radius around the hands, in cm. Large enough to find the wire after the server has corrected the location. */
	constexpr float Reach = 400.f;
	const FVector hands = UpdatedComponent->GetComponentLocation() + FVector(0, 0, HandHeight);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(overlaps, hands, FQuat::Identity, WireChannel, FCollisionShape::MakeSphere(Reach),
		FCollisionQueryParams(TEXT("Zipline")));
	const FPlayerZiplineData former = mStep.mZipline;
	double nearest = UE_BIG_NUMBER;
	for (const FOverlapResult& overlap : overlaps)
	{
		AQPBuildableWire* const wire = Cast<AQPBuildableWire>(overlap.GetActor());
		const FWireInstance* const strand =
			wire ? wire->GetWireInstanceForMeshComponent(Cast<UStaticMeshComponent>(overlap.GetComponent())) : nullptr;
		const double distance =
			strand ? FMath::PointDistToSegment(hands, strand->Locations[0], strand->Locations[1]) : UE_BIG_NUMBER;
		if (distance < nearest)
		{
			nearest = distance;
			StartZiplineMovement(wire, strand->Locations[0], strand->Locations[1], Velocity);
		}
	}
	const FPlayerZiplineData& ride = mStep.mZipline;
	if (VisualizeNetworkCorrection.GetValueOnGameThread() &&
		(ride.AttachActor != former.AttachActor || ride.PointA != former.PointA))
	{
		GEngine->AddOnScreenDebugMessage(-1, ShownFor, FColor::Cyan,
			FString::Printf(TEXT("Wire Instance: %s %s -> %s %s"), *former.PointA.ToCompactString(),
				*former.PointB.ToCompactString(), *ride.PointA.ToCompactString(), *ride.PointB.ToCompactString()));
		GEngine->AddOnScreenDebugMessage(-1, ShownFor, FColor::Cyan,
			FString::Printf(TEXT("Zipline Network Correction: %s -> %s"), *GetNameSafe(former.AttachActor.Get()),
				*GetNameSafe(ride.AttachActor.Get())));
	}
}

bool UQPCharacterMovementComponent::GoOnToNextWire()
{
	const FPlayerZiplineData ride = mStep.mZipline;
	const AQPBuildableWire* const wire = ride.AttachActor.Get();
	const AQPEquipmentZipline* const zipline = FindEquipment<AQPEquipmentZipline>();
	const UQPCircuitConnectionComponent* const ends[2] = {wire->GetConnection(0), wire->GetConnection(1)};
	if (!zipline || !ends[0] || !ends[1])
	{
		return false;
	}
	const auto getDistance = [&](const UQPCircuitConnectionComponent* connection)
	{ return FVector::DistSquared(connection->GetComponentLocation(), ride.GrabPoint); };
	TArray<AQPBuildableWire*> wires;
	ends[getDistance(ends[1]) < getDistance(ends[0]) ? 1 : 0]->GetWires(wires);

	const FVector ahead = ride.Direction.GetSafeNormal2D();
	// At a fork, chooses the wire in the direction of the movement input. Without input, uses the direction of the view.
	const FVector view = mStep.mView.Vector();
	const FVector wish =
		Acceleration.IsNearlyZero() ? view : (Acceleration.GetSafeNormal2D() + FVector(0, 0, view.Z)).GetSafeNormal();
	const double sharpestTurn = FMath::Cos(FMath::DegreesToRadians(double(mZiplineContinuousTravelMaxAngle)));
	const AQPBuildableWire* best = nullptr;
	FVector from, to;
	double bestMatch = -1;
	for (const AQPBuildableWire* const candidate : wires)
	{
		if (!IsValid(candidate))
		{
			UE_LOG(LogQPCharacterMovement, Warning,
				TEXT("UQPCharacterMovementComponent::PhysZipline: Found invalid wire while trying to transfer zipline movement, "
					 "presumably because the wire is net culled on client. Movement desync may occur."));
			continue;
		}
		if (candidate == wire)
		{
			continue;
		}
		for (const FWireInstance& strand : candidate->GetWireInstances())
		{
			const bool isReversed = FVector::Dist(ride.GrabPoint, strand.Locations[0]) > HandOver;
			const FVector& near = strand.Locations[isReversed ? 1 : 0];
			const FVector& far = strand.Locations[isReversed ? 0 : 1];
			const double match = (far - near).GetSafeNormal() | wish;
			if (FVector::Dist(ride.GrabPoint, near) <= HandOver && ((far - near).GetSafeNormal2D() | ahead) >= sharpestTurn &&
				zipline->CanGrab(candidate, near, far) && match > bestMatch)
			{
				best = candidate;
				bestMatch = match;
				from = near;
				to = far;
			}
		}
	}
	if (best)
	{
		StartZiplineMovement(best, from, to, to - from);
	}
	return best != nullptr;
}

void UQPCharacterMovementComponent::ShowZipline()
{
	// OnMovementUpdated plays the effects at this place.
	mStep.mZipline.Direction = Velocity.GetSafeNormal();
	mStep.mZipline.GrabPoint = UpdatedComponent->GetComponentLocation() + FVector(0, 0, HandHeight);
}

void UQPCharacterMovementComponent::ShowZiplineCorrection(const FVector& formerLocation) const
{
	if (IsOnZipline() && VisualizeNetworkCorrection.GetValueOnGameThread())
	{
		DrawDebugDirectionalArrow(
			GetWorld(), formerLocation, UpdatedComponent->GetComponentLocation(), 10.f, FColor::Red, false, ShownFor);
	}
}

void UQPCharacterMovementComponent::UpdateZiplineEffects() const
{
	AQPEquipmentZipline* const zipline = IsOnZipline() ? FindEquipment<AQPEquipmentZipline>() : nullptr;
	if (zipline && !CharacterOwner->bClientUpdating)
	{
		const FPlayerZiplineData& ride = mStep.mZipline;
		// Needed on clients that receive the movement mode before the equipment, for example when they join.
		zipline->SetIsGliding(true);
		zipline->PlayZiplineEffects(ride.GrabPoint + (GetPlayer()->IsFirstPerson() ? ride.Direction * 100 : FVector::ZeroVector));
	}
}
