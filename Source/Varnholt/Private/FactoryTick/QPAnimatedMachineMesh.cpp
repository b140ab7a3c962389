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

float UQPAnimatedMachineMesh::GetNow() const
{
	return float(GetWorld()->GetTimeSeconds());
}

float UQPAnimatedMachineMesh::GetPosition() const
{
	if (!mIsPlaying)
	{
		return mFrozenAnimationTime;
	}
	return mSequenceLength > 0 ? FMath::Fmod((GetNow() - mAnimationStartTime) * mAnimationSpeed, mSequenceLength) : 0.f;
}

void UQPAnimatedMachineMesh::LeaveSequence()
{
	ForEachNotify(
		[this](const UQPNotifyBase* notify)
		{
			if (notify && !notify->IsOneShot())
			{
				notify->Deactivate(mEffects);
			}
		});
}

void UQPAnimatedMachineMesh::StartSequence(float length, float position)
{
	mIsPlaying = true;
	mSequenceLength = length;
	mPlayingSince = GetNow();
	mAnimationStartTime = mPlayingSince - position / mAnimationSpeed;
	UpdateWire();
}

void UQPAnimatedMachineMesh::StopSequence()
{
	mFrozenAnimationTime = GetPosition();
	mIsPlaying = false;
	mEffects.Stop();
	UpdateWire();
}

void UQPAnimatedMachineMesh::SetAnimationSpeed(float speed)
{
	// It goes on from where it is.
	const float position = GetPosition();
	mAnimationSpeed = speed;
	mAnimationStartTime = GetNow() - position / speed;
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

void UQPAnimatedMachineMesh::UpdateEffectTimeline(float elapsedTime, float distance)
{
	if (!mIsPlaying)
	{
		return;
	}
	// What began since the last time has no past. What goes on after a stop has played its own already.
	const float passed = FMath::Min(elapsedTime, GetNow() - mPlayingSince) * mAnimationSpeed;
	const FQPSequenceStep step{GetPosition(), passed, mSequenceLength, mAnimationSpeed, distance};
	ForEachNotify(
		[&](const UQPNotifyBase* notify)
		{
			if (notify)
			{
				notify->Update(this, mEffects, step);
			}
		});
}
