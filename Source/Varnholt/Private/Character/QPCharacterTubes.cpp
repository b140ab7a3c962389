// Start of a trip on the server and all clients, and the exits that the player chooses at junctions

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Framework/QPGameState.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Player/QPServerCall.h"
#include "PlayerTubes.h"

float AQPCharacterPlayer::GetTotalHyperTubeTravelDistance() const
{
	return GetQPMovementComponent()->GetTotalTravelDistanceReal();
}

void AQPCharacterPlayer::TellTravelStart(
	UQPPipeConnectionComponentBase* connection, double lastMove, float velocity, float progress, float pendingTime)
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	Client_HyperTubeStart(connection, lastMove, state ? state->GetServerWorldTimeSeconds() : 0, velocity, progress, pendingTime);
}

void AQPCharacterPlayer::Client_HyperTubeStart_Implementation(UQPPipeConnectionComponentBase* connection, double lastMove,
	double serverTime, float velocity, float progress, float pendingTime)
{
	if (!HasAuthority() && connection)
	{
		GetQPMovementComponent()->FollowIntoPipeHyper(connection, lastMove, serverTime, velocity, progress, pendingTime);
	}
}

void AQPCharacterPlayer::FTubes::RememberTrip()
{
	// Does nothing during a respawn, when there is no movement mode. This keeps the trip that was stored before.
	const UQPCharacterMovementComponent& movement = *mPlayer.GetQPMovementComponent();
	if (movement.MovementMode != MOVE_None)
	{
		mPlayer.mSavedTrip = movement.GetPipeHyperDataRef();
	}
}

void AQPCharacterPlayer::FTubes::ResumeTrip()
{
	if (mPlayer.HasAuthority())
	{
		mPlayer.GetQPMovementComponent()->WaitInPipeHyper(mPlayer.mSavedTrip);
		mPlayer.GetQPMovementComponent()->ResumePipeHyper();
	}
}

FQPPendingHyperJunctionInfo AQPCharacterPlayer::GetPendingHyperJunctionInfo() const
{
	return GetQPMovementComponent()->GetPendingHyperJunction();
}

void AQPCharacterPlayer::OnPendingJunctionFound(const FQPPendingHyperJunctionInfo& info)
{
	mOnPendingJunctionStateChanged.Broadcast(info);
	UQPPipeConnectionComponentBase* const entry = info.mConnectionEnteredThrough;
	if (!HasAuthority() || !info.mJunction)
	{
		return;
	}
	// Uses the exit that the player once chose for this entry, or else the junction's current default exit.
	UQPPipeConnectionComponentBase* const picked = mTubes->FindPickedExit(entry);
	UQPPipeConnectionComponentBase* const exit = picked ? picked : info.mJunction->GetDefaultOutputConnection(entry);
	const FQPPipeHyperConnectionHistoryEntry& last = mPendingHyperJunctionOutputConnection;
	if (exit && (last.ConnectionEnteredThrough != entry || last.PickedOutputConnection != exit))
	{
		mTubes->ChooseExit(entry, exit, picked != nullptr);
	}
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_UpdateHyperJunctionOutputConnection).FromAfar();
void AQPCharacterPlayer::Server_UpdateHyperJunctionOutputConnection_Implementation(
	UQPPipeConnectionComponentBase* connectionEnteredThrough, UQPPipeConnectionComponentBase* connectionPicked)
{
	// Updates the junction first, because the entry or the exit may have just been dismantled.
	UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	movement->UpdatePendingJunctionInfo();
	const AActor* const junction = movement->GetPendingHyperJunction().mJunction;
	if (connectionEnteredThrough && connectionPicked && junction && connectionEnteredThrough->GetOwner() == junction)
	{
		mTubes->ChooseExit(connectionEnteredThrough, connectionPicked, true);
	}
}

void AQPCharacterPlayer::FTubes::ChooseExit(
	UQPPipeConnectionComponentBase* entry, UQPPipeConnectionComponentBase* exit, bool isPicked)
{
	mPlayer.mPendingHyperJunctionOutputConnection = {entry, exit};
	RememberChoice(isPicked);
}

UQPPipeConnectionComponentBase* AQPCharacterPlayer::FTubes::FindPickedExit(const UQPPipeConnectionComponentBase* entry) const
{
	const int32 last =
		mChoices.FindLastByPredicate([=](const FChoice& choice) { return choice.IsPicked && choice.Entry == entry; });
	return last == INDEX_NONE ? nullptr : mChoices[last].Exit.Get();
}

void AQPCharacterPlayer::OnRep_PendingHyperJunctionOutputConnection()
{
	mTubes->RememberChoice();
}

void AQPCharacterPlayer::FTubes::RememberChoice(bool isPicked)
{
	constexpr int32 MostChoices = 64;
	const FQPPipeHyperConnectionHistoryEntry& choice = mPlayer.mPendingHyperJunctionOutputConnection;
	mChoices.Add({choice.ConnectionEnteredThrough.Get(), choice.PickedOutputConnection.Get(), isPicked});
	mPlayer.mOnPendingJunctionOutputChanged.Broadcast(choice);
	if (mChoices.Num() >= MostChoices)
	{
		mChoices.RemoveAt(0, MostChoices / 2);
	}
}

UQPPipeConnectionComponentBase* AQPCharacterPlayer::GetHyperTubeJunctionOutputConnectionFromHistory(
	UQPPipeConnectionComponentBase* connectionEnteredThrough) const
{
	const int32 last = mTubes->mChoices.FindLastByPredicate(
		[=](const FTubes::FChoice& choice) { return choice.Entry == connectionEnteredThrough; });
	return last == INDEX_NONE ? nullptr : mTubes->mChoices[last].Exit.Get();
}
