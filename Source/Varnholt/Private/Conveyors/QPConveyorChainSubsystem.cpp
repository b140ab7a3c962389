#include "Conveyors/QPConveyorChainSubsystem.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"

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

void AQPConveyorChainSubsystem::OnRep_ServerFactoryTickTime(double previous)
{
	// The first update does not tell the time between two updates.
	if (previous > 0.)
	{
		mServerFactoryTickDeltas[mNumServerTimesTold++ % NumDeltas] = float(mServerFactoryTickTime - previous);
	}
	const APlayerController* const controller = GetWorld()->GetFirstPlayerController();
	const UNetConnection* const connection = controller ? controller->GetNetConnection() : nullptr;
	mClientTickDebt = float((connection ? connection->AvgLag : 0.f) + mServerFactoryTickTime - mClientTime);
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
	mClientTime += step;
	return step;
}
