#include "Camera/CameraComponent.h"

#include "Camera/CameraTypes.h"
#include "CineCameraComponent.h"
#include "CineCameraSettings.h"
#include "GameFramework/Pawn.h"

UCameraComponent::UCameraComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	bAutoActivate = true;
}

void UCameraComponent::GetCameraView(float, FMinimalViewInfo& desiredView)
{
	const APawn* const pawn = bUsePawnControlRotation ? Cast<APawn>(GetOwner()) : nullptr;
	if (pawn && pawn->GetController())
	{
		SetWorldRotation(pawn->GetViewRotation());
	}
	// The camera's socket may have moved since the last update, for example that of a spring arm.
	UpdateComponentToWorld();
	const FTransform view = AdditiveOffset * GetComponentTransform();
	desiredView.Location = view.GetLocation();
	desiredView.Rotation = view.Rotator();
	desiredView.FOV = FieldOfView + AdditiveFOVOffset;
	desiredView.AspectRatio = AspectRatio;
	desiredView.bConstrainAspectRatio = bConstrainAspectRatio;
	desiredView.PostProcessBlendWeight = PostProcessBlendWeight;
	desiredView.PostProcessSettings = PostProcessSettings;
}

void UCameraComponent::AddAdditiveOffset(const FTransform& transform, float fov)
{
	AdditiveOffset = AdditiveOffset * transform;
	AdditiveFOVOffset += fov;
}

void UCameraComponent::GetAdditiveOffset(FTransform& outTransform, float& outFov) const
{
	outTransform = AdditiveOffset;
	outFov = AdditiveFOVOffset;
}

void UCameraComponent::ClearAdditiveOffset()
{
	AdditiveOffset = FTransform::Identity;
	AdditiveFOVOffset = 0.f;
}

UCineCameraComponent::UCineCameraComponent(const FObjectInitializer& initializer)
	: Super(initializer), CurrentAperture(GetDefault<UCineCameraSettings>()->DefaultLensFStop)
{
}

void UCineCameraComponent::GetCameraView(float deltaTime, FMinimalViewInfo& desiredView)
{
	Super::GetCameraView(deltaTime, desiredView);
	const FCameraTrackingFocusSettings& tracking = FocusSettings.TrackingFocusSettings;
	const AActor* const tracked =
		FocusSettings.FocusMethod == ECameraFocusMethod::Tracking ? tracking.ActorToTrack.Get() : nullptr;
	CurrentFocusDistance =
		FocusSettings.FocusOffset +
		(tracked ? float(FVector::Dist(desiredView.Location, tracked->GetTransform().TransformPosition(tracking.RelativeOffset)))
				 : FocusSettings.ManualFocusDistance);
}

namespace
{
	UCameraComponent* FindActiveCamera(const AActor& actor)
	{
		for (UActorComponent* const component : actor.GetComponents())
		{
			UCameraComponent* const camera = Cast<UCameraComponent>(component);
			if (camera && camera->IsActive())
			{
				return camera;
			}
		}
		return nullptr;
	}
}

void AActor::CalcCamera(float deltaTime, FMinimalViewInfo& outView)
{
	if (UCameraComponent* const camera = FindActiveCamera(*this))
	{
		camera->GetCameraView(deltaTime, outView);
	}
	else
	{
		GetActorEyesViewPoint(outView.Location, outView.Rotation);
	}
}
