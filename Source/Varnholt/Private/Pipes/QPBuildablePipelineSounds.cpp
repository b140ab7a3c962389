// Sounds of a pipe, played only near players

#include "AkAudioEvent.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPItemDescriptor.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Splines/QPSoundSplineComponent.h"
#include "TimerManager.h"

static TAutoConsoleVariable<bool> DisablePipelineAudio(
	TEXT("QP.DisablePipelineAudio"), false, TEXT("ZRT: 1 if the pipeline audio should be disabled; 0 = enabled"));

float AQPBuildablePipeline::GetSignificanceRange()
{
	float heard = 2000;
	for (const UAkAudioEvent* const event : {mStartRattleSoundEvent.Get(), mStopRattleSoundEvent.Get()})
	{
		heard = event ? FMath::Max(heard, 1.05f * event->MaxAttenuationRadius) : heard;
	}
	return float(GetSplineBoundingBox().GetExtent().GetMax()) + heard;
}

void AQPBuildablePipeline::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	if (!mSoundSplineComponent && (mSplineAudioEvent || mStartRattleSoundEvent) && !DisablePipelineAudio.GetValueOnGameThread())
	{
		mSoundSplineComponent = NewObject<UQPSoundSplineComponent>(this);
		mSoundSplineComponent->SetupAttachment(mSplineComponent);
		mSoundSplineComponent->AkAudioEvent = mSplineAudioEvent;
		mSoundSplineComponent->SetEmitterInterval(mSoundSplineComponentEmitterInterval);
	}
	if (!mSoundSplineComponent)
	{
		return;
	}
	mSoundSplineComponent->RegisterComponent();
	mSoundSplineComponent->Activate();
	mSoundSplineComponent->PostAssociatedAkEvent();
	if (!mUpdateSoundsHandle.IsValid())
	{
		// Timers need an interval above 0.
		constexpr float ShortestInterval = 1.f / 60;
		mUpdateSoundsTimerInterval = FMath::Max(mUpdateSoundsTimerInterval, ShortestInterval);
		GetWorldTimerManager().SetTimer(
			mUpdateSoundsHandle, this, &AQPBuildablePipeline::UpdateSounds, mUpdateSoundsTimerInterval, true);
	}
}

void AQPBuildablePipeline::LostSignificance_Implementation()
{
	Super::LostSignificance_Implementation();
	if (mSoundSplineComponent)
	{
		mSoundSplineComponent->Stop();
		mSoundSplineComponent->Deactivate();
		mSoundSplineComponent->UnregisterComponent();
	}
	GetWorldTimerManager().ClearTimer(mUpdateSoundsHandle);
	mIsRattling = false;
	mCurrentFluid.Empty();
	mLastContentForSound = mLastFlowForSound = -1;
	mLastElapsedTime = 0;
}

void AQPBuildablePipeline::UpdateSounds()
{
	constexpr float LeastContentChange = 0.1f;
	constexpr float LeastTimeBetweenFlows = 1;
	const TSubclassOf<UQPItemDescriptor> fluid = GetFluidDescriptor();
	if (!GetIsSignificant() || !fluid || !mSoundSplineComponent)
	{
		return;
	}
	const FString name = UQPItemDescriptor::GetItemName(fluid).BuildSourceString();
	if (!name.Equals(mCurrentFluid, ESearchCase::IgnoreCase))
	{
		const FStringPair* const known = mFluidNames.FindByPredicate(
			[&name](const FStringPair& pair) { return pair.ActualName.Equals(name, ESearchCase::IgnoreCase); });
		if (known)
		{
			mSoundSplineComponent->SetSwitch(nullptr, TEXT("Pipeline_Fluid_Type"), known->WwiseSafeName);
			mCurrentFluid = name;
		}
	}

	const float content = GetIndicatorContentPct();
	if (FMath::Abs(mLastContentForSound - content) > LeastContentChange)
	{
		mLastContentForSound = content;
		mSoundSplineComponent->SetRTPCValue(nullptr, content, 0, TEXT("RTPC_Pipeline_Content"));
	}
	const float flow = GetIndicatorFlowPct();
	if (FMath::Abs(mLastFlowForSound - flow) > mLastFlowForSoundUpdateThreshold && mLastElapsedTime > LeastTimeBetweenFlows)
	{
		mLastFlowForSound = flow;
		mLastElapsedTime = 0;
		mSoundSplineComponent->SetRTPCValue(nullptr, flow, 0, TEXT("RTPC_Pipeline_Flow"));
	}
	mLastElapsedTime += mUpdateSoundsTimerInterval;

	const bool shouldRattle = mLastFlowForSound > mRattleLimit;
	if (Exchange(mIsRattling, shouldRattle) != shouldRattle)
	{
		mSoundSplineComponent->PostAkEvent(shouldRattle ? mStartRattleSoundEvent : mStopRattleSoundEvent);
	}
}
