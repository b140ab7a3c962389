#include "Character/QPCharacterPlayer.h"
#include "PlayerCamera.h"
#include "Player/QPPlayerCinematicDriver.h"

// A player without a person. On the server it counts as somebody who plays there (IsLocallyControlled).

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
		// Its name may be wanted again at once.
		driver->Rename(nullptr, GetTransientPackage());
		driver->MarkAsGarbage();
	}
}
