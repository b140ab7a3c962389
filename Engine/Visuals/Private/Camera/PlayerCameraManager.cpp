#include "Camera/PlayerCameraManager.h"

#include "Camera/CameraModifier.h"
#include "CameraAnimationCameraModifier.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

APlayerCameraManager::APlayerCameraManager(const FObjectInitializer& initializer) : Super(initializer)
{
	DefaultModifiers.Add(UCameraAnimationCameraModifier::StaticClass());
}

void APlayerCameraManager::InitializeFor(APlayerController* controller)
{
	PCOwner = controller;
	for (const TSubclassOf<UCameraModifier>& type : DefaultModifiers)
	{
		AddNewCameraModifier(type);
	}
	SetViewTarget(controller);
}

APawn* APlayerCameraManager::GetViewTargetPawn() const
{
	const AController* const controller = Cast<AController>(ViewTarget.Get());
	return controller ? controller->GetPawn() : Cast<APawn>(ViewTarget.Get());
}

void APlayerCameraManager::SetViewTarget(AActor* target, FViewTargetTransitionParams)
{
	ViewTarget = target ? target : PCOwner.Get();
	ClientView.Reset();
	UpdateCamera(0.f);
}

void APlayerCameraManager::GetCameraViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	outLocation = CameraCachePOV.Location;
	outRotation = CameraCachePOV.Rotation;
}

void APlayerCameraManager::UpdateCamera(float deltaTime)
{
	if (!IsValid(ViewTarget))
	{
		ViewTarget = PCOwner;
	}
	FMinimalViewInfo view;
	UpdateView(view, deltaTime);
	if (ClientView && bUseClientSideCameraUpdates)
	{
		view.Location = ClientView->GetLocation();
		view.Rotation = ClientView->Rotator();
	}
	CameraCachePOV = view;
	if (ULocalPlayer* const player = PCOwner->GetLocalPlayer())
	{
		player->LastViewLocation = view.Location;
		SendClientView(deltaTime);
	}
}

void APlayerCameraManager::UpdateView(FMinimalViewInfo& outView, float deltaTime)
{
	outView.FOV = DefaultFOV;
	outView.AspectRatio = DefaultAspectRatio;
	ViewTarget->CalcCamera(deltaTime, outView);
	ForEachCameraModifier(
		[&](UCameraModifier* modifier)
		{
			if (!modifier->IsDisabled())
			{
				const FMinimalViewInfo before = outView;
				modifier->ModifyCamera(
					deltaTime, before.Location, before.Rotation, before.FOV, outView.Location, outView.Rotation, outView.FOV);
			}
			return true;
		});
}

void APlayerCameraManager::ProcessViewRotation(float deltaTime, FRotator& viewRotation, FRotator& deltaRotation)
{
	ForEachCameraModifier(
		[&](UCameraModifier* modifier) {
			return modifier->IsDisabled() ||
				   !modifier->ProcessViewRotation(GetViewTarget(), deltaTime, viewRotation, deltaRotation);
		});
	viewRotation += deltaRotation;
	viewRotation.Pitch = FMath::Clamp(FRotator::NormalizeAxis(viewRotation.Pitch), double(ViewPitchMin), double(ViewPitchMax));
	deltaRotation = FRotator::ZeroRotator;
}

namespace
{
	/** Stores pitch and yaw in a single number, with 16 bits for each angle. This saves network traffic. */
	int32 PackAngles(const FRotator& rotation)
	{
		const auto pack = [](double angle)
		{ return uint32(FMath::RoundToInt(FRotator::ClampAxis(angle) * 65536. / 360.)) & 0xffff; };
		return int32(pack(rotation.Pitch) << 16 | pack(rotation.Yaw));
	}

	FRotator UnpackAngles(int32 angles)
	{
		const auto unpack = [](uint32 packed) { return FRotator::NormalizeAxis((packed & 0xffff) * 360. / 65536.); };
		return FRotator(unpack(uint32(angles) >> 16), unpack(uint32(angles)), 0);
	}
}

void APlayerCameraManager::SendClientView(float deltaTime)
{
	// Sends the view regularly even if it has not changed, because the last message may have been lost.
	constexpr float resendSeconds = 0.2f;
	constexpr double noticeable = 0.5;
	SecondsSinceSent += deltaTime;
	if (GetNetMode() != NM_Client || !(bUseClientSideCameraUpdates || bShouldSendClientSideCameraUpdate))
	{
		return;
	}
	const int32 angles = PackAngles(CameraCachePOV.Rotation);
	const bool isNew = angles != SentAngles || FVector::Dist(CameraCachePOV.Location, SentLocation) > noticeable;
	if (isNew || SecondsSinceSent >= resendSeconds || bShouldSendClientSideCameraUpdate)
	{
		bShouldSendClientSideCameraUpdate = false;
		SentLocation = CameraCachePOV.Location;
		SentAngles = angles;
		SecondsSinceSent = 0.f;
		PCOwner->ServerUpdateCamera(SentLocation, SentAngles);
	}
}

void APlayerController::ServerUpdateCamera_Implementation(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw)
{
	if (PlayerCameraManager)
	{
		PlayerCameraManager->SetClientView(CamLoc, UnpackAngles(CamPitchAndYaw));
	}
}

void APlayerCameraManager::SetClientView(const FVector& location, const FRotator& rotation)
{
	if (!location.ContainsNaN())
	{
		ClientView = FTransform(rotation, location);
	}
}

UCameraModifier* APlayerCameraManager::AddNewCameraModifier(TSubclassOf<UCameraModifier> type)
{
	if (!type)
	{
		return nullptr;
	}
	UCameraModifier* const modifier = NewObject<UCameraModifier>(this, type);
	const int32 later = ModifierList.IndexOfByPredicate(
		[modifier](const UCameraModifier* other) { return other->Priority > modifier->Priority; });
	ModifierList.Insert(modifier, later == INDEX_NONE ? ModifierList.Num() : later);
	modifier->AddedToCamera(this);
	return modifier;
}

UCameraModifier* APlayerCameraManager::FindCameraModifierByClass(TSubclassOf<UCameraModifier> type) const
{
	const TObjectPtr<UCameraModifier>* const found =
		ModifierList.FindByPredicate([&type](const UCameraModifier* modifier) { return modifier->GetClass() == type; });
	return found ? found->Get() : nullptr;
}

void APlayerCameraManager::ForEachCameraModifier(TFunctionRef<bool(UCameraModifier*)> function)
{
	const TArray<TObjectPtr<UCameraModifier>> modifiers = ModifierList;
	for (UCameraModifier* const modifier : modifiers)
	{
		if (!function(modifier))
		{
			return;
		}
	}
}

bool APlayerCameraManager::RemoveCameraModifier(UCameraModifier* modifier)
{
	return ModifierList.Remove(modifier) > 0;
}

UWorld* UCameraModifier::GetWorld() const
{
	return CameraOwner ? CameraOwner->GetWorld() : nullptr;
}

void UCameraModifier::ModifyCamera(float, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
	FRotator& newViewRotation, float& newFOV)
{
	newViewLocation = viewLocation;
	newViewRotation = viewRotation;
	newFOV = fov;
}
