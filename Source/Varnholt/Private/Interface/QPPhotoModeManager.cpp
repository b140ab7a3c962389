#include "Interface/QPPhotoModeManager.h"

#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"
#include "Interface/QPCineCameraComponent.h"
#include "Player/QPPlayerController.h"
#include "VarnholtLog.h"

AQPPhotoModeManager::AQPPhotoModeManager()
{
	PrimaryActorTick.bCanEverTick = true;
	// Runs after everything that moves the character, including corrections from the server, and right before the cameras are updated.
	PrimaryActorTick.TickGroup = TG_PostUpdateWork;
}

AQPPhotoModeManager* AQPPhotoModeManager::Get(const UObject* worldContext)
{
	const AQPWorldSettings* const settings = AQPWorldSettings::Get(worldContext);
	return settings ? settings->GetPhotoModeManager() : nullptr;
}

AQPPlayerController* AQPPhotoModeManager::GetPlayerController() const
{
	return Cast<AQPPlayerController>(GetWorld()->GetFirstPlayerController());
}

AQPCharacterPlayer* AQPPhotoModeManager::GetPlayer() const
{
	const AQPPlayerController* const controller = GetPlayerController();
	return controller ? AQPCharacterPlayer::FindBody(controller->GetPawn()) : nullptr;
}

void AQPPhotoModeManager::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (mIsDebugging)
	{
		Debug_ShowInfo();
	}
	if (!mCurrentSequence.IsPlaying())
	{
		return;
	}
	const AQPCharacterPlayer* const player = GetPlayer();
	if (!player || !player->IsAliveAndWell())
	{
		mCurrentSequence.StopPlayback();
	}
	mOnSequencePlayUpdated.Broadcast(mCurrentSequence.TickPlayback(deltaSeconds));
	if (!mCurrentSequence.IsPlaying())
	{
		OnFlightEnded();
	}
}

void AQPPhotoModeManager::OnFlightEnded()
{
	const AQPPlayerController* const player = GetPlayerController();
	if (player && player->PlayerCameraManager && !player->GetIsPhotoMode())
	{
		// Photo mode keeps the field of view, so that players can take pictures at the end of the camera path.
		player->PlayerCameraManager->UnlockFOV();
	}
	mOnSequencePlayEnded.Broadcast();
}

// Camera path

void AQPPhotoModeManager::ClearSequence()
{
	const bool wasPlaying = mCurrentSequence.IsPlaying();
	mCurrentSequence.StopPlayback();
	mCurrentSequence = FQPSequence();
	if (wasPlaying)
	{
		OnFlightEnded();
	}
}

void AQPPhotoModeManager::PlaySequence()
{
	if (AQPCharacterPlayer* const player = GetPlayer())
	{
		mCurrentSequence.StartPlayback(player);
		mOnSequencePlayStarted.Broadcast();
	}
}

void AQPPhotoModeManager::AddCurrentPlayerLocation(FFrameTime frameTime)
{
	if (const AQPCharacterPlayer* const player = GetPlayer())
	{
		AddPlayerLocation(frameTime, player->GetActorLocation());
	}
}

void AQPPhotoModeManager::AddCurrentPlayerRotation(FFrameTime frameTime)
{
	if (const AQPPlayerController* const controller = GetPlayerController())
	{
		AddPlayerRotation(frameTime, controller->GetControlRotation());
	}
}

void AQPPhotoModeManager::AddCurrentPlayerFOV(FFrameTime frameTime)
{
	const AQPPlayerController* const controller = GetPlayerController();
	if (controller && controller->PlayerCameraManager)
	{
		AddPlayerFOV(frameTime, controller->PlayerCameraManager->GetFOVAngle());
	}
}

void AQPPhotoModeManager::AddCurrentPlayerLocAndRot(FFrameTime frameTime)
{
	AddCurrentPlayerLocation(frameTime);
	AddCurrentPlayerRotation(frameTime);
}

void AQPPhotoModeManager::AddCurrentPlayerAllValues(FFrameTime frameTime)
{
	AddCurrentPlayerLocAndRot(frameTime);
	AddCurrentPlayerFOV(frameTime);
}

template <typename Section>
static void RemoveSection(TArray<Section>& sections, FFrameTime frameTime)
{
	sections.RemoveAll([frameTime](const Section& section) { return section.SectionFrameTime == frameTime; });
}

void AQPPhotoModeManager::RemovePlayerLocation(FFrameTime frameTime)
{
	RemoveSection(mCurrentSequence.LocationTrack.VectorSections, frameTime);
}

void AQPPhotoModeManager::RemovePlayerRotation(FFrameTime frameTime)
{
	RemoveSection(mCurrentSequence.RotationTrack.VectorSections, frameTime);
}

void AQPPhotoModeManager::RemovePlayerFOV(FFrameTime frameTime)
{
	RemoveSection(mCurrentSequence.FOVTrack.FloatSections, frameTime);
}

// Values of the camera path at a given time

void AQPPhotoModeManager::EvaluateFrame(float time, FVector& out_location, FRotator& out_rotation, float& out_FOV)
{
	const AQPCharacterPlayer* const player = GetPlayer();
	if (player && !player->IsDrivingVehicle())
	{
		mCurrentSequence.ApplyFrame(GetPlayerController(), time);
		EvaluateFrameDry(time, out_location, out_rotation, out_FOV);
	}
}

void AQPPhotoModeManager::EvaluateFrameDry(float time, FVector& out_location, FRotator& out_rotation, float& out_FOV) const
{
	if (GetPlayer())
	{
		out_location = GetLocationAtFrame(time);
		out_rotation = GetRotationAtFrame(time);
		out_FOV = GetFOVAtFrame(time);
	}
}

FVector AQPPhotoModeManager::GetLocationAtFrame(float time) const
{
	const TOptional<FVector> location = mCurrentSequence.FindLocation(time);
	const AQPCharacterPlayer* const player = GetPlayer();
	if (!location && !player)
	{
		UE_LOG(LogGame, Error,
			TEXT("AQPPhotoModeManager::GetLocationAtFrame No valid location track or valid player character found"));
		return FVector::ZeroVector;
	}
	return location ? *location : player->GetActorLocation();
}

FRotator AQPPhotoModeManager::GetRotationAtFrame(float time) const
{
	const TOptional<FRotator> rotation = mCurrentSequence.FindRotation(time);
	const AQPPlayerController* const controller = GetPlayerController();
	if (!rotation && !controller)
	{
		UE_LOG(LogGame, Error,
			TEXT("AQPPhotoModeManager::GetRotationAtFrame No valid rotation track or valid player controller found"));
		return FRotator::ZeroRotator;
	}
	return rotation ? *rotation : controller->GetControlRotation();
}

float AQPPhotoModeManager::GetFOVAtFrame(float time) const
{
	const TOptional<float> degrees = mCurrentSequence.FindFOV(time);
	const AQPPlayerController* const controller = GetPlayerController();
	const APlayerCameraManager* const camera = controller ? controller->PlayerCameraManager.Get() : nullptr;
	if (!degrees && !camera)
	{
		UE_LOG(LogGame, Error, TEXT("AQPPhotoModeManager::GetFOVAtFrame No valid FOV track or valid player controller found"));
		return 0.f;
	}
	return degrees ? *degrees : camera->GetFOVAngle();
}

// Camera

void AQPPhotoModeManager::ToggleAdvancedPhotoMode()
{
	if (AQPCharacterPlayer* const player = GetPlayer())
	{
		player->Photo_ToggleAdvancedPhotoMode();
	}
}

void AQPPhotoModeManager::Debug_ShowInfo() const
{
	constexpr int32 Line = 2;
	TArray<FString> lines;
	if (const AQPCharacterPlayer* const player = GetPlayer())
	{
		const UQPCineCameraComponent* const camera = player->GetCinematicCameraComponent();
		if (camera && camera->IsActive())
		{
			camera->GetDebugStrings(lines);
		}
		else
		{
			lines.Add(TEXT("Advanced photomode is disabled\n"));
		}
	}
	mCurrentSequence.GetDebugInfo(lines);
	GEngine->AddOnScreenDebugMessage(Line, -1.f, FColor::White, FString::Join(lines, TEXT("")));
}
