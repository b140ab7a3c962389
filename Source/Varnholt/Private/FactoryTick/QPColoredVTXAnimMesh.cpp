#include "FactoryTick/QPColoredVTXAnimMesh.h"

#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "Machines/QPBuildableFactory.h"
#include "Machines/QPProductionStatus.h"
#include "TimerManager.h"

namespace
{
	bool IsProducing(EProductionStatus status)
	{
		return status == EProductionStatus::IS_PRODUCING || status == EProductionStatus::IS_PRODUCING_WITH_CRYSTAL;
	}
	bool IsWaiting(EProductionStatus status)
	{
		return status == EProductionStatus::IS_STANDBY || status == EProductionStatus::IS_ERROR;
	}
}

void UQPColoredVTXAnimMeshInterface::BeginPlay()
{
	Super::BeginPlay();
	if (AQPBuildableFactory* const factory = GetOwner<AQPBuildableFactory>())
	{
		factory->mOnProductionStatusChanged.AddUObject(this, &UQPColoredVTXAnimMeshInterface::OnProductionStateChanged);
		factory->mOnCurrentPotentialChangedNative.AddUObject(this, &UQPColoredVTXAnimMeshInterface::OnCurrentPotentialChanged);
		OnProductionStateChanged(factory->GetCachedProductionState());
		OnCurrentPotentialChanged(factory->GetCurrentPotential());
	}
}

void UQPColoredVTXAnimMeshInterface::OnProductionStateChanged(EProductionStatus status)
{
	if (status == mCurrentProductionStatus)
	{
		return;
	}
	const EProductionStatus previous = Exchange(mCurrentProductionStatus, status);
	if (bHasStartupAnimation && IsProducing(status) && IsWaiting(previous) && IsPlayerNear())
	{
		PlayOnce(EVTXAnimState::Startup, mStartupSequenceID, mDefaultStartupAnimDuration);
	}
	else if (bHasEndAnimation && IsWaiting(status) && IsProducing(previous) && IsPlayerNear())
	{
		PlayOnce(EVTXAnimState::Shutdown, mShutdownSequenceID, mDefaultStopAnimDuration);
	}
	else if (!IsProducing(status))
	{
		StopAnimation();
	}
	else if (!IsProducing(previous))
	{
		StartProductionAnimation();
	}
}

void UQPColoredVTXAnimMeshInterface::OnCurrentPotentialChanged(float potential)
{
	SetCustomPrimitiveDataFloat(mCurrentPotentialID, potential < 0.75f ? 0.5f : potential > 1.5f ? 2.f : 1.f);
}

bool UQPColoredVTXAnimMeshInterface::IsPlayerNear() const
{
	const APlayerController* const player = GetWorld()->GetFirstPlayerController();
	const APawn* const pawn = player ? player->GetPawnOrSpectator() : nullptr;
	return pawn && FVector::Dist(pawn->GetActorLocation(), GetOwner()->GetActorLocation()) < mMinimumRangeForStartupAnimation;
}

void UQPColoredVTXAnimMeshInterface::PlayOnce(EVTXAnimState state, int32 sequence, float duration)
{
	LeaveSequence();
	mCurrentSequence = sequence;
	StartSequence(duration);
	TellMaterial(state, GetNow());
	GetWorld()->GetTimerManager().SetTimer(
		mSequenceTimerHandle, this, &UQPColoredVTXAnimMeshInterface::OnPlayedOnce, FMath::Max(duration, UE_KINDA_SMALL_NUMBER));
}

void UQPColoredVTXAnimMeshInterface::OnPlayedOnce()
{
	if (mCurrentAnimState == EVTXAnimState::Startup)
	{
		StartProductionAnimation();
	}
	else
	{
		StopAnimation();
	}
}

void UQPColoredVTXAnimMeshInterface::StartProductionAnimation()
{
	GetWorld()->GetTimerManager().ClearTimer(mSequenceTimerHandle);
	// Continues at the position where the animation was stopped. After a shutdown animation, begins from the start instead.
	const float position = mCurrentAnimState == EVTXAnimState::Stopped && !bHasEndAnimation ? GetPosition() : 0.f;
	LeaveSequence();
	mCurrentSequence = mProductionSequenceID;
	StartSequence(SequenceLengths.IsValidIndex(mCurrentSequence) ? SequenceLengths[mCurrentSequence] : 0.f, position);
	TellMaterial(EVTXAnimState::Production, GetNow() - position);
}

void UQPColoredVTXAnimMeshInterface::StopAnimation()
{
	GetWorld()->GetTimerManager().ClearTimer(mSequenceTimerHandle);
	StopSequence();
	mCurrentSequence = INDEX_NONE;
	TellMaterial(EVTXAnimState::Stopped, bHasEndAnimation ? GetNow() : GetPosition());
}

void UQPColoredVTXAnimMeshInterface::TellMaterial(EVTXAnimState state, float timeOffset)
{
	mCurrentAnimState = state;
	SetCustomPrimitiveDataFloat(mTimeOffsetPrimitiveID, timeOffset);
	SetCustomPrimitiveDataFloat(mProductionStateID, float(state));
}

float UQPColoredVTXAnimMeshInterface::GetEffectInterval(float distanceRatio) const
{
	// The significance range has four rings. The interval is 1/45 s in the nearest, and 2 s in the farthest.
	return 1.f / (60.f - float(FMath::CeilToInt(distanceRatio * 4.f)) * 14.875f);
}

void UQPColoredVTXAnimMeshInterface::ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const
{
	const UQPAnimationTimeLineObject* const timeLine =
		mAnimationTimelineDataCDO.IsValidIndex(mCurrentSequence) ? mAnimationTimelineDataCDO[mCurrentSequence] : nullptr;
	if (timeLine)
	{
		for (const UQPNotifyBase* const entry : timeLine->mTimelineData)
		{
			function(entry);
		}
	}
}
