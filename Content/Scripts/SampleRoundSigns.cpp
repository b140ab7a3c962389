#include "SampleRound.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/Application/SlateApplication.h"
#include "Interface/QPGameUI.h"
#include "Map/QPAttentionPingActor.h"
#include "Map/QPMapManager.h"
#include "Online/QPChatManager.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleLineWindow.h"
#include "VisualRecords.h"

// What players tell each other, with keys alone.

void FSampleRound::Write(const FKey& key, const FString& line)
{
	const UQPGameUI* const screen = Player->GetGameUI();
	if (!screen || !screen->ContainsInteractWidgetOfClass(USampleLineWindow::StaticClass()))
	{
		if (CloseWindow())
		{
			Tap(key);
		}
		return;
	}
	FSlateApplication& keyboard = FSlateApplication::Get();
	for (const TCHAR letter : line)
	{
		keyboard.ProcessKeyCharEvent(FCharacterEvent(letter));
	}
	keyboard.ProcessKeyDownEvent(FKeyEvent(EKeys::Enter, FModifierKeysState()));
	keyboard.ProcessKeyUpEvent(FKeyEvent(EKeys::Enter, FModifierKeysState()));
}

void FSampleRound::LookAtGround()
{
	Player->SetControlRotation(FRotator(-30, Player->GetControlRotation().Yaw, 0));
}

void FSampleRound::PlanSigns()
{
	Steps.Add({TEXT("write to the others"),
		[this]
		{
			const FString line = TEXT("I have everything back");
			TArray<FChatMessageStruct> messages;
			AQPChatManager::Get(GetBody()->GetWorld())->GetReceivedChatMessages(messages);
			const bool isThere = messages.ContainsByPredicate([&](const FChatMessageStruct& message)
				{ return message.Sender == Player->PlayerState && message.MessageString == line; });
			if (!isThere)
			{
				Write(EKeys::Enter, line);
			}
			return isThere;
		},
		[] { return FString(TEXT("writes to the others")); }});
	Steps.Add({TEXT("mark a place"),
		[this]
		{
			const AQPMapManager* const map = AQPMapManager::Get(GetBody()->GetWorld());
			if (const FHighlightedMarker* const marker = map->FindHighlightedMarker(Player->GetPlayerState<AQPPlayerState>()))
			{
				Remembered = marker->MarkerID;
				Hold(EKeys::K, false);
				return true;
			}
			LookAtGround();
			Hold(EKeys::K, true);
			Write(EKeys::LeftMouseButton, Name);
			return false;
		},
		[this] { return FString::Printf(TEXT("marks a place on the map, with the number %d"), Remembered); }});
	Steps.Add({TEXT("point at the ground"),
		[this]
		{
			LookAtGround();
			Tap(EKeys::MiddleMouseButton);
			for (const AQPAttentionPingActor* const ping : TActorRange<AQPAttentionPingActor>(GetBody()->GetWorld()))
			{
				if (ping->mOwningPlayerState == Player->PlayerState)
				{
					return true;
				}
			}
			return false;
		},
		[] { return FString(TEXT("points at the ground")); }});
	Steps.Add({TEXT("wave"),
		[this]
		{
			// The first one on the wheel.
			Hold(EKeys::T, true);
			if (Player->GetGameUI()->HasActiveInteractWidget())
			{
				Tap(EKeys::One);
			}
			bool isWaving = false;
			ForEachObjectWithOuter(GetBody(), [&isWaving](const UObject* object) { isWaving |= object->IsA<UQPEmote>(); });
			if (isWaving)
			{
				Hold(EKeys::One, false);
				Hold(EKeys::T, false);
			}
			return isWaving;
		},
		[] { return FString(TEXT("waves")); }});
	Steps.Add({TEXT("turn the wheel of the hotbars"),
		[this]
		{
			if (IsFirstTry())
			{
				Remembered = Player->GetCurrentHotbarIndex();
			}
			const bool hasTurned = Player->GetCurrentHotbarIndex() != Remembered;
			Hold(EKeys::B, !hasTurned);
			if (!hasTurned && Player->GetGameUI()->HasActiveInteractWidget())
			{
				Tap(EKeys::MouseScrollDown);
			}
			return hasTurned;
		},
		[this] { return FString::Printf(TEXT("takes hotbar %d"), Player->GetCurrentHotbarIndex()); }});
	Steps.Add({TEXT("look through the camera"),
		[this]
		{
			Tap(EKeys::P);
			return Player->GetIsPhotoMode();
		},
		[this] { return FString::Printf(TEXT("looks through the camera, %d degrees wide"), Player->GetPhotoModeFOV()); }});
	Steps.Add({TEXT("take a photo"),
		[this]
		{
			Tap(EKeys::LeftMouseButton);
			return VisualRecords::Get(EVisualRecord::Screenshot)
				.ContainsByPredicate([this](const FVisualRecord& photo) { return photo.World == Player->GetWorld(); });
		},
		[] { return FString(TEXT("takes a photo")); }});
	Steps.Add({TEXT("put the camera away"),
		[this]
		{
			Tap(EKeys::P);
			return !Player->GetIsPhotoMode();
		},
		[] { return FString(TEXT("puts the camera away")); }});
}
