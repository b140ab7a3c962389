#include "FactoryTick/QPAnimatedMachineMesh.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "FactoryTick/QPVertexAnimationNotifySubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Actor.h"

UQPAnimatedMachineMesh::UQPAnimatedMachineMesh()
{
	SetBlockInstancing(true);
}

void UQPAnimatedMachineMesh::BeginPlay()
{
	Super::BeginPlay();
	if (mSignificanceRange > 0 && Cast<AActor>(GetOuter()))
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
}

void UQPAnimatedMachineMesh::EndPlay(const EEndPlayReason::Type reason)
{
	LostSignificance_Implementation();
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

void UQPAnimatedMachineMesh::GainedSignificance_Implementation()
{
	UVertexAnimationNotifySubsystem* const machines = GetWorld()->GetSubsystem<UVertexAnimationNotifySubsystem>();
	if (mIsSignificant || !machines)
	{
		return;
	}
	mIsSignificant = true;
	mEffectsPlayed = GetPlayed();
	mLoop = GetLoop();
	machines->AddRelevantComponent(this);
	if (!mWireMesh)
	{
		return;
	}
	mSpawnedWireMeshComponent = NewObject<USkeletalMeshComponent>(this);
	mSpawnedWireMeshComponent->SetSkeletalMesh(mWireMesh);
	mSpawnedWireMeshComponent->SetAnimationMode(EAnimationMode::AnimationSingleNode);
	mSpawnedWireMeshComponent->SetupAttachment(this);
	mSpawnedWireMeshComponent->CachedMaxDrawDistance = mMaxDrawRangeCable;
	mSpawnedWireMeshComponent->RegisterComponent();
	mSpawnedWireMeshComponent->PlayAnimation(mAnimationAsset, true);
	UpdateWire();
}

void UQPAnimatedMachineMesh::LostSignificance_Implementation()
{
	if (!mIsSignificant)
	{
		return;
	}
	mIsSignificant = false;
	mEffects.Stop();
	if (UVertexAnimationNotifySubsystem* const machines = GetWorld()->GetSubsystem<UVertexAnimationNotifySubsystem>())
	{
		machines->RemoveRelevantComponent(this);
	}
	if (mSpawnedWireMeshComponent)
	{
		mSpawnedWireMeshComponent->DestroyComponent();
		mSpawnedWireMeshComponent = nullptr;
	}
}

// Time and speed of the current animation

float UQPAnimatedMachineMesh::GetNow() const
{
	return float(GetWorld()->GetTimeSeconds());
}

double UQPAnimatedMachineMesh::GetPlayed() const
{
	return (GetWorld()->GetTimeSeconds() - mAnimationStartTime) * mAnimationSpeed;
}

int64 UQPAnimatedMachineMesh::GetLoop() const
{
	return mSequenceLength > 0 ? FMath::FloorToInt64(GetPlayed() / mSequenceLength) : 0;
}

float UQPAnimatedMachineMesh::GetPosition() const
{
	if (!mIsPlaying)
	{
		return mFrozenAnimationTime;
	}
	return mSequenceLength > 0 ? float(FMath::Fmod(GetPlayed(), double(mSequenceLength))) : 0.f;
}

void UQPAnimatedMachineMesh::StartSequence(float length, float position, float speed)
{
	mIsPlaying = true;
	mSequenceLength = length;
	mAnimationSpeed = speed;
	mAnimationStartTime = GetWorld()->GetTimeSeconds() - position / speed;
	mEffectsPlayed = position;
	mLoop = 0;
	UpdateWire();
}

void UQPAnimatedMachineMesh::StopSequence()
{
	mFrozenAnimationTime = GetPosition();
	mIsPlaying = false;
	mEffects.Stop();
	UpdateWire();
}

void UQPAnimatedMachineMesh::UpdateWire()
{
	if (mSpawnedWireMeshComponent)
	{
		mSpawnedWireMeshComponent->SetPosition(GetPosition() - mWireMeshTimeAdjustment);
		mSpawnedWireMeshComponent->SetPlayRate(mIsPlaying ? mAnimationSpeed : 0.f);
	}
}

void UQPAnimatedMachineMesh::UpdateEffectTimeline(float deltaTime, float distance)
{
	mViewerDistance = distance;
	if (mIsPlaying && GetLoop() > mLoop)
	{
		OnLoopEnded();
		mLoop = GetLoop();
	}
	mTimeSinceLastTick += deltaTime;
	const float interval = GetEffectInterval(FMath::Clamp(distance / mSignificanceRange, 0.01f, 1.f));
	// A random interval, so that nearby machines are not all updated in the same frame.
	if (mTimeSinceLastTick >= interval * FMath::FRandRange(0.5f, 1.5f))
	{
		mTimeSinceLastTick = 0.f;
		PlayEffects(GetPlayed());
	}
}

void UQPAnimatedMachineMesh::PlayEffects(double played)
{
	if (!mIsPlaying || mSequenceLength <= 0)
	{
		return;
	}
	const FQPSequenceStep step{
		Exchange(mEffectsPlayed, played), played, mSequenceLength, GetPosition(), mAnimationSpeed, mViewerDistance};
	ForEachNotify(
		[&](const UQPNotifyBase* notify)
		{
			if (notify)
			{
				notify->Update(this, mEffects, step);
			}
		});
}

void UQPAnimatedMachineMesh::LeaveSequence()
{
	if (!mIsSignificant)
	{
		return;
	}
	// Plays the effects that are due in the current loop, but none of the next loop.
	PlayEffects(FMath::Min(GetPlayed(), double(mLoop + 1) * mSequenceLength));
	ForEachNotify(
		[this](const UQPNotifyBase* notify)
		{
			if (notify && !notify->IsOneShot())
			{
				notify->Deactivate(mEffects);
			}
		});
}
