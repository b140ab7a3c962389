#include "Character/QPCharacterBase.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

// Disabling the collision and movement of a character, and ragdolls

void AQPCharacterBase::Hold(EQPBodyHold reason)
{
	mHolds |= reason;
	GetCapsuleComponent()->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	GetCharacterMovement()->DisableMovement();
}

void AQPCharacterBase::Release(EQPBodyHold reason, EMovementMode mode)
{
	const bool wasHeld = IsHeld(reason);
	mHolds &= ~reason;
	if (wasHeld && !IsHeld())
	{
		GetCapsuleComponent()->SetCollisionEnabled(ECollisionEnabled::QueryAndPhysics);
		GetCharacterMovement()->SetMovementMode(mode);
	}
}

// Ragdolls: physics simulates the mesh, detached from the capsule. Clients move their mesh towards the location from the server.

bool AQPCharacterBase::HasBodies() const
{
	return GetMesh3P() && !GetMesh3P()->Bodies.IsEmpty();
}

void AQPCharacterBase::RagdollCharacter(bool ragdoll)
{
	if (!HasAuthority())
	{
		return;
	}
	if (ragdoll == mIsRagdolled)
	{
		// A ragdoll that is hit again stays down longer, because TickRagdoll then starts a new timer for getting up.
		GetWorldTimerManager().ClearTimer(mGetUpTimerHandle);
	}
	// A seated character has no physics bodies, but can become a ragdoll, too. The bodies return when the character leaves the seat.
	else if (HasBodies() || IsHeld(EQPBodyHold::Seat))
	{
		mIsRagdolled = ragdoll;
		DoRagdoll_Internal();
	}
	else
	{
		UE_LOG(LogGame, Warning,
			TEXT("Character with zero mesh bodies tried to activate ragdolling... should check to not allow this. Or just keep "
				 "this cehck, stopp logging and exit out early."));
		mIsRagdolled = false;
	}
}

void AQPCharacterBase::DoRagdoll_Internal()
{
	USkeletalMeshComponent* const mesh = GetMesh3P();
	UCapsuleComponent* const capsule = GetCapsuleComponent();
	UCharacterMovementComponent* const movement = GetCharacterMovement();
	check(mesh);
	check(capsule);
	const FVector meshVelocity = mesh->GetPhysicsLinearVelocity(mRagdollMeshPhysicsBoneName);
	if (!mIsRagdolled)
	{
		// On other players' computers, the character gets up at the location that the server has sent.
		const bool isOthers = GetLocalRole() == ROLE_SimulatedProxy;
		const FVector place = isOthers ? GetReplicatedMovement().Location : FindSafePlaceToGetUp();
		mesh->SetSimulatePhysics(false);
		SetActorLocation(place, false, nullptr, ETeleportType::TeleportPhysics);
	}
	mesh->SetCollisionProfileName(mIsRagdolled ? TEXT("Ragdoll") : TEXT("CharacterMesh"));
	mesh->SetPhysicsBlendWeight(mIsRagdolled ? 1.f : 0.f);

	if (mIsRagdolled)
	{
		mesh->DetachFromComponent(FDetachmentTransformRules(
			EDetachmentRule::KeepWorld, EDetachmentRule::KeepWorld, EDetachmentRule::KeepRelative, true));
		mesh->SetSimulatePhysics(true);
		if (HasAuthority())
		{
			mesh->SetPhysicsLinearVelocity(GetVelocity(), false, mRagdollMeshPhysicsBoneName);
			UpdateRagdollSyncData();
		}
		else
		{
			mesh->SetPhysicsLinearVelocity(mRagdollMeshVelocity, false, mRagdollMeshPhysicsBoneName);
			mesh->SetPhysicsAngularVelocityInDegrees(mRagdollMeshAngularVelocity, false, mRagdollMeshPhysicsBoneName);
		}
		Hold(EQPBodyHold::Ragdoll);
	}
	else
	{
		mesh->AttachToComponent(capsule, FAttachmentTransformRules(EAttachmentRule::SnapToTarget, EAttachmentRule::SnapToTarget,
											 EAttachmentRule::KeepRelative, true));
		mesh->SetRelativeTransform(mMeshRelativeTransform);
		Release(EQPBodyHold::Ragdoll, MOVE_Walking);
		// The character may lie where it cannot stand, for example between a wall and the train that has knocked it over.
		FVector place = GetActorLocation();
		if (GetLocalRole() != ROLE_SimulatedProxy && GetWorld()->FindTeleportSpot(this, place, GetActorRotation()))
		{
			SetActorLocation(place, false, nullptr, ETeleportType::TeleportPhysics);
		}
		movement->AddImpulse(meshVelocity - movement->Velocity, true);
	}
	GetWorldTimerManager().ClearTimer(mGetUpTimerHandle);
	mOnRagdollStateChanged.Broadcast(mIsRagdolled);
}

void AQPCharacterBase::UpdateRagdollSyncData()
{
	const USkeletalMeshComponent* const mesh = GetMesh3P();
	const FVector place = mesh->GetBoneIndex(mRagdollMeshLocBoneName) != INDEX_NONE
							  ? mesh->GetBoneLocation(mRagdollMeshLocBoneName)
							  : mesh->GetComponentLocation();
	mRagdollMeshVelocity = mesh->GetPhysicsLinearVelocity(mRagdollMeshPhysicsBoneName);
	mRagdollMeshAngularVelocity = mesh->GetPhysicsAngularVelocityInDegrees(mRagdollMeshPhysicsBoneName);
	mRagdollDistanceMovedSq = FVector::DistSquared(place, mRagdollMeshLoc);
	mRagdollMeshLoc = place;
}

void AQPCharacterBase::TickRagdoll()
{
	if (HasAuthority())
	{
		FTimerManager& timers = GetWorldTimerManager();
		if (!IsAliveAndWell() || mRagdollDistanceMovedSq >= FMath::Square(mMaxDistanceMovedToGetUp))
		{
			timers.ClearTimer(mGetUpTimerHandle);
		}
		else if (!timers.IsTimerActive(mGetUpTimerHandle))
		{
			timers.SetTimer(mGetUpTimerHandle, this, &AQPCharacterBase::TryGetUpFromRagdoll,
				FMath::Max(mTimeToGetUpFromRagdoll, UE_KINDA_SMALL_NUMBER));
		}
	}
	SyncRagdoll();
}

void AQPCharacterBase::SyncRagdoll()
{
	USkeletalMeshComponent* const mesh = GetMesh3P();
	if (!HasBodies())
	{
		UE_LOG(LogGame, Warning,
			TEXT("Character with zero mesh bodies is trying to sync ragdoll... this is not great and would crash without null "
				 "checks."));
		return;
	}
	if (HasAuthority())
	{
		UpdateRagdollSyncData();
	}
	else
	{
		FBodyInstance* const* const found =
			mesh->Bodies.FindByPredicate([this](const FBodyInstance* body) { return body->BoneName == mRagdollMeshLocBoneName; });
		if (!found)
		{
			return;
		}
		// Moves the ragdoll toward the location that the server has sent. The greater the gap, the faster.
		const float deltaSeconds = GetWorld()->GetDeltaSeconds();
		const FVector gap = mRagdollMeshLoc - (*found)->GetBodyTransform().GetLocation();
		const FVector step = gap * FMath::Clamp(gap.Size() * deltaSeconds * 0.01, 0., 1.);
		for (FBodyInstance* const body : mesh->Bodies)
		{
			FTransform place = body->GetBodyTransform();
			place.AddToTranslation(step);
			body->SetBodyTransform(place);
		}
		const FVector velocity = mesh->GetPhysicsLinearVelocity(mRagdollMeshPhysicsBoneName);
		const FVector turn = mesh->GetPhysicsAngularVelocityInDegrees(mRagdollMeshPhysicsBoneName);
		mesh->SetPhysicsLinearVelocity(velocity + (mRagdollMeshVelocity - velocity) * deltaSeconds);
		mesh->SetPhysicsAngularVelocityInDegrees(turn + (mRagdollMeshAngularVelocity - turn) * deltaSeconds);
	}
	SetActorLocation(mRagdollMeshLoc - mMeshRelativeTransform.GetTranslation());
}

void AQPCharacterBase::TryGetUpFromRagdoll()
{
	if (mIsRagdolled && IsAliveAndWell())
	{
		RagdollCharacter(false);
	}
}

/** Returns the current location. If another pawn stands there, returns a free place beside or above that pawn. */
FVector AQPCharacterBase::FindSafePlaceToGetUp() const
{
	const UCapsuleComponent* const capsule = GetCapsuleComponent();
	const FCollisionQueryParams params(TEXT("GetUp"), false, this);
	const FVector above(0, 0, capsule->Bounds.BoxExtent.Z);
	FHitResult hit;
	const auto isBlocked = [&](const FVector& place)
	{
		return GetWorld()->SweepSingleByChannel(
			hit, place + above, place, FQuat::Identity, ECC_Pawn, capsule->GetCollisionShape(0.2f), params);
	};
	if (!isBlocked(GetActorLocation()) || !Cast<APawn>(hit.GetActor()))
	{
		return GetActorLocation();
	}
	FVector taken = hit.GetActor()->GetActorLocation();
	taken.Z = FMath::Max(taken.Z, GetActorLocation().Z);
	FVector center;
	FVector extent;
	double widest = 0;
	for (const AActor* const actor : {static_cast<const AActor*>(this), static_cast<const AActor*>(hit.GetActor())})
	{
		actor->GetActorBounds(true, center, extent);
		widest = FMath::Max(widest, FMath::Max(extent.X, extent.Y));
	}
	const FVector scale = capsule->GetComponentScale();
	FVector offset(capsule->GetUnscaledCapsuleRadius() * FMath::Min(scale.X, scale.Y) + 1.05 * widest, 0, 0);
	for (int32 side = 0; side < 4; ++side)
	{
		if (!isBlocked(taken + offset))
		{
			return taken + offset;
		}
		offset = FRotator(0, 90, 0).RotateVector(offset);
	}
	return center + FVector(0, 0, extent.Z + above.Z);
}
