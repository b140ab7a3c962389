// What everybody hears of a player's trip through tubes, and which exits the player chooses.

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Framework/QPGameState.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Player/QPServerCall.h"

float AQPCharacterPlayer::GetTotalHyperTubeTravelDistance() const
{
	return GetQPMovementComponent()->GetTotalTravelDistanceReal();
}

void AQPCharacterPlayer::TellTravelStart(
	UQPPipeConnectionComponentBase* connection, double lastMove, float velocity, float progress, float pendingTime)
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	Client_HyperTubeStart(
		connection, lastMove, state ? float(state->GetServerWorldTimeSeconds()) : 0, velocity, progress, pendingTime);
}

void AQPCharacterPlayer::Client_HyperTubeStart_Implementation(UQPPipeConnectionComponentBase* connection, double lastMove,
	float serverTime, float velocity, float progress, float pendingTime)
{
	if (!HasAuthority() && connection)
	{
		GetQPMovementComponent()->FollowIntoPipeHyper(connection, lastMove, serverTime, velocity, progress, pendingTime);
	}
}

void AQPCharacterPlayer::RememberTrip()
{
	// Who comes back stands still for a moment, wherever that is.
	if (GetCharacterMovement()->MovementMode != MOVE_None)
	{
		mSavedTrip = GetQPMovementComponent()->GetPipeHyperDataRef();
	}
}

void AQPCharacterPlayer::ResumeTrip()
{
	if (HasAuthority())
	{
		GetQPMovementComponent()->WaitInPipeHyper(mSavedTrip);
		GetQPMovementComponent()->ResumePipeHyper();
	}
}

// Junctions.

FQPPendingHyperJunctionInfo AQPCharacterPlayer::GetPendingHyperJunctionInfo() const
{
	return GetQPMovementComponent()->GetPendingHyperJunction();
}

void AQPCharacterPlayer::OnPendingJunctionFound(const FQPPendingHyperJunctionInfo& info)
{
	mOnPendingJunctionStateChanged.Broadcast(info);
	UQPPipeConnectionComponentBase* const entry = info.mConnectionEnteredThrough;
	UQPPipeConnectionComponentBase* const exit = info.mJunction ? info.mJunction->GetDefaultOutputConnection(entry) : nullptr;
	// A choice that was made stays.
	if (HasAuthority() && exit && mPendingHyperJunctionOutputConnection.ConnectionEnteredThrough != entry)
	{
		ChooseJunctionExit(entry, exit);
	}
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_UpdateHyperJunctionOutputConnection).FromAfar();
void AQPCharacterPlayer::Server_UpdateHyperJunctionOutputConnection_Implementation(
	UQPPipeConnectionComponentBase* connectionEnteredThrough, UQPPipeConnectionComponentBase* connectionPicked)
{
	// Either may just have been taken down.
	UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	movement->UpdatePendingJunctionInfo();
	const AActor* const junction = movement->GetPendingHyperJunction().mJunction;
	if (connectionEnteredThrough && connectionPicked && junction && connectionEnteredThrough->GetOwner() == junction)
	{
		ChooseJunctionExit(connectionEnteredThrough, connectionPicked);
	}
}

void AQPCharacterPlayer::ChooseJunctionExit(UQPPipeConnectionComponentBase* entry, UQPPipeConnectionComponentBase* exit)
{
	mPendingHyperJunctionOutputConnection = {entry, exit};
	OnRep_PendingHyperJunctionOutputConnection();
}

void AQPCharacterPlayer::OnRep_PendingHyperJunctionOutputConnection()
{
	constexpr int32 MostChoices = 64;
	mPendingHyperJunctionOutputConnectionHistory.Add(mPendingHyperJunctionOutputConnection);
	mOnPendingJunctionOutputChanged.Broadcast(mPendingHyperJunctionOutputConnection);
	if (mPendingHyperJunctionOutputConnectionHistory.Num() >= MostChoices)
	{
		mPendingHyperJunctionOutputConnectionHistory.RemoveAt(0, MostChoices / 2);
	}
}

UQPPipeConnectionComponentBase* AQPCharacterPlayer::GetHyperTubeJunctionOutputConnectionFromHistory(
	UQPPipeConnectionComponentBase* connectionEnteredThrough) const
{
	const int32 last =
		mPendingHyperJunctionOutputConnectionHistory.FindLastByPredicate([=](const FQPPipeHyperConnectionHistoryEntry& entry)
			{ return entry.ConnectionEnteredThrough == connectionEnteredThrough; });
	return last == INDEX_NONE ? nullptr : mPendingHyperJunctionOutputConnectionHistory[last].PickedOutputConnection.Get();
}
