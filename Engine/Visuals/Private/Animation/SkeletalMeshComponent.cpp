#include "Components/SkeletalMeshComponent.h"

#include "Animation/AnimSingleNodeInstance.h"

USkeletalMeshComponent::USkeletalMeshComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryComponentTick.bCanEverTick = true;
}

void USkeletalMeshComponent::SetSkeletalMesh(USkeletalMesh* mesh, bool reinitPose)
{
	if (SkeletalMesh == mesh)
	{
		return;
	}
	SkeletalMesh = mesh;
	if (IsRegistered())
	{
		RecreatePhysicsState();
		UpdateBounds();
		InitAnim(reinitPose);
	}
	MarkRenderStateDirty();
}

void USkeletalMeshComponent::OnRegister()
{
	Super::OnRegister();
	InitAnim(false);
}

UClass* USkeletalMeshComponent::GetAnimClass() const
{
	return AnimClass;
}

void USkeletalMeshComponent::SetAnimInstanceClass(UClass* type)
{
	AnimClass = type;
	AnimationMode = EAnimationMode::AnimationBlueprint;
	InitAnim(false);
}

bool USkeletalMeshComponent::InitAnim(bool forceReinit)
{
	UClass* const type =
		AnimationMode == EAnimationMode::AnimationSingleNode ? UAnimSingleNodeInstance::StaticClass() : AnimClass.Get();
	if (AnimScriptInstance && (forceReinit || AnimScriptInstance->GetClass() != type || AnimScriptInstance->GetOuter() != this))
	{
		ClearAnimScriptInstance();
	}
	if (type && !AnimScriptInstance && IsRegistered())
	{
		AnimScriptInstance = NewObject<UAnimInstance>(this, type);
		AnimScriptInstance->InitializeAnimation();
		return true;
	}
	return false;
}

void USkeletalMeshComponent::ClearAnimScriptInstance()
{
	UAnimInstance* const instance = AnimScriptInstance;
	AnimScriptInstance = nullptr;
	if (instance->GetOuter() == this)
	{
		instance->UninitializeAnimation();
		instance->MarkAsGarbage();
	}
}

void USkeletalMeshComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	if (AnimScriptInstance)
	{
		ClearAnimScriptInstance();
	}
	Super::OnComponentDestroyed(destroyingHierarchy);
}

void USkeletalMeshComponent::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (AnimScriptInstance && !bPauseAnims)
	{
		AnimScriptInstance->UpdateAnimation(deltaTime);
	}
}

void USkeletalMeshComponent::SetAnimationMode(EAnimationMode::Type mode)
{
	if (AnimationMode != mode)
	{
		AnimationMode = mode;
		InitAnim(false);
	}
}

UAnimSingleNodeInstance* USkeletalMeshComponent::GetSingleNodeInstance() const
{
	return Cast<UAnimSingleNodeInstance>(AnimScriptInstance.Get());
}

void USkeletalMeshComponent::SetAnimation(UAnimationAsset* animation)
{
	if (UAnimSingleNodeInstance* const instance = GetSingleNodeInstance())
	{
		instance->SetAnimationAsset(animation, instance->IsLooping(), instance->GetPlayRate());
		instance->SetPlaying(false);
	}
}

void USkeletalMeshComponent::Play(bool looping)
{
	if (UAnimSingleNodeInstance* const instance = GetSingleNodeInstance())
	{
		instance->SetLooping(looping);
		instance->SetPlaying(true);
	}
}

void USkeletalMeshComponent::PlayAnimation(UAnimationAsset* animation, bool looping)
{
	SetAnimationMode(EAnimationMode::AnimationSingleNode);
	SetAnimation(animation);
	Play(looping);
}

void USkeletalMeshComponent::Stop()
{
	if (UAnimSingleNodeInstance* const instance = GetSingleNodeInstance())
	{
		instance->SetPlaying(false);
	}
}

bool USkeletalMeshComponent::IsPlaying() const
{
	const UAnimSingleNodeInstance* const instance = GetSingleNodeInstance();
	return instance && instance->IsPlaying();
}

void USkeletalMeshComponent::SetPosition(float seconds, bool fireNotifies)
{
	if (UAnimSingleNodeInstance* const instance = GetSingleNodeInstance())
	{
		instance->SetPosition(seconds, fireNotifies);
	}
}

float USkeletalMeshComponent::GetPosition() const
{
	const UAnimSingleNodeInstance* const instance = GetSingleNodeInstance();
	return instance ? instance->GetCurrentTime() : 0.f;
}

void USkeletalMeshComponent::SetPlayRate(float rate)
{
	if (UAnimSingleNodeInstance* const instance = GetSingleNodeInstance())
	{
		instance->SetPlayRate(rate);
	}
}

float USkeletalMeshComponent::GetPlayRate() const
{
	const UAnimSingleNodeInstance* const instance = GetSingleNodeInstance();
	return instance ? instance->GetPlayRate() : 0.f;
}
