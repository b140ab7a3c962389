#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Player/QPPlayerController.h"
#include "PlayerKeys.h"
#include "PlayerPortals.h"
#include "TimerManager.h"
#include "WorldPartition/WorldPartitionSubsystem.h"

// Travel through portals. The server hides the character and disables its collision and movement, and the clients follow. The invisible
// character is soon moved to the exit, so that the world there is loaded. The player appears when that is done and the travel time has
// passed.
//
// If one of the portals is dismantled meanwhile, the player still arrives where the exit stood.

/** Seconds after a trip through a portal during which the player cannot enter another one. */
static constexpr double SecondsBetweenTrips = 1;

static FTransform GetSurface(AQPBuildablePortalBase& portal)
{
	FTransform surface;
	portal.GetPortalSurfaceTransform(surface);
	surface.SetScale3D(FVector::OneVector);
	return surface;
}

void AQPCharacterPlayer::StartPortal(AQPBuildablePortalBase* sourcePortal, AQPBuildablePortalBase* destPortal)
{
	check(sourcePortal != nullptr && destPortal != nullptr);
	const double now = GetWorld()->GetTimeSeconds();
	if (!HasAuthority() || mPortalData.Valid || now < mPortalData.PortalExitWorldTime + SecondsBetweenTrips || IsHeld() ||
		IsDrivingVehicle() || IsRagdolled() || !IsAliveAndWell() || GetQPMovementComponent()->IsInHyperPipe())
	{
		return;
	}
	// Turns the entrance by 180 degrees, so that players come out of the front of the other portal.
	FTransform entrance = GetSurface(*sourcePortal);
	const FTransform exit = GetSurface(*destPortal);
	const double distance = FVector::Dist(entrance.GetLocation(), exit.GetLocation()) * 1e-5;
	entrance.SetRotation(entrance.GetRotation() * FQuat(FVector::UpVector, UE_DOUBLE_PI));
	const auto turn = [&](const FVector& direction)
	{ return exit.TransformVectorNoScale(entrance.InverseTransformVectorNoScale(direction)); };

	FQPPlayerPortalData data;
	data.Valid = true;
	data.SourcePortal = sourcePortal;
	data.DestinationPortal = destPortal;
	data.PortalExitTransform = GetActorTransform().GetRelativeTransform(entrance) * exit;
	// Keeps only the yaw, because players stand upright even if the portal is on a slope.
	data.PortalExitTransform.SetRotation(FRotator(0, data.PortalExitTransform.Rotator().Yaw, 0).Quaternion());
	data.PortalExitVelocity = turn(GetCharacterMovement()->Velocity);
	data.PortalExitDirection = turn(GetControlRotation().Vector());
	data.PortalEnterWorldTime = now;
	data.MinPortalTime = sourcePortal->GetPortalTravelTime(distance);
	data.MaxPortalTime = sourcePortal->GetMaxPortalTravelTime();
	data.TotalPortalDistance = distance;
	Multicast_UpdatePortalState(data);
	sourcePortal->OnPlayerTeleportBegin(this, destPortal, float(distance));
	ForceNetUpdate();
}

void AQPCharacterPlayer::Multicast_UpdatePortalState_Implementation(const FQPPlayerPortalData& portalData)
{
	mPortalData = portalData;
	mPortalData.IsStreamingComplete = mPortalData.IsStreamingConfirmed = false;
	if (HasActorBegunPlay())
	{
		OnPortalStateChanged(mPortalData);
	}
}

void AQPCharacterPlayer::OnPortalStateChanged_Implementation(const FQPPlayerPortalData& portalData)
{
	constexpr float SecondsUntilSnap = 0.5f;
	UCharacterMovementComponent* const movement = GetCharacterMovement();
	FTimerManager& timers = GetWorldTimerManager();
	timers.ClearTimer(mPortals->mExitTimer);
	AQPPlayerController* const controller = GetQPPlayerController();
	const bool isServerOrOwner = HasAuthority() || IsLocallyControlled();
	if (portalData.Valid)
	{
		if (HasAuthority())
		{
			// Turns movement corrections off, because server and client move the character to the exit at different times.
			movement->bIgnoreClientMovementErrorChecksAndCorrection = true;
			UnequipBuildGun();
			UnEquipAllEquipment();
		}
		movement->StopMovementImmediately();
		Hold(EQPBodyHold::Portal);
		if (controller && IsLocallyControlled())
		{
			mKeys->CloseEmoteWheel();
			UnbindActions();
		}
		if (isServerOrOwner)
		{
			timers.SetTimer(mPortals->mExitTimer, FTimerDelegate::CreateWeakLambda(this, [this] { mPortals->SnapToExit(); }),
				SecondsUntilSnap);
		}
	}
	else
	{
		mPortals->SnapToExit();
		Release(EQPBodyHold::Portal, MOVE_Falling);
		if (HasAuthority())
		{
			// Enables movement corrections again after a delay, because the client ends the trip later than the server.
			timers.SetTimer(mPortals->mExitTimer,
				FTimerDelegate::CreateWeakLambda(
					this, [movement] { movement->bIgnoreClientMovementErrorChecksAndCorrection = false; }),
				float(SecondsBetweenTrips));
			if (IsPlayerControlled() && !IsLocallyControlled())
			{
				LaunchCharacter(portalData.PortalExitVelocity, true, true);
			}
			else
			{
				movement->Velocity = portalData.PortalExitVelocity;
			}
			if (IsAliveAndWell())
			{
				ReEquipExistingEquipment();
			}
		}
		if (controller && IsLocallyControlled() && IsAliveAndWell())
		{
			BindActions(EActionsToBind::All);
		}
	}
	UpdatePlayerVisibility();
	if (controller)
	{
		controller->OnControlledCharacterPortalStateChanged(this, portalData.Valid);
	}
	mOnPlayerPortalStateChanged.Broadcast(portalData);
	if (AQPBuildablePortalBase::IsDebugging())
	{
		GEngine->AddOnScreenDebugMessage(INDEX_NONE, 10.f, FColor::Cyan,
			FString::Printf(TEXT("%s %d: [%d] %s: Portal State Changed to %d"), *GetWorld()->GetName(), int32(GetNetMode()),
				int32(GetLocalRole()), *GetName(), int32(portalData.Valid)));
	}
}

void AQPCharacterPlayer::FPortals::SnapToExit()
{
	mPlayer.SetActorTransform(mPlayer.mPortalData.PortalExitTransform, false, nullptr, ETeleportType::TeleportPhysics);
	if (AQPPlayerController* const controller = mPlayer.GetQPPlayerController())
	{
		controller->SetControlRotation(mPlayer.mPortalData.PortalExitDirection.Rotation());
	}
}

void AQPCharacterPlayer::FPortals::Tick()
{
	if (!mPlayer.mPortalData.Valid || (!mPlayer.HasAuthority() && !mPlayer.IsLocallyControlled()))
	{
		return;
	}
	// IsAllStreamingCompleted checks the world around the character. Its result is ignored until the character is at the exit.
	const bool isAtExit = !mPlayer.GetWorldTimerManager().IsTimerActive(mExitTimer);
	if (isAtExit && !mPlayer.mPortalData.IsStreamingComplete &&
		mPlayer.GetWorld()->GetSubsystem<UWorldPartitionSubsystem>()->IsAllStreamingCompleted())
	{
		mPlayer.mPortalData.IsStreamingComplete = true;
		if (mPlayer.IsLocallyControlled())
		{
			mPlayer.mPortalData.IsStreamingConfirmed = true;
			mPlayer.Server_NotifyPortalLevelStreamingComplete();
		}
	}
	if (mPlayer.HasAuthority())
	{
		const double elapsed = mPlayer.GetWorld()->GetTimeSeconds() - mPlayer.mPortalData.PortalEnterWorldTime;
		// A player who has left the game cannot confirm that the world is loaded.
		const bool isReady =
			mPlayer.mPortalData.IsStreamingComplete && (mPlayer.mPortalData.IsStreamingConfirmed || !mPlayer.IsPossessed());
		if ((isReady && elapsed >= mPlayer.mPortalData.MinPortalTime) || elapsed > mPlayer.mPortalData.MaxPortalTime)
		{
			Leave();
		}
	}
}

void AQPCharacterPlayer::Server_NotifyPortalLevelStreamingComplete_Implementation()
{
	mPortalData.IsStreamingConfirmed = mPortalData.Valid;
}

void AQPCharacterPlayer::FPortals::Leave()
{
	FQPPlayerPortalData data = mPlayer.mPortalData;
	data.Valid = false;
	// Rounds up, because a float has steps of a second after some months, and the portal must not take the player back immediately.
	data.PortalExitWorldTime = __builtin_nextafterf(float(mPlayer.GetWorld()->GetTimeSeconds()), UE_BIG_NUMBER);
	SnapToExit();
	// Enables the collision of the character again. FindTeleportSpot needs it to notice whether something blocks the exit.
	mPlayer.Release(EQPBodyHold::Portal, MOVE_Falling);
	FVector place = data.PortalExitTransform.GetLocation();
	if (mPlayer.GetWorld()->FindTeleportSpot(&mPlayer, place, data.PortalExitTransform.Rotator()))
	{
		data.PortalExitTransform.SetLocation(place);
	}
	mPlayer.Multicast_UpdatePortalState(data);
	if (IsValid(data.DestinationPortal.Get()))
	{
		data.DestinationPortal->OnPlayerTeleportComplete(&mPlayer, data.SourcePortal, float(data.TotalPortalDistance));
	}
	mPlayer.ForceNetUpdate();
}
