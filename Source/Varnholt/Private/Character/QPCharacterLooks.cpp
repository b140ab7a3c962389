#include "AkGameplayStatics.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Components/LightComponent.h"
#include "Components/WidgetComponent.h"
#include "Engine/World.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/SpringArmComponent.h"
#include "Interface/QPPlayerNameTagWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"
#include "TimerManager.h"
#include "Vehicles/QPDriveablePawn.h"

// Name, colors and visibility. The character caches name and customization for the time after its player has left.

void AQPCharacterPlayer::OnPlayerStateChanged(APlayerState* newPlayerState, APlayerState* oldPlayerState)
{
	Super::OnPlayerStateChanged(newPlayerState, oldPlayerState);
	if (AQPPlayerState* const before = Cast<AQPPlayerState>(oldPlayerState))
	{
		before->mOnPlayerCustomizationDataChanged.RemoveAll(this);
	}
	if (AQPPlayerState* const player = Cast<AQPPlayerState>(newPlayerState))
	{
		player->mOnPlayerCustomizationDataChanged.AddUniqueDynamic(this, &AQPCharacterPlayer::OnPlayerCustomizationDataChanged);
		UpdatePlayerCustomizationData();
	}
	UpdatePlayerStatus();
}

/** Pauses the boom boxes in the slot when their player leaves, and resumes them when the player returns. */
static void PauseMusic(const UQPInventoryComponentEquipment& slot, bool isPaused)
{
	for (int32 index = 0; index < slot.GetSizeLinear(); ++index)
	{
		const AQPEquipmentBoomBox* const box = Cast<AQPEquipmentBoomBox>(slot.GetStackEquipmentActorAtIdx(index));
		if (box && IsValid(box->GetBoomBoxPlayer()))
		{
			box->GetBoomBoxPlayer()->SetPlaybackAllowedByEquipStatus(!isPaused);
		}
	}
}

void AQPCharacterPlayer::UpdatePlayerStatus()
{
	// Name tag and map marker do not exist before BeginPlay.
	if (!HasActorBegunPlay())
	{
		return;
	}
	const bool isOnline = GetControllingPlayerState() != nullptr;
	if (mIsOnline != isOnline)
	{
		mIsOnline = isOnline;
		// Other pawns pass through a character that no player controls.
		GetCapsuleComponent()->SetCollisionResponseToChannel(
			ECC_Pawn, isOnline || IsCinematicControlled() ? ECR_Block : ECR_Ignore);
		if (HasAuthority())
		{
			PauseMusic(*mArmsEquipmentSlot, !isOnline);
		}
		UpdatePlayerNameTagLocation();
	}
	UpdatePlayerNameWidget();
	UpdateRepresentation();
	UpdateEquipmentVisibility();
}

void AQPCharacterPlayer::UpdatePlayerNameWidget()
{
	const AQPPlayerState* const player = GetControllingPlayerState();
	if (player && HasAuthority())
	{
		mCachedPlayerName = player->GetPlayerName();
	}
	const bool isHidden = IsCinematicControlled() ? !mCinematicPlayerSettings.bShowNameTag : player && IsLocallyControlled();
	mPlayerNameWidgetComponent->SetVisibility(!isHidden);
	if (isHidden || GetNetMode() == NM_DedicatedServer || !mPlayerNameWidgetComponent->GetWidgetClass())
	{
		return;
	}
	UQPPlayerNameTagWidget* const tag = Cast<UQPPlayerNameTagWidget>(mPlayerNameWidgetComponent->GetUserWidgetObject());
	if (!tag)
	{
		// The widget component creates the widget later. Tries again in the next tick.
		FTimerManager& timers = GetWorldTimerManager();
		timers.ClearTimer(mNameTagTimerHandle);
		mNameTagTimerHandle = timers.SetTimerForNextTick(this, &AQPCharacterPlayer::UpdatePlayerNameWidget);
		return;
	}
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(this);
	const bool hasCheckmark = player && unlocks && unlocks->DoesPlayerHaveCheckmarkUnlocked(player->GetPlayerName());
	tag->UpdatePlayerData(GetShownName(), GetShownColor(), player != nullptr, hasCheckmark);
}

FString AQPCharacterPlayer::GetShownName() const
{
	if (const AQPPlayerState* const player = GetControllingPlayerState())
	{
		return player->GetPlayerName();
	}
	return mCachedPlayerName.IsEmpty() ? UQPPlayerSettings::Get()->mNoCachedPlayerName.ToString() : mCachedPlayerName;
}

FLinearColor AQPCharacterPlayer::GetShownColor() const
{
	const AQPPlayerState* const player = GetControllingPlayerState();
	return player ? player->GetNametagColor() : UQPPlayerSettings::Get()->mOfflinePlayerColor;
}

void AQPCharacterPlayer::UpdatePlayerCustomizationData()
{
	// The server and the player's own computer copy the data. Other clients receive the copy from the server.
	const AQPPlayerState* const player = GetControllingPlayerState();
	if (player && (HasAuthority() || IsLocallyControlled()))
	{
		mCachedPlayerCustomizationData = player->GetPlayerCustomizationData();
	}
	else if (HasAuthority() && !mCachedPlayerCustomizationData.HelmetCustomizationDesc)
	{
		SetupDefaultPlayerCustomizationData();
	}
	ApplyPlayerCustomizationData(mCachedPlayerCustomizationData);
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment))
		{
			equipment->ApplyPlayerCustomizationData(mCachedPlayerCustomizationData);
		}
	}
}

void AQPCharacterPlayer::SetupDefaultPlayerCustomizationData()
{
	mCachedPlayerCustomizationData = mDefaultPlayerCustomization;
	const AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode();
	const AQPPlayerState* const player = gameMode ? Cast<AQPPlayerState>(gameMode->PlayerStateClass.GetDefaultObject()) : nullptr;
	if (player && !mCachedPlayerCustomizationData.HelmetCustomizationDesc)
	{
		mCachedPlayerCustomizationData = player->GetPlayerCustomizationData();
	}
}

void AQPCharacterPlayer::SetPlayerVisibility(bool visible)
{
	if (mIsPlayerVisible != visible)
	{
		mIsPlayerVisible = visible;
		UpdatePlayerVisibility();
	}
}

bool AQPCharacterPlayer::ShouldShowPlayer_Implementation() const
{
	return mIsPlayerVisible && !IsInPortal() && (!IsDrivingVehicle() || mDrivenVehicle->IsDriverVisible());
}

void AQPCharacterPlayer::UpdatePlayerVisibility_Implementation()
{
	SetActorHiddenInGame(!ShouldShowPlayer());
}

void AQPCharacterPlayer::SetActorHiddenInGame(bool hidden)
{
	Super::SetActorHiddenInGame(hidden);
	UpdateEquipmentVisibility();
}

// Flashlight: in first person it shines from the camera, otherwise from the third-person body.

void AQPCharacterPlayer::HandleFlashlightToggle()
{
	const AQPPlayerController* const controller = GetQPPlayerController();
	if (mIsFlashlightOn || !controller || !controller->GetDisabledInputGate().mFlashLight)
	{
		ToggleFlashlight();
		NotifyOnToggleFlashlight();
	}
}

void AQPCharacterPlayer::ToggleFlashlight()
{
	HasAuthority() ? Server_SetFlashlightState_Implementation(!mIsFlashlightOn) : Server_SetFlashlightState(!mIsFlashlightOn);
}

void AQPCharacterPlayer::Server_SetFlashlightState_Implementation(bool isFlashlightOn)
{
	mIsFlashlightOn = isFlashlightOn;
}

void AQPCharacterPlayer::TickFlashlight()
{
	// Length of the spring arm below which the camera is inside the head, in cm.
	constexpr float HeadSize = 50.f;
	const bool isAtEyes = IsFirstPerson() && mSpringArmComponent->TargetArmLength < HeadSize;
	if (mFirstPersonFlashlight)
	{
		mFirstPersonFlashlight->SetVisibility(mIsFlashlightOn && isAtEyes);
	}
	if (mThirdPersonFlashlight)
	{
		mThirdPersonFlashlight->SetVisibility(mIsFlashlightOn && !isAtEyes, true);
	}
}

// Wind noise while falling fast

void AQPCharacterPlayer::UpdateWindAudio()
{
	constexpr double AudibleSpeed = 1000.;
	const double speed = FMath::Abs(GetVelocity().Z);
	const bool isFalling = IsAliveAndWell() && GetCharacterMovement()->IsFalling() && speed > AudibleSpeed;
	if (isFalling && mIsWindPlaying)
	{
		UAkGameplayStatics::SetRTPCValue(nullptr, float(FMath::Clamp(speed * 1.5, 0., 3500.)), 0, this, TEXT("MoveWindSpeed"));
	}
	else if (isFalling != mIsWindPlaying)
	{
		mIsWindPlaying = isFalling;
		isFalling ? StartPlayingWindAudio() : StopPlayingWindAudio();
	}
}
