#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "GameFramework/CheatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "PlayerFlight.h"
#include "PlayerTubes.h"

// Free flight is allowed by the player's game rules, or by cheats. The player's computer starts and ends it immediately and tells the
// server, which checks the permission.

bool AQPCharacterPlayer::IsFlyingToggleable() const
{
	const AQPPlayerState* const player = GetControllingPlayerState();
	return player && player->GetPlayerRules().FlightMode;
}

bool AQPCharacterPlayer::FFlight::MayFly() const
{
	const AQPPlayerController* const controller = mPlayer.GetQPPlayerController();
	const AQPPlayerState* const player = mPlayer.GetControllingPlayerState();
	// Checks IsServerAdmin, too, because the cheat manager may still exist for a moment after the player has lost the admin rights.
	return mPlayer.IsFlyingToggleable() || (player && player->IsServerAdmin() && controller && controller->CheatManager);
}

void AQPCharacterPlayer::UpdateFlyingIsToggleable()
{
	if (!mFlight->MayFly() && GetCharacterMovement()->bCheatFlying)
	{
		ClientCheatWalk();
		// Ends the flight on the server, too, because a modified client may ignore ClientCheatWalk.
		mFlight->Stop();
	}
}

void AQPCharacterPlayer::Cheat_ToggleFly()
{
	if (IsFlyingToggleable() && !IsPlayingIntroSequence())
	{
		GetCharacterMovement()->IsFlying() ? ClientCheatWalk() : ClientCheatFly();
	}
}

void AQPCharacterPlayer::ClientCheatFly_Implementation()
{
	mFlight->Start();
	if (!HasAuthority())
	{
		Server_CheatFly();
	}
}

void AQPCharacterPlayer::ClientCheatWalk_Implementation()
{
	mFlight->Stop();
	if (!HasAuthority())
	{
		Server_CheatWalk();
	}
}

void AQPCharacterPlayer::Server_CheatFly_Implementation()
{
	if (mFlight->MayFly())
	{
		mFlight->Start();
	}
}

void AQPCharacterPlayer::Server_CheatWalk_Implementation()
{
	mFlight->Stop();
}

void AQPCharacterPlayer::FFlight::Start()
{
	UQPCharacterMovementComponent* const movement = mPlayer.GetQPMovementComponent();
	const ECustomMovementMode custom = ECustomMovementMode(movement->CustomMovementMode);
	if (custom != ECustomMovementMode::CMM_PipeHyper && custom != ECustomMovementMode::CMM_Cinematic)
	{
		mPlayer.SetActorEnableCollision(!movement->bCheatGhost);
		movement->bCheatFlying = true;
		movement->SetMovementMode(MOVE_Flying);
	}
}

void AQPCharacterPlayer::FFlight::Forget()
{
	UCharacterMovementComponent* const movement = mPlayer.GetCharacterMovement();
	if (movement->bCheatFlying)
	{
		mPlayer.SetActorEnableCollision(true);
		movement->bCheatFlying = false;
		movement->bCheatGhost = false;
	}
}

void AQPCharacterPlayer::FFlight::Stop()
{
	Forget();
	UCharacterMovementComponent* const movement = mPlayer.GetCharacterMovement();
	if (movement->IsFlying())
	{
		// Removes the upward speed from the jump key, because the player could die from the higher fall.
		movement->Velocity.Z = 0;
		movement->SetMovementMode(MOVE_Falling);
	}
}

bool AQPCharacterPlayer::SetPlayerFlyingOnSpawn()
{
	const bool isFlying = mIsCheatFlyingSaved && mFlight->MayFly();
	if (isFlying)
	{
		mFlight->Start();
	}
	return isFlying;
}

void AQPCharacterPlayer::UpdateMovementModeOnRespawn(bool isRespawning)
{
	// A seated player has no movement of its own, because the seat moves the character.
	const bool isSeated = GetAttachParentActor() != nullptr;
	if (isRespawning)
	{
		mTubes->RememberTrip();
		GetCharacterMovement()->DisableMovement();
	}
	else if (!isSeated && !SetPlayerFlyingOnSpawn() && GetCharacterMovement()->MovementMode == MOVE_None)
	{
		GetCharacterMovement()->SetDefaultMovementMode();
		mTubes->ResumeTrip();
	}
}
