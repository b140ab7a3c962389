#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Equipment/QPDotReceiverComponent.h"
#include "Equipment/QPEquipment.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "PlayerFlight.h"
#include "PlayerHazards.h"
#include "Vehicles/QPDriveablePawn.h"

// Change of the controller, and characters in the seat of a vehicle. The server seats the player (AQPDriveablePawn::DriverEnter), and
// clients follow the replicated mDrivenVehicle. While seated, the player controls the vehicle, so the character gets no input, and its
// equipment is put away.

AQPCharacterPlayer* AQPCharacterPlayer::FindBody(APawn* playedPawn)
{
	const AQPDriveablePawn* const vehicle = Cast<AQPDriveablePawn>(playedPawn);
	return vehicle ? vehicle->GetDriver() : Cast<AQPCharacterPlayer>(playedPawn);
}

const APawn& AQPCharacterPlayer::GetPlayedPawn() const
{
	// On a client, mDrivenVehicle may be set while the player still controls the character.
	return !GetController() && IsDrivingVehicle() ? static_cast<const APawn&>(*mDrivenVehicle) : *this;
}

AQPPlayerController* AQPCharacterPlayer::GetQPPlayerController() const
{
	return GetPlayedPawn().GetController<AQPPlayerController>();
}

AQPPlayerState* AQPCharacterPlayer::GetControllingPlayerState() const
{
	AQPPlayerState* const own = GetPlayerState<AQPPlayerState>();
	return own ? own : GetPlayedPawn().GetPlayerState<AQPPlayerState>();
}

bool AQPCharacterPlayer::IsLocallyControlled() const
{
	const AController* const controller = GetPlayedPawn().GetController();
	return (controller && controller->IsLocalController()) || (IsCinematicControlled() && HasAuthority());
}

bool AQPCharacterPlayer::IsPossessed() const
{
	return Super::IsPossessed() || (IsDrivingVehicle() && mDrivenVehicle->IsPossessed());
}

bool AQPCharacterPlayer::IsDrivingVehicle() const
{
	return IsValid(mDrivenVehicle.Get());
}

void AQPCharacterPlayer::StartDriving(AQPDriveablePawn* vehicle)
{
	check(vehicle);
	mDrivenVehicle = vehicle;
	mIsCurrentlyTryingToEnterVehicle = false;
	ForceNetUpdate();
	ClearBestUsableActor();
	mHazards->CountTimeInAir(false);
	mFlight->Forget();
	if (HasAuthority())
	{
		mIsCheatFlyingSaved = false;
		GetDotReceiver()->ClearAllDOTs();
	}
	if (!IsHeld(EQPBodyHold::Seat))
	{
		Hold(EQPBodyHold::Seat);
		// Removes the collision of every component of the character, because it would block the vehicle.
		ForEachComponent<UPrimitiveComponent>(true, [](UPrimitiveComponent* part) { part->DestroyPhysicsState(); });
	}
	vehicle->AttachDriver(this);
	// Replicates the hidden character to all clients that receive the vehicle, because they need to know its driver.
	bNetUseOwnerRelevancy = true;
	UpdatePlayerStatus();
}

void AQPCharacterPlayer::StopDriving(AQPDriveablePawn* vehicle)
{
	mDrivenVehicle = nullptr;
	if (!IsHeld(EQPBodyHold::Seat))
	{
		return;
	}
	bNetUseOwnerRelevancy = false;
	DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	if (IsValid(vehicle))
	{
		mMesh3P->RemoveTickPrerequisiteActor(vehicle);
		FVector place;
		FRotator rotation;
		if (!HasAuthority())
		{
			// Only needed on clients. On the server, the vehicle has already placed the character.
			vehicle->GetSafeExitLocation(this, vehicle->GetDriverExitOffset(), place, rotation);
			TeleportTo(place, rotation, false, true);
		}
	}
	SetActorRotation(FRotator(0, GetActorRotation().Yaw, 0));
	Release(EQPBodyHold::Seat, MOVE_Walking);
	ForEachComponent<UPrimitiveComponent>(true, [](UPrimitiveComponent* part) { part->CreatePhysicsState(); });
	UsePreferredCameraMode();
	UpdatePlayerVisibility();
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment))
		{
			equipment->DisableEquipment();
		}
	}
	TriggerBestUsableActorDelegate();
	UpdatePlayerStatus();
}

void AQPCharacterPlayer::OnRep_DrivenVehicle(AQPDriveablePawn* previous)
{
	AQPDriveablePawn* const vehicle = mDrivenVehicle;
	if (vehicle != previous)
	{
		StopDriving(previous);
	}
	if (vehicle)
	{
		StartDriving(vehicle);
	}
	else
	{
		// Applies the last received location, because the server sends it again only when the character moves.
		OnRep_ReplicatedBasedMovement();
		PostNetReceiveLocationAndRotation();
	}
}

void AQPCharacterPlayer::Client_EnterVehicleRefused_Implementation()
{
	mIsCurrentlyTryingToEnterVehicle = false;
}

void AQPCharacterPlayer::ReturnToSeatOfSave()
{
	AQPDriveablePawn* const seat = Exchange(mDrivenVehicle, nullptr);
	if (IsValid(seat) && IsAliveAndWell())
	{
		seat->DriverEnter(this);
	}
}
