#include "Conveyors/QPConveyorChainSubsystem.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"

/** Seconds after which the server's time starts again at 0. A float has steps of less than 4 ms until then, but of 0.25 s after a month. */
static constexpr double Period = 65536.;

AQPConveyorChainSubsystem* AQPConveyorChainSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const gameState = AQPGameState::Find(world);
	return gameState ? gameState->GetConveyorChainSubsystem() : nullptr;
}

void AQPConveyorChainSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPConveyorChainSubsystem, mServerFactoryTickTime);
}

void AQPConveyorChainSubsystem::AddServerTickTime(float seconds)
{
	mServerTime = FMath::Fmod(mServerTime + seconds, Period);
	mServerFactoryTickTime = float(mServerTime);
}

float AQPConveyorChainSubsystem::GetSecondsBetween(double from, double to)
{
	const double seconds = to - from;
	return float(seconds - Period * FMath::RoundToDouble(seconds / Period));
}

void AQPConveyorChainSubsystem::OnRep_ServerFactoryTickTime(float previous)
{
	// The first update tells nothing about the time between two updates.
	mServerFactoryTickDeltas[mNumServerTimesTold++ % NumDeltas] =
		previous > 0.f ? GetSecondsBetween(previous, mServerFactoryTickTime) : 0.f;
	const APlayerController* const controller = GetWorld()->GetFirstPlayerController();
	const UNetConnection* const connection = controller ? controller->GetNetConnection() : nullptr;
	mClientTickDebt = (connection ? connection->AvgLag : 0.f) + GetSecondsBetween(mClientTime, mServerFactoryTickTime);
	mIsFrameInDebt = false;
}

float AQPConveyorChainSubsystem::GetAverageServerTickDeltaTime() const
{
	const int32 count = FMath::Min(mNumServerTimesTold, NumDeltas);
	float sum = 0.f;
	for (int32 index = 0; index < count; ++index)
	{
		sum += mServerFactoryTickDeltas[index];
	}
	return count ? sum / float(count) : 0.f;
}

float AQPConveyorChainSubsystem::GetAndConsumeClientTimeDebt(float dt)
{
	constexpr float Tolerated = 0.1f;
	if (FMath::Abs(mClientTickDebt) < Tolerated)
	{
		return 0.f;
	}
	const float correction = mClientTickDebt > 0.f ? FMath::Min(2.f * dt, mClientTickDebt) : -dt;
	mClientTickDebt -= correction;
	return correction;
}

float AQPConveyorChainSubsystem::AdvanceClientTime(float dt, bool hasChains)
{
	// A frame consists of one or more steps of `dt` seconds. The client's time reaches mServerFactoryTickTime at the end of the frame.
	const float frame = dt * float(AQPBuildableSubsystem::GetLastSubStepIteration() + 1);
	if (mClientTime == 0. && hasChains)
	{
		mClientTime = mServerFactoryTickTime - frame;
		mClientTickDebt = 0.f;
	}
	else if (!mIsFrameInDebt)
	{
		mClientTickDebt -= frame;
	}
	mIsFrameInDebt = true;
	if (mClientTime == 0. || IsUnusuallyLargeTickDelta())
	{
		return 0.f;
	}
	const float step = dt + GetAndConsumeClientTimeDebt(dt);
	mClientTime = FMath::Fmod(mClientTime + step, Period);
	return step;
}
