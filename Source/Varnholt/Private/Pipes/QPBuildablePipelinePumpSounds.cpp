// Sounds of a pump. Engine and pistons follow the flow, and a third sound follows the head lift.

#include "AkComponent.h"
#include "Engine/World.h"
#include "Pipes/QPBuildablePipelinePump.h"

/** Below this fraction of the flow, the pump is silent. */
static constexpr float LeastFlow = 0.005f;

void AQPBuildablePipelinePump::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	// Creates all components even if the pump lacks some of the sounds, because UpdateSounds also calls the Blueprint events.
	for (TObjectPtr<UAkComponent>* const source :
		{&mPlayPumpEngineComponent, &mPlayPipePistonsComponent, &mPlayHeadLiftComponent})
	{
		if (!IsValid(source->Get()))
		{
			*source = NewObject<UAkComponent>(this);
			(*source)->SetupAttachment(RootComponent);
			(*source)->RegisterComponent();
		}
	}
}

void AQPBuildablePipelinePump::LostSignificance_Implementation()
{
	Super::LostSignificance_Implementation();
	for (TObjectPtr<UAkComponent>* const source :
		{&mPlayPumpEngineComponent, &mPlayPipePistonsComponent, &mPlayHeadLiftComponent})
	{
		if (IsValid(source->Get()))
		{
			(*source)->Stop();
			(*source)->DestroyComponent();
		}
		*source = nullptr;
	}
	mAudioUpdateTimer = mAudioFlowPct = mLastHeadliftAudioValue = 0;
	mIsPumpEngineRunning = mIsHeadLiftSoundPlaying = false;
	OnPumpEngineStopped();
}

void AQPBuildablePipelinePump::UpdateSounds(float dt)
{
	const float target = IsProducing() && mIndicatorFlowPct > LeastFlow ? mIndicatorFlowPct : 0;
	mAudioFlowPct = FMath::Lerp(mAudioFlowPct, target, 0.1f);
	mAudioUpdateTimer += dt;
	if (mAudioUpdateTimer < mUpdateAudioFlowTime)
	{
		return;
	}
	mAudioUpdateTimer = 0;
	const bool isRunning = mAudioFlowPct > LeastFlow;
	if (isRunning != mIsPumpEngineRunning)
	{
		SetEngineRunning(isRunning);
	}
	if (isRunning)
	{
		OnPumpEngineUpdated(mAudioFlowPct);
		UpdateHeadLiftSound();
	}
}

void AQPBuildablePipelinePump::SetEngineRunning(bool isRunning)
{
	mIsPumpEngineRunning = isRunning;
	if (isRunning)
	{
		mPlayPumpEngineComponent->PostAkEvent(mPipelineEngineSound);
		const uint32 pistons = mPlayPipePistonsComponent->PostAkEvent(mPipelinePistonSound);
		// The start position depends on the time, so that the piston sounds of all pumps are in step.
		const float place = float(int64(GetWorld()->GetRealTimeSeconds()) % 4);
		mPlayPipePistonsComponent->SeekOnEvent(mPipelinePistonSound, place, false, pistons);
		OnPumpEngineStarted(mAudioFlowPct);
		return;
	}
	mPlayPumpEngineComponent->PostAkEvent(mStopPipelineEngineSound);
	mPlayPipePistonsComponent->PostAkEvent(mStopPipelinePistonSound);
	mPlayHeadLiftComponent->PostAkEvent(mStopHeadLiftSound);
	mIsHeadLiftSoundPlaying = false;
	mLastHeadliftAudioValue = 0;
	OnPumpEngineStopped();
}

void AQPBuildablePipelinePump::UpdateHeadLiftSound()
{
	constexpr float LeastHeadLift = 0.4f;
	// The stronger the flow, the larger the change that triggers an update.
	const float threshold = 0.01f + 0.04f * FMath::Clamp(mAudioFlowPct / 0.6f, 0.f, 1.f);
	if (FMath::Abs(mAudioFlowPct - mLastHeadliftAudioValue) <= threshold)
	{
		return;
	}
	mLastHeadliftAudioValue = mAudioFlowPct;
	const float value = FMath::Clamp(mAudioFlowPct * 120, 0.f, 100.f);
	for (UAkComponent* const source :
		{mPlayPumpEngineComponent.Get(), mPlayPipePistonsComponent.Get(), mPlayHeadLiftComponent.Get()})
	{
		source->SetRTPCValue(nullptr, value, 0, TEXT("RTPC_Pipeline_Pump_Headlift"));
	}
	const bool shouldPlay = mIndicatorHeadLiftPct > LeastHeadLift;
	if (Exchange(mIsHeadLiftSoundPlaying, shouldPlay) != shouldPlay)
	{
		mPlayHeadLiftComponent->PostAkEvent(shouldPlay ? mHeadLiftSound : mStopHeadLiftSound);
	}
}
