#include "Animation/AnimSingleNodeInstance.h"

#include "Animation/AnimationAsset.h"
#include "Templates/Casts.h"

void UAnimSingleNodeInstance::SetAnimationAsset(UAnimationAsset* asset, bool looping, float playRate)
{
	EndNotifyStates();
	CurrentAsset = asset;
	bLooping = looping;
	PlayRate = playRate;
	Position = 0.f;
}

float UAnimSingleNodeInstance::GetLength() const
{
	return CurrentAsset ? CurrentAsset->GetPlayLength() : 0.f;
}

void UAnimSingleNodeInstance::SetPosition(float position, bool fireNotifies)
{
	MoveTo(FMath::Clamp(position, 0.f, GetLength()), fireNotifies);
}

void UAnimSingleNodeInstance::MoveTo(float position, bool fireNotifies)
{
	const float from = Exchange(Position, position);
	UAnimSequenceBase* const sequence = fireNotifies ? Cast<UAnimSequenceBase>(CurrentAsset.Get()) : nullptr;
	if (sequence)
	{
		TriggerNotifies(sequence, from, position);
	}
}

void UAnimSingleNodeInstance::NativeUpdateAnimation(float deltaSeconds)
{
	const float length = GetLength();
	if (!bPlaying || length <= 0.f)
	{
		return;
	}
	const UAnimSequenceBase* const sequence = Cast<UAnimSequenceBase>(CurrentAsset.Get());
	const float step = deltaSeconds * PlayRate * (sequence ? sequence->RateScale : 1.f);
	const float end = step >= 0.f ? length : 0.f;
	const float target = Position + step;
	if (target >= 0.f && target < length)
	{
		MoveTo(target, true);
		return;
	}
	MoveTo(end, true);
	if (!bLooping)
	{
		bPlaying = false;
		return;
	}
	// Continues from the other end. If this step passes several ends, each notify still fires only once.
	Position = length - end;
	MoveTo(step >= 0.f ? FMath::Fmod(target, length) : length + FMath::Fmod(target, length), true);
}
