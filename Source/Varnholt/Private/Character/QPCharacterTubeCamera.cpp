// Camera in hypertubes. It rises above the body, moves further back in steep tubes, and leans in curves. After the trip, all of this fades
// out.

#include "Camera/CameraComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/GameInstance.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/SpringArmComponent.h"
#include "Math/RotationMatrix.h"
#include "PlayerCamera.h"
#include "Settings/QPGameUserSettings.h"

FVector AQPCharacterPlayer::FCamera::TickInTube(float deltaSeconds)
{
	constexpr float HighestLift = 110;
	constexpr float RiseSpeed = 950;
	constexpr float FallSpeed = 300;
	const UQPCharacterMovementComponent& movement = *mPlayer.GetQPMovementComponent();
	const bool isInTube = movement.IsInHyperPipe();
	if (!isInTube && mTubeLift <= 0)
	{
		return FVector::ZeroVector;
	}
	mTubeLift = FMath::Clamp(mTubeLift + deltaSeconds * (isInTube ? RiseSpeed : -FallSpeed), 0.f, HighestLift);
	if (mTubeLift <= 0)
	{
		LeaveTube();
		return FVector::ZeroVector;
	}
	LeanInTube(deltaSeconds);

	const FVector way = movement.GetPipeTravelDirectionWorld();
	const FVector forward = mPlayer.mCameraComponent->GetForwardVector();
	const FVector ahead = (forward + (way | forward) * way).GetSafeNormal();
	const float rise = float(FMath::Abs(way.Z));
	const float steepness = FMath::Clamp((rise - 0.4f) * 5, 0.f, 1.f);
	const float distance = 100 + (80 - 60 * FMath::Max(rise - 0.6f, 0.f)) * steepness;
	mPlayer.mSpringArmComponent->ExtraArmLength = distance * mTubeLift / HighestLift;
	return FVector(0, 0, mTubeLift * (1 - steepness)) - ahead * (steepness * mTubeLift);
}

void AQPCharacterPlayer::FCamera::LeaveTube()
{
	mTubeLift = 0;
	mPlayer.mSpringArmComponent->ExtraArmLength = 0;
	mPlayer.mCameraComponent->ClearAdditiveOffset();
	ShowRush(0);
}

/** Sets the strength of the speed effect on the local player's screen, even if the player no longer controls this character. */
void AQPCharacterPlayer::FCamera::ShowRush(float strength) const
{
	const UGameInstance* const game = mPlayer.IsCinematicControlled() ? nullptr : mPlayer.GetGameInstance();
	const APlayerController* const player = game ? game->GetFirstLocalPlayerController(mPlayer.GetWorld()) : nullptr;
	if (player && player->PlayerCameraManager)
	{
		player->PlayerCameraManager->SetCameraEffect(strength);
	}
}

void AQPCharacterPlayer::FCamera::ListenToSettings(bool listen)
{
	const FString option(TEXT("QP.CameraMoveFeedback"));
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!settings)
	{
		return;
	}
	FOptionUpdated listener;
	listener.BindDynamic(&mPlayer, &AQPCharacterPlayer::OnUserSettingsUpdated);
	if (listen)
	{
		settings->SubscribeToDynamicOptionUpdate(option, listener);
		mPlayer.OnUserSettingsUpdated(option);
	}
	else
	{
		settings->UnsubscribeToDynamicOptionUpdate(option, listener);
	}
}

void AQPCharacterPlayer::OnUserSettingsUpdated(FString option)
{
	mCamera->mMoveFeedback = UQPGameUserSettings::GetQPGameUserSettings()->GetFloatOptionValue(option);
}

void AQPCharacterPlayer::FCamera::LeanInTube(float deltaSeconds)
{
	constexpr float WidenSpeed = 8;
	constexpr float StraightenSpeed = 18;
	constexpr float MostWidening = 30;
	constexpr double LeastUp = 0.2;
	const UQPCharacterMovementComponent& movement = *mPlayer.GetQPMovementComponent();
	FTransform lean;
	float widening = 0;
	mPlayer.mCameraComponent->GetAdditiveOffset(lean, widening);
	mPlayer.mCameraComponent->ClearAdditiveOffset();
	if (mMoveFeedback <= 0)
	{
		ShowRush(0);
		return;
	}
	const float share = FMath::Min(WidenSpeed * deltaSeconds, 1.f);
	if (!movement.IsInHyperPipe())
	{
		const double rest = 1 - FMath::Min(StraightenSpeed * deltaSeconds, 1.f);
		widening *= 1 - share;
		mPlayer.mCameraComponent->AddAdditiveOffset(
			FTransform(FQuat::Slerp(FQuat::Identity, lean.GetRotation(), rest), lean.GetTranslation() * rest), widening);
		ShowRush(mMoveFeedback * widening);
		return;
	}
	const float ahead = float(mPlayer.mCameraComponent->GetForwardVector() | movement.GetPipeTravelDirectionWorld());
	const float wanted = FMath::Clamp(FMath::Abs(movement.GetPipeVelocity()) * ahead * 0.06f, 0.f, MostWidening);
	widening += (wanted - widening) * share;
	const FVector aside = mPlayer.mCameraComponent->GetComponentTransform().InverseTransformVectorNoScale(
							  movement.GetPipeHyperDataRef().mSmoothedPipeLean * FVector(1, 1, 0.1)) *
						  mMoveFeedback;
	FVector up = FVector(-0.45 * aside.X, -0.5 * aside.Y, 1 - 0.5 * aside.Z).GetSafeNormal();
	up.Z = FMath::Max(up.Z, LeastUp);
	mPlayer.mCameraComponent->AddAdditiveOffset(
		FTransform(
			FRotationMatrix::MakeFromZX(up.GetSafeNormal(), FVector::ForwardVector).ToQuat(), aside * FVector(-9, -10, -10)),
		widening);
	ShowRush(mMoveFeedback * widening);
}
