#include "CameraAnimationCameraModifier.h"

#include "Camera/PlayerCameraManager.h"
#include "CameraAnimationSequence.h"
#include "GameFramework/PlayerController.h"
#include "VisualRecords.h"

UCameraAnimationCameraModifier* UCameraAnimationCameraModifier::GetCameraAnimationCameraModifierFromPlayerController(
	const APlayerController* controller)
{
	const APlayerCameraManager* const camera = controller ? controller->PlayerCameraManager.Get() : nullptr;
	return camera ? Cast<UCameraAnimationCameraModifier>(camera->FindCameraModifierByClass(StaticClass())) : nullptr;
}

FCameraAnimationHandle UCameraAnimationCameraModifier::PlayCameraAnimation(
	UCameraAnimationSequence* sequence, FCameraAnimationParams params)
{
	FCameraAnimationHandle handle;
	if (!sequence)
	{
		return handle;
	}
	handle.AnimationID = NextId;
	handle.InstanceID = NextId;
	NextId = uint16((NextId + 1) % UINT16_MAX);

	const float duration = params.DurationOverride > 0.f ? params.DurationOverride : sequence->Duration;
	const bool isEndless = params.bLoop && params.DurationOverride <= 0.f;
	ActiveAnimations.Add(
		{handle, params, isEndless || params.PlayRate <= 0.f ? TNumericLimits<float>::Max() : duration / params.PlayRate});

	FVisualRecord record{EVisualRecord::CameraAnimation};
	record.Object = CameraOwner.Get();
	record.Asset = sequence;
	record.Values = {params.PlayRate, params.Scale};
	VisualRecords::Add(MoveTemp(record));
	return handle;
}

void UCameraAnimationCameraModifier::StopCameraAnimation(const FCameraAnimationHandle& handle, bool immediate)
{
	const int32 index =
		ActiveAnimations.IndexOfByPredicate([&handle](const FActiveAnimation& animation) { return animation.Handle == handle; });
	if (index == INDEX_NONE)
	{
		return;
	}
	FActiveAnimation& animation = ActiveAnimations[index];
	animation.TimeLeft = FMath::Min(animation.TimeLeft, animation.Params.EaseOutDuration);
	if (immediate || animation.TimeLeft <= 0.f)
	{
		ActiveAnimations.RemoveAt(index);
	}
	FVisualRecord record{EVisualRecord::CameraAnimationStop};
	record.Object = CameraOwner.Get();
	VisualRecords::Add(MoveTemp(record));
}

bool UCameraAnimationCameraModifier::IsCameraAnimationActive(const FCameraAnimationHandle& handle) const
{
	return ActiveAnimations.ContainsByPredicate(
		[&handle](const FActiveAnimation& animation) { return animation.Handle == handle; });
}

void UCameraAnimationCameraModifier::ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov,
	FVector& newViewLocation, FRotator& newViewRotation, float& newFOV)
{
	Super::ModifyCamera(deltaTime, viewLocation, viewRotation, fov, newViewLocation, newViewRotation, newFOV);
	for (FActiveAnimation& animation : ActiveAnimations)
	{
		animation.TimeLeft -= deltaTime;
	}
	ActiveAnimations.RemoveAll([](const FActiveAnimation& animation) { return animation.TimeLeft <= 0.f; });
}
