#include "Animation/AnimInstance.h"

#include "Animation/AnimInstanceProxy.h"
#include "Animation/AnimNotifies/AnimNotify.h"
#include "Animation/AnimNotifies/AnimNotifyState.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/SkeletalMesh.h"
#include "GameFramework/Pawn.h"
#include "UObject/ReferenceCollector.h"

USkeletalMeshComponent* UAnimInstance::GetSkelMeshComponent() const
{
	return Cast<USkeletalMeshComponent>(GetOuter());
}

AActor* UAnimInstance::GetOwningActor() const
{
	const USkeletalMeshComponent* const mesh = GetSkelMeshComponent();
	return mesh ? mesh->GetOwner() : nullptr;
}

APawn* UAnimInstance::TryGetPawnOwner() const
{
	return Cast<APawn>(GetOwningActor());
}

UWorld* UAnimInstance::GetWorld() const
{
	const USkeletalMeshComponent* const mesh = GetSkelMeshComponent();
	return mesh ? mesh->GetWorld() : nullptr;
}

FAnimInstanceProxy* UAnimInstance::CreateAnimInstanceProxy()
{
	return new FAnimInstanceProxy(this);
}

void UAnimInstance::DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy)
{
	delete proxy;
}

void UAnimInstance::InitializeAnimation()
{
	if (!Proxy)
	{
		Proxy = CreateAnimInstanceProxy();
	}
	Proxy->Initialize(this);
	NativeInitializeAnimation();
	BlueprintInitializeAnimation();
}

void UAnimInstance::UninitializeAnimation()
{
	NativeUninitializeAnimation();
	Montage_Stop(0.f);
	EndNotifyStates();
	ReleaseProxy();
}

void UAnimInstance::ReleaseProxy()
{
	if (Proxy)
	{
		DestroyAnimInstanceProxy(Exchange(Proxy, nullptr));
	}
}

void UAnimInstance::BeginDestroy()
{
	ReleaseProxy();
	Super::BeginDestroy();
}

void UAnimInstance::UpdateAnimation(float deltaSeconds, bool, int32)
{
	if (!Proxy)
	{
		return;
	}
	Proxy->PreUpdate(this, deltaSeconds);
	NativeUpdateAnimation(deltaSeconds);
	BlueprintUpdateAnimation(deltaSeconds);
	// The functions above may have replaced this animation instance with another one. In this case, the proxy has been destroyed.
	if (Proxy)
	{
		Proxy->Update(deltaSeconds);
		TickNotifyStates(deltaSeconds);
		AdvanceMontages(deltaSeconds);
	}
}

float UAnimInstance::Montage_Play(
	UAnimMontage* montage, float playRate, EMontagePlayReturnType returnValueType, float startAt, bool stopAllMontages)
{
	const USkeletalMeshComponent* const component = GetSkelMeshComponent();
	const USkeletalMesh* const mesh = component ? component->GetSkeletalMeshAsset() : nullptr;
	if (!montage || montage->GetPlayLength() <= 0.f ||
		(montage->GetSkeleton() && (!mesh || mesh->GetSkeleton() != montage->GetSkeleton())))
	{
		return 0.f;
	}
	Montage_Stop(0.f, stopAllMontages ? nullptr : montage);
	TUniquePtr<FAnimMontageInstance>& instance = MontageInstances.Add_GetRef(MakeUnique<FAnimMontageInstance>());
	instance->Montage = montage;
	instance->PlayRate = playRate;
	instance->Position = FMath::Clamp(startAt, 0.f, montage->GetPlayLength());
	const float speed = FMath::Abs(playRate * montage->RateScale);
	return returnValueType == EMontagePlayReturnType::Duration && speed > 0.f ? montage->GetPlayLength() / speed
																			  : montage->GetPlayLength();
}

void UAnimInstance::Montage_Stop(float blendOutTime, const UAnimMontage* montage)
{
	for (FAnimMontageInstance* const instance : GetMontageInstances())
	{
		// EndMontage calls listeners. They may already have ended the montages that follow in this loop.
		if (!IsCurrent(instance) || (montage && instance->Montage != montage))
		{
			continue;
		}
		if (blendOutTime > 0.f)
		{
			instance->BlendOutTime = FMath::Min(instance->BlendOutTime.Get(blendOutTime), blendOutTime);
		}
		else
		{
			EndMontage(instance, true);
		}
	}
}

bool UAnimInstance::IsCurrent(const FAnimMontageInstance* instance) const
{
	return MontageInstances.ContainsByPredicate(
		[instance](const TUniquePtr<FAnimMontageInstance>& other) { return other.Get() == instance; });
}

void UAnimInstance::EndMontage(const FAnimMontageInstance* instance, bool interrupted)
{
	UAnimMontage* const montage = instance->Montage;
	MontageInstances.RemoveAll([instance](const TUniquePtr<FAnimMontageInstance>& other) { return other.Get() == instance; });
	EndNotifyStates(montage);
	OnMontageEnded.Broadcast(montage, interrupted);
}

void UAnimInstance::AdvanceMontages(float deltaSeconds)
{
	// Iterates over a copy, because notifies and listeners may start and stop montages.
	for (FAnimMontageInstance* const instance : GetMontageInstances())
	{
		if (!IsCurrent(instance) || !instance->bPlaying)
		{
			continue;
		}
		UAnimMontage* const montage = instance->Montage;
		const float length = montage->GetPlayLength();
		const float from = instance->Position;
		const float step = deltaSeconds * instance->PlayRate * montage->RateScale;
		const float to = FMath::Clamp(from + step, 0.f, length);
		const bool isOver = step >= 0.f ? to >= length : to <= 0.f;
		instance->Position = to;
		TriggerNotifies(montage, from, to);
		if (!IsCurrent(instance))
		{
			continue;
		}
		if (instance->BlendOutTime)
		{
			*instance->BlendOutTime -= deltaSeconds;
		}
		const bool isBlendedOut = instance->BlendOutTime.Get(1.f) <= 0.f;
		if (isBlendedOut || (isOver && instance->Position == to))
		{
			EndMontage(instance, instance->BlendOutTime.IsSet());
		}
	}
}

FAnimMontageInstance* UAnimInstance::GetActiveInstanceForMontage(const UAnimMontage* montage) const
{
	const TUniquePtr<FAnimMontageInstance>* const found =
		MontageInstances.FindByPredicate([montage](const TUniquePtr<FAnimMontageInstance>& instance)
			{ return !instance->BlendOutTime && (!montage || instance->Montage == montage); });
	return found ? found->Get() : nullptr;
}

TArray<FAnimMontageInstance*, TInlineAllocator<4>> UAnimInstance::GetMontageInstances() const
{
	TArray<FAnimMontageInstance*, TInlineAllocator<4>> instances;
	for (const TUniquePtr<FAnimMontageInstance>& instance : MontageInstances)
	{
		instances.Add(instance.Get());
	}
	return instances;
}

bool UAnimInstance::Montage_IsPlaying(const UAnimMontage* montage) const
{
	const FAnimMontageInstance* const instance = GetActiveInstanceForMontage(montage);
	return instance && instance->bPlaying;
}

float UAnimInstance::Montage_GetPosition(const UAnimMontage* montage) const
{
	const FAnimMontageInstance* const instance = GetActiveInstanceForMontage(montage);
	return instance ? instance->Position : 0.f;
}

float UAnimInstance::Montage_GetPlayRate(const UAnimMontage* montage) const
{
	const FAnimMontageInstance* const instance = GetActiveInstanceForMontage(montage);
	return instance ? instance->PlayRate : 0.f;
}

void UAnimInstance::Montage_SetPlayRate(const UAnimMontage* montage, float playRate)
{
	if (FAnimMontageInstance* const instance = GetActiveInstanceForMontage(montage))
	{
		instance->PlayRate = playRate;
	}
}

namespace
{
	/**
	 * Returns true if an animation that moves from `from` to `to` triggers a notify at `time`. A notify exactly at `to` waits for the next
	 * frame, except at the end of the animation.
	 */
	bool IsPassed(float time, float from, float to, float length)
	{
		return from <= to ? time >= from && (time < to || (time == to && to >= length))
						  : time <= from && (time > to || (time == to && to <= 0.f));
	}
}

void UAnimInstance::TriggerNotifies(UAnimSequenceBase* animation, float from, float to)
{
	if (from == to)
	{
		return;
	}
	USkeletalMeshComponent* const mesh = GetSkelMeshComponent();
	const float length = animation->GetPlayLength();
	// Checks the mesh and the list in each iteration, because a notify may destroy the mesh or change the list.
	for (int32 index = 0; IsValid(mesh) && index < animation->Notifies.Num(); ++index)
	{
		const FAnimNotifyEvent event = animation->Notifies[index];
		const FAnimNotifyEventReference reference(&event);
		if (event.Notify && IsPassed(event.Time, from, to, length))
		{
			event.Notify->Notify(mesh, animation, reference);
		}
		if (event.NotifyStateClass && IsPassed(event.Time, from, to, length))
		{
			ActiveAnimNotifyState.Add({event, animation});
			event.NotifyStateClass->NotifyBegin(mesh, animation, event.Duration, reference);
		}
		if (event.NotifyStateClass && IsPassed(FMath::Min(event.GetEndTriggerTime(), length), from, to, length))
		{
			EndNotifyStates(animation, event.NotifyStateClass);
		}
	}
}

void UAnimInstance::TickNotifyStates(float deltaSeconds)
{
	const TArray<FActiveNotifyState, TInlineAllocator<4>> active(ActiveAnimNotifyState);
	for (const FActiveNotifyState& state : active)
	{
		state.Event.NotifyStateClass->NotifyTick(
			GetSkelMeshComponent(), state.Animation, deltaSeconds, FAnimNotifyEventReference(&state.Event));
	}
}

void UAnimInstance::EndNotifyStates(const UAnimSequenceBase* animation, const UAnimNotifyState* notify)
{
	TArray<FActiveNotifyState> ended;
	for (int32 index = 0; index < ActiveAnimNotifyState.Num();)
	{
		const FActiveNotifyState& state = ActiveAnimNotifyState[index];
		if ((!animation || state.Animation == animation) && (!notify || state.Event.NotifyStateClass == notify))
		{
			ended.Add(state);
			ActiveAnimNotifyState.RemoveAt(index);
		}
		else
		{
			++index;
		}
	}
	for (const FActiveNotifyState& state : ended)
	{
		state.Event.NotifyStateClass->NotifyEnd(GetSkelMeshComponent(), state.Animation, FAnimNotifyEventReference(&state.Event));
	}
}

void UAnimInstance::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	UAnimInstance* const instance = static_cast<UAnimInstance*>(self);
	for (const TUniquePtr<FAnimMontageInstance>& montage : instance->MontageInstances)
	{
		collector.AddReferencedObject(montage->Montage);
	}
	for (FActiveNotifyState& state : instance->ActiveAnimNotifyState)
	{
		collector.AddReferencedObject(state.Animation);
		collector.AddReferencedObject(state.Event.NotifyStateClass);
	}
	Super::AddReferencedObjects(self, collector);
}
