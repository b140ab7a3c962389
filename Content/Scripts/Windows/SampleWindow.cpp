#include "SampleWindow.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseableInterface.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "SampleWidgets.h"

UQPRemoteCallObject* USampleWindow::FindRequests(TSubclassOf<UQPRemoteCallObject> type) const
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	return player ? player->GetRemoteCallObjectOfClass(type) : nullptr;
}

void USampleWindow::NativeConstruct()
{
	Super::NativeConstruct();
	bWasOpened = false;
	SecondsWaiting = 0.f;
	bIsOfThing = mInteractObject && mInteractObject->Implements<UQPUseableInterface>();
	BindSampleButtons(*this);
	if (USampleRequests* const requests = bIsOfThing ? Ask() : nullptr)
	{
		requests->Server_Open(Cast<AActor>(mInteractObject));
	}
}

bool USampleWindow::IsAtHand() const
{
	if (!bIsOfThing)
	{
		return !mInteractObject || IsValid(mInteractObject.Get());
	}
	const AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
	// Checks the distance too, because a truck may drive away with its trunk open.
	return body && body->CanReach(Cast<AActor>(mInteractObject));
}

bool USampleWindow::HasServerOpened() const
{
	const USampleRequests* const requests = Ask();
	return !bIsOfThing || (requests && mInteractObject && requests->GetOpened() == mInteractObject);
}

bool USampleWindow::IsOpen() const
{
	// If the player closes a window and opens it again at once, the server's answers to the first time may arrive only now. They say that
	// the object is open, then that it is closed, and then that it is open again.
	return IsAtHand() && (bWasOpened || HasServerOpened());
}

void USampleWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	// Gives the server time to answer.
	constexpr float longestWait = 5.f;
	const bool isAtHand = IsAtHand();
	const bool isOpened = isAtHand && HasServerOpened();
	bWasOpened |= isOpened;
	SecondsWaiting = isOpened ? 0.f : SecondsWaiting + deltaTime;
	// True if another player has opened the workbench first. The HUD names that player once the window is closed.
	const bool isTaken = isAtHand && !isOpened && bIsOfThing &&
						 USampleRequests::FindUser(
							 *CastChecked<AActor>(mInteractObject.Get()), AQPCharacterPlayer::FindBody(GetOwningPlayerPawn()));
	if (isTaken || SecondsWaiting > longestWait || (bWasOpened && !isAtHand))
	{
		Close();
	}
}

void USampleWindow::NativeDestruct()
{
	if (USampleRequests* const requests = bIsOfThing ? Ask() : nullptr)
	{
		requests->Server_Close();
	}
	Super::NativeDestruct();
}

void USampleWindow::Close()
{
	CloseWindow(*this);
}

void USampleWindow::Tell(const FString& message)
{
	ShowMessage(*this, FText::FromString(message));
}

void USampleRespawnScreen::NativeConstruct()
{
	Super::NativeConstruct();
	if (AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>())
	{
		player->OnFinishRespawn.AddUniqueDynamic(this, &USampleRespawnScreen::Close);
	}
}

void USampleRespawnScreen::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	// Also checks the state in each frame, because the player may have respawned before this screen was created. OnFinishRespawn is not
	// called again then.
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	const bool isRespawning = player && player->IsRespawning();
	if (Exchange(bIsRespawning, isRespawning) && !isRespawning)
	{
		Close();
	}
}

void USampleRespawnScreen::Close()
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr)
	{
		hud->CloseRespawnUI();
	}
}
