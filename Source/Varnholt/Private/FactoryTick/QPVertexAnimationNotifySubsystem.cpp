#include "FactoryTick/QPVertexAnimationNotifySubsystem.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"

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

void UQPAnimatedMachineMesh::StartSequence(float length, float position)
{
	mIsPlaying = true;
	mSequenceLength = length;
	mAnimationStartTime = GetNow() - position / mAnimationSpeed;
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
	const TArray<TObjectPtr<UQPNotifyBase>>* const notifies = mIsPlaying ? GetNotifies() : nullptr;
	if (!notifies)
	{
		return;
	}
	// What began since the last time has no past.
	const float passed = FMath::Min(elapsedTime, GetNow() - mAnimationStartTime) * mAnimationSpeed;
	const FQPSequenceStep step{GetPosition(), passed, mSequenceLength, mAnimationSpeed, distance};
	for (const UQPNotifyBase* const notify : *notifies)
	{
		if (notify)
		{
			notify->Update(this, mEffects, step);
		}
	}
}

void UVertexAnimationNotifySubsystem::Tick(float deltaTime)
{
	const APlayerController* const player = GetWorld()->GetFirstPlayerController();
	if (!player || !player->IsLocalController() || !player->GetPawnOrSpectator())
	{
		return;
	}
	FVector eyes;
	FRotator rotation;
	player->GetPlayerViewPoint(eyes, rotation);
	// Effects may do anything, also take a machine away.
	const TArray<TObjectPtr<UQPAnimatedMachineMesh>> meshes = mRelevantProxies;
	for (UQPAnimatedMachineMesh* const mesh : meshes)
	{
		if (!IsValid(mesh) || !mesh->IsRegistered())
		{
			continue;
		}
		const float length = mesh->mSequenceLength;
		const float played = mesh->GetNow() - mesh->mAnimationStartTime;
		if (mesh->mIsPlaying && length > 0 &&
			FMath::FloorToInt(played * mesh->mAnimationSpeed / length) >
				FMath::FloorToInt((played - deltaTime) * mesh->mAnimationSpeed / length) &&
			played > deltaTime)
		{
			mesh->OnLoopEnded();
		}
		const float distance = float(FVector::Dist(eyes, mesh->GetComponentLocation()));
		mesh->mTimeSinceLastTick += deltaTime;
		if (mesh->mTimeSinceLastTick >= mesh->GetEffectInterval(FMath::Clamp(distance / mesh->mSignificanceRange, 0.01f, 1.f)))
		{
			mesh->UpdateEffectTimeline(Exchange(mesh->mTimeSinceLastTick, 0.f), distance);
		}
	}
}
