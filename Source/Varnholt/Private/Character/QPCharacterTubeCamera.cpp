// How the camera behaves while its player travels through tubes: it rises above the body, further back the steeper the way, and leans with
// it. Afterwards all that fades.

#include "Camera/CameraComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/GameInstance.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/SpringArmComponent.h"
#include "Math/RotationMatrix.h"
#include "Settings/QPGameUserSettings.h"

FVector AQPCharacterPlayer::TickTubeCamera(float deltaSeconds)
{
	constexpr float HighestLift = 110;
	constexpr float RiseSpeed = 950;
	constexpr float FallSpeed = 300;
	const UQPCharacterMovementComponent& movement = *GetQPMovementComponent();
	const bool isInTube = movement.IsInHyperPipe();
	if (!isInTube && mTubeCameraLift <= 0)
	{
		return FVector::ZeroVector;
	}
	mTubeCameraLift = FMath::Clamp(mTubeCameraLift + deltaSeconds * (isInTube ? RiseSpeed : -FallSpeed), 0.f, HighestLift);
	if (mTubeCameraLift <= 0)
	{
		ResetTubeCamera();
		return FVector::ZeroVector;
	}
	LeanTubeCamera(deltaSeconds);

	const FVector way = movement.GetPipeTravelDirectionWorld();
	const FVector forward = mCameraComponent->GetForwardVector();
	const FVector ahead = (forward + (way | forward) * way).GetSafeNormal();
	const float rise = float(FMath::Abs(way.Z));
	const float steepness = FMath::Clamp((rise - 0.4f) * 5, 0.f, 1.f);
	const float distance = 100 + (80 - 60 * FMath::Max(rise - 0.6f, 0.f)) * steepness;
	mSpringArmComponent->ExtraArmLength = distance * mTubeCameraLift / HighestLift;
	return FVector(0, 0, mTubeCameraLift * (1 - steepness)) - ahead * (steepness * mTubeCameraLift);
}

void AQPCharacterPlayer::ResetTubeCamera()
{
	mTubeCameraLift = 0;
	mSpringArmComponent->ExtraArmLength = 0;
	mCameraComponent->ClearAdditiveOffset();
	ShowRush(0);
}

/** The view of whoever is at this machine, who may have just left the body. */
void AQPCharacterPlayer::ShowRush(float strength) const
{
	const UGameInstance* const game = IsCinematicControlled() ? nullptr : GetGameInstance();
	const APlayerController* const player = game ? game->GetFirstLocalPlayerController(GetWorld()) : nullptr;
	if (player && player->PlayerCameraManager)
	{
		player->PlayerCameraManager->SetCameraEffect(strength);
	}
}

void AQPCharacterPlayer::ListenToCameraMoveFeedback(bool listen)
{
	const FString option(TEXT("QP.CameraMoveFeedback"));
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!settings)
	{
		return;
	}
	FOptionUpdated listener;
	listener.BindDynamic(this, &AQPCharacterPlayer::OnUserSettingsUpdated);
	if (listen)
	{
		settings->SubscribeToDynamicOptionUpdate(option, listener);
		OnUserSettingsUpdated(option);
	}
	else
	{
		settings->UnsubscribeToDynamicOptionUpdate(option, listener);
	}
}

void AQPCharacterPlayer::OnUserSettingsUpdated(FString option)
{
	mCameraMoveFeedback = UQPGameUserSettings::GetQPGameUserSettings()->GetFloatOptionValue(option);
}

void AQPCharacterPlayer::LeanTubeCamera(float deltaSeconds)
{
	constexpr float WidenSpeed = 8;
	constexpr float StraightenSpeed = 18;
	constexpr float MostWidening = 30;
	constexpr double LeastUp = 0.2;
	const UQPCharacterMovementComponent& movement = *GetQPMovementComponent();
	FTransform lean;
	float widening = 0;
	mCameraComponent->GetAdditiveOffset(lean, widening);
	mCameraComponent->ClearAdditiveOffset();
	if (mCameraMoveFeedback <= 0)
	{
		ShowRush(0);
		return;
	}
	const float share = FMath::Min(WidenSpeed * deltaSeconds, 1.f);
	if (!movement.IsInHyperPipe())
	{
		const double rest = 1 - FMath::Min(StraightenSpeed * deltaSeconds, 1.f);
		widening *= 1 - share;
		mCameraComponent->AddAdditiveOffset(
			FTransform(FQuat::Slerp(FQuat::Identity, lean.GetRotation(), rest), lean.GetTranslation() * rest), widening);
		ShowRush(mCameraMoveFeedback * widening);
		return;
	}
	const float ahead = float(mCameraComponent->GetForwardVector() | movement.GetPipeTravelDirectionWorld());
	const float wanted = FMath::Clamp(FMath::Abs(movement.GetPipeVelocity()) * ahead * 0.06f, 0.f, MostWidening);
	widening += (wanted - widening) * share;
	const FVector aside = mCameraComponent->GetComponentTransform().InverseTransformVectorNoScale(
							  movement.GetPipeHyperDataRef().mSmoothedPipeLean * FVector(1, 1, 0.1)) *
						  mCameraMoveFeedback;
	FVector up = FVector(-0.45 * aside.X, -0.5 * aside.Y, 1 - 0.5 * aside.Z).GetSafeNormal();
	up.Z = FMath::Max(up.Z, LeastUp);
	mCameraComponent->AddAdditiveOffset(
		FTransform(
			FRotationMatrix::MakeFromZX(up.GetSafeNormal(), FVector::ForwardVector).ToQuat(), aside * FVector(-9, -10, -10)),
		widening);
	ShowRush(mCameraMoveFeedback * widening);
}
