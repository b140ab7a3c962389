#include "SampleWindow.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseableInterface.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "SampleRequests.h"
#include "SampleWidgets.h"

USampleRequests* USampleWindow::GetRequests() const
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	return player ? player->GetRemoteCallObjectOfClass<USampleRequests>() : nullptr;
}

void USampleWindow::NativeConstruct()
{
	Super::NativeConstruct();
	bWasOpened = false;
	SecondsOpen = 0.f;
	bIsOfThing = mInteractObject && mInteractObject->Implements<UQPUseableInterface>();
	// If the player opens the same object again at once, the server's answer to closing it is still on its way.
	bIsOutdated = bIsOfThing && IsOpen();
	BindSampleButtons(*this);
	if (USampleRequests* const requests = bIsOfThing ? GetRequests() : nullptr)
	{
		requests->Server_Open(Cast<AActor>(mInteractObject));
	}
}

bool USampleWindow::IsOpen() const
{
	if (!bIsOfThing)
	{
		return !mInteractObject || IsValid(mInteractObject.Get());
	}
	const USampleRequests* const requests = GetRequests();
	const AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
	// Checks the distance too, because a truck may drive away with its trunk open.
	return requests && mInteractObject && requests->GetOpened() == mInteractObject && body &&
		   body->CanReach(Cast<AActor>(mInteractObject));
}

void USampleWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	// Gives the server time to answer.
	constexpr float longestWait = 2.f;
	SecondsOpen += deltaTime;
	const bool isOpen = IsOpen();
	if (!isOpen && (bWasOpened || SecondsOpen > longestWait))
	{
		Close();
	}
	bIsOutdated &= isOpen;
	bWasOpened |= isOpen && !bIsOutdated;
}

void USampleWindow::NativeDestruct()
{
	if (USampleRequests* const requests = bIsOfThing ? GetRequests() : nullptr)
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
