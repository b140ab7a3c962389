#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "PlayerKeys.h"
#include "PlayerPortals.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "TimerManager.h"
#include "WorldPartition/WorldPartitionSubsystem.h"

// How a player travels from one portal to the other. The server takes the body out of play, and every machine follows. Soon the body is
// at the exit, still unseen, so that the world there can load; once it has, and the way has taken its time, the player walks out.
//
// Nothing of that needs the portals any more: whatever becomes of them, everybody comes out where the other one stood.

/** Whoever has just come out does not go straight back in. */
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
	// Whoever goes in at the front comes out at the front.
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
	// On a ramp, too, people stand upright.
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
			// Server and player's machine are not at the exit at the same moment.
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
			// Until the player's machine has heard of it, too.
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
	// Before the body is there, it is still the world around the entrance that is complete.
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
		// Whoever has left the game has no machine that could say so.
		const bool isReady =
			mPlayer.mPortalData.IsStreamingComplete && (mPlayer.mPortalData.IsStreamingConfirmed || !mPlayer.IsPossessed());
		if ((isReady && elapsed >= mPlayer.mPortalData.MinPortalTime) || elapsed > mPlayer.mPortalData.MaxPortalTime)
		{
			Leave();
		}
	}
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_NotifyPortalLevelStreamingComplete);
void AQPCharacterPlayer::Server_NotifyPortalLevelStreamingComplete_Implementation()
{
	mPortalData.IsStreamingConfirmed = mPortalData.Valid;
}

void AQPCharacterPlayer::FPortals::Leave()
{
	FQPPlayerPortalData data = mPlayer.mPortalData;
	data.Valid = false;
	data.PortalExitWorldTime = float(mPlayer.GetWorld()->GetTimeSeconds());
	// Somebody may stand there, or have built something. Only a body in play finds that in its way.
	SnapToExit();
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
