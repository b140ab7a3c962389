#include "SampleWindow.h"

#include "Character/QPCharacterPlayer.h"
#include "Character/QPUseableInterface.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "SampleWidgets.h"
#include "SampleRequests.h"

// Windows.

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
	// Trucks drive away, and then the server takes no more orders for their trunk.
	return requests && mInteractObject && requests->GetOpened() == mInteractObject && body &&
		   body->CanReach(Cast<AActor>(mInteractObject));
}

void USampleWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	// The server's answer may come late.
	constexpr float longestWait = 2.f;
	SecondsOpen += deltaTime;
	const bool isOpen = IsOpen();
	if (!isOpen && (bWasOpened || SecondsOpen > longestWait))
	{
		Close();
	}
	bWasOpened |= isOpen;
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

// Before the player can see the world.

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
	// It may have come after the moment that it waits for.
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
