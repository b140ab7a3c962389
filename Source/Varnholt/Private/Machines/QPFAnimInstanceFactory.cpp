#include "Machines/QPFAnimInstanceFactory.h"

#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Animation/AnimSequenceBase.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

// Values for the animation graph

int32 FAnimInstanceProxyFactory::GetSpeedClass(float potential)
{
	return FMath::Abs(potential - 1) <= 1e-8f ? 1 : potential > 1 ? 2 : 0;
}

void FAnimInstanceProxyFactory::Initialize(UAnimInstance* instance)
{
	FAnimInstanceProxy::Initialize(instance);
	const UQPFAnimInstanceFactory* const animation = Cast<UQPFAnimInstanceFactory>(instance);
	if (animation && IsValid(Cast<AQPBuildableFactory>(instance->GetOwningActor())))
	{
		mUseRampUp = animation->UsesRampUp();
		mRampDownTime = animation->GetRampDownTime();
		mRampUpTime = animation->GetRampUpTime();
		mDefaultCycleTime = animation->GetDefaultCycleTime();
		mIsGenerator = animation->IsGenerator();
		mTimeNotProducing = mUseRampUp ? mRampUpTime : mTimeNotProducing;
	}
}

void FAnimInstanceProxyFactory::PreUpdate(UAnimInstance* instance, float deltaSeconds)
{
	FAnimInstanceProxy::PreUpdate(instance, deltaSeconds);
	const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(instance->GetOwningActor());
	if (!IsValid(machine))
	{
		return;
	}
	mHasPower = machine->HasPower();
	mHasPowerFloat = float(mHasPower);
	mIsProducing = machine->Factory_IsProducing();
	mIsProducingFloat = float(mIsProducing);
	mProductionProgress = machine->GetProductionProgress();
	mProductionCycleTime = FMath::Max(machine->GetProductionCycleTime(), 0.01f);
	mCurrentPotential = GetSpeedClass(machine->GetCurrentPotential());
	const AQPBuildableGenerator* const generator = mIsGenerator ? Cast<AQPBuildableGenerator>(machine) : nullptr;
	if (generator)
	{
		const AQPBuildableGeneratorFuel* const burner = Cast<AQPBuildableGeneratorFuel>(generator);
		const UQPPowerInfoComponent* const power = generator->GetPowerInfo();
		mLoadPercentage = generator->GetLoadPercentage();
		mHasFuel = !burner || burner->HasFuel();
		mIsFuelGeneratorOnline = mHasFuel && mIsProducing && !(power && power->IsFuseTriggered());
		mIsFuelGeneratorOnlineFloat = float(mIsFuelGeneratorOnline);
	}
}

void FAnimInstanceProxyFactory::Update(float deltaSeconds)
{
	FAnimInstanceProxy::Update(deltaSeconds);
	mDeltaTime = deltaSeconds;
	if (mUseRampUp)
	{
		const float time = mIsProducing ? mRampUpTime : -mRampDownTime;
		mAnimPlayRate = time != 0 ? FMath::Clamp(mAnimPlayRate + deltaSeconds / time, 0.f, 1.f) : mIsProducingFloat;
	}
	else
	{
		mCycleComplete = mProductionProgress < mLastProductionProgress;
		mLastProductionProgress = mProductionProgress;
		if (mIsProducing)
		{
			mCycleTime = mProductionCycleTime;
			mRecipePlayRate = mDefaultCycleTime / mProductionCycleTime;
			mStartFrame = mProductionCycleTime * mProductionProgress;
		}
	}
	mIsShutDown = mAnimPlayRate <= 0 && !mIsProducing;
}

// Speed of the sounds

void UQPFAnimInstanceFactory::NativeUpdateAnimation(float deltaSeconds)
{
	Super::NativeUpdateAnimation(deltaSeconds);
	UpdateSoundRTPC(deltaSeconds, false);
}

void UQPFAnimInstanceFactory::UpdateSoundRTPC(float dt, bool force)
{
	AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(GetOwningActor());
	if (mSoundSpeedRTPC.IsNone() || !IsValid(machine) ||
		(!force && (!machine->GetIsSignificant() || !machine->Factory_IsProducing())))
	{
		return;
	}
	mSoundSpeedAccumulator += dt;
	if (!force && mSoundSpeedAccumulator < mSoundSpeedRTPCInterval)
	{
		return;
	}
	// A machine that runs at its default speed gets the middle value between minimum and maximum.
	const float speed = mDefaultCycleTime / FMath::Max(machine->GetProductionCycleTime(), 0.01f);
	mRTPCValue = FMath::Lerp(mSoundSpeedRTPCMinValue, mSoundSpeedRTPCMaxValue, FMath::Clamp(speed * 0.5f, 0.f, 1.f));
	UAkGameplayStatics::SetRTPCValue(nullptr, mRTPCValue, 0, machine, mSoundSpeedRTPC.ToString());
	mSoundSpeedAccumulator = 0;
}

// Sounds started by animation notifies

void UQPFAnimInstanceFactory::RegisterPlayingAudioEvent(UQPAnimNotify_AutoAkEvent* notify, const FPlayingAudioEventInfo& info)
{
	mPlayingAudioEvents.Add(notify, info);
}

void UQPFAnimInstanceFactory::AudioEventCallback(EAkCallbackType type, UAkCallbackInfo* info)
{
	if (type != EAkCallbackType::EndOfEvent || !info)
	{
		return;
	}
	for (auto entry = mPlayingAudioEvents.CreateIterator(); entry; ++entry)
	{
		if (entry.Value().PlayingID == info->PlayingID)
		{
			entry.RemoveCurrent();
			return;
		}
	}
}

void UQPFAnimInstanceFactory::EnableAnimationState(USkeletalMeshComponent* mesh, bool enable)
{
	if (!mesh)
	{
		return;
	}
	mesh->bPauseAnims = !enable;
	UAnimInstance* const instance = mesh->GetAnimInstance();
	UQPFAnimInstanceFactory* const animation = Cast<UQPFAnimInstanceFactory>(instance);
	if (instance && !enable)
	{
		instance->EndNotifyStates();
	}
	if (animation)
	{
		enable ? animation->ResumeSounds(mesh) : animation->HoldSounds();
	}
}

void UQPFAnimInstanceFactory::HoldSounds()
{
	FAkAudioDevice* const device = FAkAudioDevice::Get();
	if (!device)
	{
		return;
	}
	device->CancelCallbacks(this, TEXT("AudioEventCallback"));
	const double now = GetWorld()->GetTimeSeconds();
	for (auto& [notify, info] : mPlayingAudioEvents)
	{
		// An ID of 0 means that the sound has already been stopped, and waits for ResumeSounds.
		if (info.PlayingID != 0)
		{
			device->StopPlayingID(info.PlayingID);
			info.PlayingID = 0;
			info.StartTime = now - info.StartTime;
		}
	}
}

void UQPFAnimInstanceFactory::ResumeSounds(USkeletalMeshComponent* mesh)
{
	// Restarts the sounds that HoldSounds has stopped. Their PlayingID is 0.
	TArray<TPair<UQPAnimNotify_AutoAkEvent*, double>> held;
	for (auto entry = mPlayingAudioEvents.CreateIterator(); entry; ++entry)
	{
		if (entry.Value().PlayingID == 0)
		{
			held.Emplace(entry.Key(), entry.Value().StartTime);
			entry.RemoveCurrent();
		}
	}
	for (const auto& [notify, played] : held)
	{
		notify->Notify(mesh, Cast<UAnimSequenceBase>(notify->GetOuter()));
		FPlayingAudioEventInfo* const info = mPlayingAudioEvents.Find(notify);
		if (!info)
		{
			continue;
		}
		info->StartTime -= played;
		UAkAudioEvent* const event = notify->GetAudioEvent();
		info->Component->SeekOnEvent(event, float(played), false, info->PlayingID);
		UE_LOG(LogAnimInstanceFactory, VeryVerbose, TEXT("Resuming sound '%s' at duration '%f'. Total sound duration: '%f'"),
			*event->GetName(), played, event->MaximumDuration);
	}
}
