#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "VarnholtLog.h"

// Entering hypertubes: at an entrance, on clients when the server reports an entry, and when a player returns to a saved trip

static TAutoConsoleVariable<float> EnterVelocityMultiplier(TEXT("p.PipeHyper.EnterVelocityMultiplier"), 1000.f,
	TEXT("ZRT: Minimum velocity the player will get when entering the hypertube, regardless of their current velocity. Setting "
		 "this value above 1 makes hypertube cannons possible. This value is a multiplier."),
	ECVF_Scalability);

bool UQPCharacterMovementComponent::EnterPipeHyper(AQPPipeHyperStart* start)
{
	UQPPipeConnectionComponentBase* const opening = start ? start->GetConnection0() : nullptr;
	if (!opening)
	{
		return false;
	}
	opening->UpdateClientCachedConnection();
	UQPPipeConnectionComponentBase* const entry = opening->GetConnection();
	return entry && Cast<IQPPipeHyperInterface>(entry->GetOwner()) &&
		   EnterPipeHyperDirect(entry, start->GetInitialMinSpeedFactor());
}

bool UQPCharacterMovementComponent::EnterPipeHyperDirect(UQPPipeConnectionComponentBase* connection, float minSpeedFactor)
{
	AQPCharacterPlayer* const player = GetPlayer();
	if (!connection || !player || !player->HasAuthority() || !player->IsAliveAndWell() || player->IsRagdolled() ||
		(connection == mPipeData.mConnectionToEjectThrough &&
			GetWorld()->GetTimeSeconds() - mPipeData.mLastEjectTime < mPipeData.mPipeEntranceImmunityTime))
	{
		return false;
	}
	if (IsInHyperPipe())
	{
		UE_LOG(LogQPCharacterMovement, Warning, TEXT("EnterPipeHyper called for a player already traveling in a hypertube"));
		return false;
	}
	constexpr float FirstFrame = 0.016f;
	const float least = minSpeedFactor * mPipeData.mMinPipeSpeed;
	const float most = least * EnterVelocityMultiplier.GetValueOnGameThread();
	const float inward = FMath::Max(0.f, -float(Velocity | connection->GetConnectorNormal()));
	const float speed = inward <= most ? FMath::Min(inward + least, most) : inward;
	if (!EnterPipeHyperInternal(connection, speed, 0, FirstFrame))
	{
		return false;
	}
	player->TellTravelStart(connection, mLastMoveTimeStamp, speed, 0, FirstFrame);
	return true;
}

void UQPCharacterMovementComponent::ResetPredictionData_Client()
{
	Super::ResetPredictionData_Client();
	mFirstTimeStamp = ClientPredictionData ? ClientPredictionData->CurrentTimeStamp : 0;
}

void UQPCharacterMovementComponent::ResetPredictionData_Server()
{
	Super::ResetPredictionData_Server();
	mLastMoveTimeStamp = 0;
	// Forgets which values were sent to the client, so that the next client that controls this character receives them, too.
	mToldPower.Reset();
	mToldTools.Reset();
	mStep.mPower = {};
	mStep.mTools = 0;
}

void UQPCharacterMovementComponent::ServerMove(const TArray<FCharacterMove>& moves)
{
	Super::ServerMove(moves);
	if (!moves.IsEmpty() && moves.Last().TimeStamp > mLastMoveTimeStamp)
	{
		mLastMoveTimeStamp = moves.Last().TimeStamp;
	}
}

void UQPCharacterMovementComponent::FollowIntoPipeHyper(UQPPipeConnectionComponentBase* connection, double lastMove,
	double serverTime, float velocity, float progress, float pendingTime)
{
	// Calculates how long the player has already been in the tube on the server.
	constexpr double LongestDelay = 10;
	double passed = 0;
	if (CharacterOwner->GetLocalRole() == ROLE_AutonomousProxy)
	{
		mPipeStartTimeStamp = GetPredictionData_Client()->CurrentTimeStamp;
		// `lastMove` is 0 if the server has not received a move since the player took control.
		passed = mPipeStartTimeStamp - FMath::Max(lastMove, mFirstTimeStamp);
	}
	else if (const AGameStateBase* const state = AQPGameState::Find(GetWorld()))
	{
		passed = state->GetServerWorldTimeSeconds() - serverTime;
	}
	SetMovementMode(MOVE_Falling);
	EnterPipeHyperInternal(connection, velocity, progress, pendingTime + float(FMath::Clamp(passed, 0., LongestDelay)));
}

bool UQPCharacterMovementComponent::EnterPipeHyperInternal(
	UQPPipeConnectionComponentBase* connection, float velocity, float progress, float pendingTime)
{
	AActor* const piece = connection ? connection->GetOwner() : nullptr;
	IQPPipeHyperInterface* const pipe = Cast<IQPPipeHyperInterface>(piece);
	AQPCharacterPlayer* const player = GetPlayer();
	FQPPipeHyperDynamicPipeData data;
	if (!pipe || pipe->OnPipeEnterReal(player, connection, data.Data, {}) != EPipeHyperEnterResult::PHER_Enter)
	{
		return false;
	}
	SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_PipeHyper));
	mPipeData.mTravelingPipeHyperReal = piece;
	mPipeData.mTravelingPipeHyperRealData = data;
	mPipeData.mPipeLengthReal = pipe->GetLengthAlongPipe(player, data.Data);
	mPipeData.mPipeTempMinSpeed = mPipeData.mMinPipeSpeed;
	float exitOffset = 0;
	const bool isAtBegin = pipe->GetConnectionToTransitThrough(player, data.Data, 0, exitOffset) == connection;
	mPipeData.mPipeProgressReal = isAtBegin ? progress : mPipeData.mPipeLengthReal - progress;
	mPipeData.mPipeVelocityReal = isAtBegin ? velocity : -velocity;
	mPipeData.mPendingSimulationTime = pendingTime;
	UpdatePlaceInPipe();
	mPipeData.mPipeProgressLast = mPipeData.mPipeProgressReal;
	mPipeData.mPipeVelocityLast = mPipeData.mPipeVelocityReal;
	mPipeData.mPipeLocationLast = mPipeData.mPipeLocationReal;
	mPipeData.mPipeDirectionLast = mPipeData.mPipeDirectionReal;
	mPipeData.mPipeDirection = mPipeData.mPipeDirectionReal;
	mPipeData.mPipeVelocity = mPipeData.mPipeVelocityReal;
	Velocity = mPipeData.mPipeDirectionReal * FMath::Abs(velocity);
	bJustTeleported = false;
	UpdatePendingJunctionInfo();
	return true;
}

void UQPCharacterMovementComponent::WaitInPipeHyper(const FPlayerPipeHyperData& trip)
{
	if (!Cast<IQPPipeHyperInterface>(trip.mTravelingPipeHyperReal.Get()) || !FMath::IsFinite(trip.mPipeProgressReal) ||
		!FMath::IsFinite(trip.mPipeVelocityReal))
	{
		return;
	}
	SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_PipeHyper));
	mPipeData.mTravelingPipeHyperReal = trip.mTravelingPipeHyperReal;
	mPipeData.mTravelingPipeHyperRealData = trip.mTravelingPipeHyperRealData;
	mPipeData.mPipeProgressReal = trip.mPipeProgressReal;
	mPipeData.mPipeVelocityReal = trip.mPipeVelocityReal;
}

void UQPCharacterMovementComponent::ResumePipeHyper()
{
	AQPCharacterPlayer* const player = GetPlayer();
	IQPPipeHyperInterface* const pipe = GetPipe();
	if (!player || !pipe)
	{
		return;
	}
	const FPlayerPipeHyperData trip = mPipeData;
	const FPipeHyperTravelData& data = trip.mTravelingPipeHyperRealData.Data;
	const float length = pipe->GetLengthAlongPipe(player, data);
	const bool isForward = trip.mPipeVelocityReal >= 0;
	const float progress = FMath::Clamp(isForward ? trip.mPipeProgressReal : length - trip.mPipeProgressReal, 0.f, length);
	const float speed = FMath::Abs(trip.mPipeVelocityReal);
	float exitOffset = 0;
	UQPPipeConnectionComponentBase* const entry =
		pipe->GetConnectionToTransitThrough(player, data, isForward ? 0 : length, exitOffset);
	pipe->OnPipeExitReal(player, data);
	SetMovementMode(MOVE_Falling);
	if (EnterPipeHyperInternal(entry, speed, progress, 0))
	{
		player->TellTravelStart(entry, mLastMoveTimeStamp, speed, progress, 0);
	}
}
