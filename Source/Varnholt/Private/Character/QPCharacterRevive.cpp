#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "PlayerRevival.h"
#include "TimerManager.h"

// The reviver's computer counts the time, and then calls the server. The computer of the dead player also counts, for display only.

void AQPCharacterPlayer::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	out_useState.SetUseState(!IsAliveAndWell() && !GetTearOff() ? UQPUseState_ReviveValid::StaticClass()
																: UQPUseState_ReviveInvalid_PlayerNotDead::StaticClass());
}

void AQPCharacterPlayer::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	UQPBlueprintFunctionLibrary::ShowOutline(GetMesh3P(), EOutlineColor::OC_USABLE);
	if (IsValid(mHelmetMesh.Get()))
	{
		UQPBlueprintFunctionLibrary::ShowOutline(mHelmetMesh, EOutlineColor::OC_USABLE);
	}
}

void AQPCharacterPlayer::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	IQPUseableInterface::Execute_OnUseStop(this, byCharacter, state);
	UQPBlueprintFunctionLibrary::HideOutline(GetMesh3P());
	if (IsValid(mHelmetMesh.Get()))
	{
		UQPBlueprintFunctionLibrary::HideOutline(mHelmetMesh);
	}
}

FText AQPCharacterPlayer::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	if (GetWorldTimerManager().IsTimerActive(mRevival->mTimer))
	{
		return FText::FromString(TEXT("Reviving..."));
	}
	return state.State == UQPUseState_ReviveValid::StaticClass()
			   ? FText::Format(FText::FromStringTable(TEXT("Player_UI"), TEXT("Player/LookAtDescription/Revive")),
					 byCharacter->GetUseKeyName())
			   : FText();
}

void AQPCharacterPlayer::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (state.State != UQPUseState_ReviveValid::StaticClass() || !IsValid(byCharacter))
	{
		return;
	}
	if (byCharacter->IsLocallyControlled())
	{
		mReviver = byCharacter;
		byCharacter->mPlayerToRevive = this;
		byCharacter->mOnReviveStarted.Broadcast(true);
		mRevival->StartTimer();
	}
	Client_ReviveStarted();
}

void AQPCharacterPlayer::OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	Client_ReviveEnded();
	if (IsValid(byCharacter) && byCharacter->IsLocallyControlled())
	{
		mRevival->BreakOff();
	}
}

void AQPCharacterPlayer::FRevival::BreakOff()
{
	AQPCharacterPlayer* const reviver = Exchange(mPlayer.mReviver, nullptr);
	if (StopTimer() && IsValid(reviver))
	{
		reviver->mPlayerToRevive = nullptr;
		reviver->mOnReviveEnded.Broadcast(false);
	}
}

void AQPCharacterPlayer::Client_ReviveStarted_Implementation()
{
	if (IsLocallyControlled())
	{
		mRevival->StartTimer();
		mOnReviveStarted.Broadcast(false);
	}
}

void AQPCharacterPlayer::Client_ReviveEnded_Implementation()
{
	if (IsLocallyControlled() && mRevival->StopTimer())
	{
		mOnReviveEnded.Broadcast(false);
	}
}

void AQPCharacterPlayer::FRevival::StartTimer()
{
	mPlayer.GetWorldTimerManager().SetTimer(mTimer, FTimerDelegate::CreateWeakLambda(&mPlayer, [this] { Complete(); }),
		FMath::Max(mPlayer.mReviveDuration, UE_KINDA_SMALL_NUMBER), false);
}

bool AQPCharacterPlayer::FRevival::StopTimer()
{
	const bool wasRunning = mPlayer.GetWorldTimerManager().IsTimerActive(mTimer);
	mPlayer.GetWorldTimerManager().ClearTimer(mTimer);
	return wasRunning;
}

float AQPCharacterPlayer::GetReviveProgress() const
{
	const FTimerManager& timers = GetWorldTimerManager();
	return timers.IsTimerActive(mRevival->mTimer)
			   ? FMath::Clamp(timers.GetTimerElapsed(mRevival->mTimer) / mReviveDuration, 0.f, 1.f)
			   : 0.f;
}

void AQPCharacterPlayer::FRevival::Complete()
{
	mPlayer.mOnReviveEnded.Broadcast(true);
	AQPCharacterPlayer* const reviver = Exchange(mPlayer.mReviver, nullptr);
	if (IsValid(reviver) && reviver->IsLocallyControlled())
	{
		reviver->Server_RevivePlayer(&mPlayer);
		reviver->mOnReviveEnded.Broadcast(true);
		reviver->mPlayerToRevive = nullptr;
	}
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_RevivePlayer).OnAnyPlayer();
void AQPCharacterPlayer::Server_RevivePlayer_Implementation(AQPCharacterPlayer* playerToRevive)
{
	if (IsAliveAndWell() && CanReach(playerToRevive) && !playerToRevive->IsAliveAndWell() && !playerToRevive->GetTearOff())
	{
		playerToRevive->mRevival->ReviveWith(&UQPHealthComponent::ResetHealthFromDeath);
	}
}

void AQPCharacterPlayer::RevivePlayerWithFullHealth()
{
	if (HasAuthority() && !IsAliveAndWell())
	{
		mRevival->ReviveWith(&UQPHealthComponent::ResetHealth);
	}
}

void AQPCharacterPlayer::FRevival::ReviveWith(void (UQPHealthComponent::*reset)())
{
	(mPlayer.mHealthComponent->*reset)();
	mPlayer.RagdollCharacter(false);
	mPlayer.UpdatePlayerStatus();
	AQPPlayerController* const player = mPlayer.GetController<AQPPlayerController>();
	if (player && !player->IsLocalController())
	{
		player->OnControlledCharacterRevived(&mPlayer);
	}
	mPlayer.Client_Revived();
}

void AQPCharacterPlayer::Client_Revived_Implementation()
{
	AQPPlayerController* const player = GetController<AQPPlayerController>();
	if (player && player->GetPawn() == this)
	{
		player->OnControlledCharacterRevived(this);
	}
	mOnReviveEnded.Broadcast(true);
}
