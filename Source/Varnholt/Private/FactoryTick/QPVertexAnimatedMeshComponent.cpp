#include "FactoryTick/QPVertexAnimatedMeshComponent.h"

#include "Engine/World.h"
#include "Machines/QPBuildableFactory.h"
#include "Machines/QPProductionStatus.h"
#include "TimerManager.h"

using EState = EVTXAnimProductionStatus;

UQPVertexAnimatedMeshComponent::UQPVertexAnimatedMeshComponent()
{
	// Much higher than for other meshes, because distant machines would otherwise seem to stand still.
	WorldPositionOffsetDisableDistance = 100000;
}

void UQPVertexAnimatedMeshComponent::BeginPlay()
{
	Super::BeginPlay();
	if (AQPBuildableFactory* const factory = GetOwner<AQPBuildableFactory>())
	{
		factory->mOnProductionStatusChanged.AddUObject(this, &UQPVertexAnimatedMeshComponent::OnProductionStatusChanged);
		factory->mOnCurrentPotentialChangedNative.AddUObject(
			this, &UQPVertexAnimatedMeshComponent::OnBuildingCurrentPotentialChanged);
		OnBuildingCurrentPotentialChanged(factory->GetCurrentPotential());
		OnProductionStatusChanged(
			factory->Factory_IsProducing() ? EProductionStatus::IS_PRODUCING : EProductionStatus::IS_STANDBY);
	}
}

void UQPVertexAnimatedMeshComponent::OnProductionStatusChanged(EProductionStatus status)
{
	// A machine that was not rendered for this number of seconds starts without the winding-up animation.
	constexpr float Forgotten = 10.f;
	const bool shouldRun = status == EProductionStatus::IS_PRODUCING || status == EProductionStatus::IS_PRODUCING_WITH_CRYSTAL;
	const bool runs = mCurrentState == EState::IS_PRODUCING || mCurrentState == EState::IS_WINDINGUP;
	if (mCurrentState != EState::IS_UNKNOWN && shouldRun == runs)
	{
		return;
	}
	if (shouldRun)
	{
		const bool windsUp =
			mCurrentState != EState::IS_UNKNOWN && FindEntry(EState::IS_WINDINGUP, 0) && WasRecentlyRendered(Forgotten);
		// A machine that was idle continues its animation at the position where it stopped.
		const float position = mCurrentState == EState::IS_IDLE ? GetPosition() : 0.f;
		StartState(windsUp ? EState::IS_WINDINGUP : EState::IS_PRODUCING, 0, windsUp ? 0.f : position);
	}
	else if (runs && FindEntry(EState::IS_WINDINGDOWN, 0))
	{
		StartState(EState::IS_WINDINGDOWN);
	}
	else
	{
		StartIdle();
	}
}

const FVTXAnimationStateEntry* UQPVertexAnimatedMeshComponent::FindEntry(EState state, int32 variation) const
{
	const FVTXAnimationStates* const data = mAnimationStateData.Find(state);
	return data && data->mStateEntries.IsValidIndex(variation) ? &data->mStateEntries[variation] : nullptr;
}

void UQPVertexAnimatedMeshComponent::StartState(EState state, int32 variation, float position)
{
	GetWorld()->GetTimerManager().ClearTimer(mStateTimerHandle);
	LeaveSequence();
	mCurrentState = state;
	mCurrentVariation = variation;
	const FVTXAnimationStateEntry* const entry = FindEntry(state, variation);
	if (!entry)
	{
		return;
	}
	const float speed = mPendingAnimationSpeed;
	StartSequence(entry->AnimationLength, position, speed);
	TellMaterial(GetNow() - position / speed, speed);
	SetMaterial(0, entry->AnimationMaterialInstance);
	const bool isLoop = state == EState::IS_PRODUCING && variation == 0;
	if (!isLoop)
	{
		GetWorld()->GetTimerManager().SetTimer(mStateTimerHandle, this, &UQPVertexAnimatedMeshComponent::OnSequenceEnded,
			FMath::Max(entry->AnimationLength / speed, UE_KINDA_SMALL_NUMBER));
	}
}

void UQPVertexAnimatedMeshComponent::StartIdle()
{
	GetWorld()->GetTimerManager().ClearTimer(mStateTimerHandle);
	mCurrentState = EState::IS_IDLE;
	mCurrentVariation = 0;
	StopSequence();
	if (const FVTXAnimationStateEntry* const entry = FindEntry(EState::IS_IDLE, 0))
	{
		SetMaterial(0, entry->AnimationMaterialInstance);
	}
	else
	{
		TellMaterial(GetPosition(), 0.f);
	}
}

void UQPVertexAnimatedMeshComponent::OnSequenceEnded()
{
	if (mCurrentState == EState::IS_WINDINGDOWN)
	{
		StartIdle();
	}
	else
	{
		StartState(EState::IS_PRODUCING);
	}
}

void UQPVertexAnimatedMeshComponent::OnBuildingCurrentPotentialChanged(float potential)
{
	const float speed = potential >= 1.25f ? 2.f : potential <= 0.75f ? 0.75f : 1.f;
	if (speed == mPendingAnimationSpeed)
	{
		return;
	}
	mPendingAnimationSpeed = speed;
	if (mCurrentState != EState::IS_PRODUCING)
	{
		return;
	}
	FTimerManager& timers = GetWorld()->GetTimerManager();
	if (!WasRecentlyRendered(1.f))
	{
		const float position = GetPosition();
		StartState(EState::IS_PRODUCING, 0, position);
	}
	else if (!timers.IsTimerActive(mStateTimerHandle))
	{
		const FVTXAnimationStateEntry* const entry = FindEntry(EState::IS_PRODUCING, 0);
		const float left = entry ? (entry->AnimationLength - GetPosition()) / GetAnimationSpeed() : 0.f;
		timers.SetTimer(
			mStateTimerHandle, this, &UQPVertexAnimatedMeshComponent::OnSequenceEnded, FMath::Max(left, UE_KINDA_SMALL_NUMBER));
	}
}

void UQPVertexAnimatedMeshComponent::OnLoopEnded()
{
	const FVTXAnimationStates* const data = mAnimationStateData.Find(EState::IS_PRODUCING);
	if (!bHasProducingAnimationVariations || !data || mCurrentState != EState::IS_PRODUCING ||
		GetWorld()->GetTimerManager().IsTimerActive(mStateTimerHandle))
	{
		return;
	}
	const float roll = FMath::FRand();
	TArray<int32> candidates;
	for (int32 index = 1; index < data->mStateEntries.Num(); ++index)
	{
		if (data->mStateEntries[index].chance > roll)
		{
			candidates.Add(index);
		}
	}
	if (!candidates.IsEmpty())
	{
		StartState(EState::IS_PRODUCING, candidates[FMath::RandRange(0, candidates.Num() - 1)]);
	}
}

void UQPVertexAnimatedMeshComponent::TellMaterial(float time, float speed)
{
	if (TimePrimitiveDataBindID >= 0)
	{
		SetCustomPrimitiveDataFloat(TimePrimitiveDataBindID, time);
	}
	if (TimeSpeedPrimitiveDataBindID >= 0)
	{
		SetCustomPrimitiveDataFloat(TimeSpeedPrimitiveDataBindID, speed);
	}
}

float UQPVertexAnimatedMeshComponent::GetEffectInterval(float distanceRatio) const
{
	// The interval is 1/30 s for near machines, and increases to 1/10 s for the most distant ones.
	return (FMath::FloorToFloat(distanceRatio * 4.f) + 2.f) / 60.f;
}

void UQPVertexAnimatedMeshComponent::ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const
{
	if (const FVTXAnimationStateEntry* const entry = FindEntry(mCurrentState, mCurrentVariation))
	{
		for (const UQPNotifyBase* const notify : entry->mNotifiesCDO)
		{
			function(notify);
		}
	}
}
