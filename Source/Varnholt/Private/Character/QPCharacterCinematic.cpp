#include "Character/QPCharacterPlayer.h"
#include "Player/QPPlayerCinematicDriver.h"
#include "PlayerCamera.h"

// Players in cut scenes, whom a cinematic driver moves instead of a person. On the server they count as locally controlled
// (IsLocallyControlled).

FRotator AQPCharacterPlayer::GetViewRotation() const
{
	return mCinematicDriver ? mCinematicDriver->GetDesiredRotation(GetActorRotation()) : Super::GetViewRotation();
}

void AQPCharacterPlayer::SetupCinematicDriver()
{
	if (!mCinematicControlled)
	{
		DestroyCinematicDriver();
		return;
	}
	UClass* const configured = mCinematicPlayerSettings.CinematicDriverClass.LoadSynchronous();
	UClass* const type = configured ? configured : UQPPlayerCinematicDriver::StaticClass();
	if (mCinematicDriver && mCinematicDriver->GetClass() == type)
	{
		return;
	}
	DestroyCinematicDriver();
	mCinematicDriver = NewObject<UQPPlayerCinematicDriver>(this, type, TEXT("CinematicDriver"), RF_Transient);
	mCinematicDriver->AttachToOwner();
	if (HasActorBegunPlay())
	{
		mCamera->Begin();
		UpdatePlayerStatus();
		mCinematicDriver->OwnerBeginPlay();
	}
}

void AQPCharacterPlayer::DestroyCinematicDriver()
{
	if (UQPPlayerCinematicDriver* const driver = mCinematicDriver)
	{
		driver->DestroyCinematicDriver();
		mCinematicDriver = nullptr;
		// Moves the old driver to another package, because the next driver gets the same name.
		driver->Rename(nullptr, GetTransientPackage());
		driver->MarkAsGarbage();
	}
}
