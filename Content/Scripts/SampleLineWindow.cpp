#include "SampleLineWindow.h"

#include "Components/EditableText.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Character/QPCharacterPlayer.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPMapMarkerWrapper.h"
#include "Map/QPMapManager.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerController.h"

void USampleLineWindow::NativeConstruct()
{
	Super::NativeConstruct();
	if (UEditableText* const line = Cast<UEditableText>(GetWidgetFromName(TEXT("Line"))))
	{
		line->OnTextCommitted.AddUniqueDynamic(this, &USampleLineWindow::HearLine);
		SetDefaultFocusWidget(line);
	}
}

void USampleLineWindow::HearLine(const FText& Text, ETextCommit::Type CommitMethod)
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (CommitMethod != ETextCommit::OnEnter || !player || !player->GetGameUI())
	{
		return;
	}
	Take(Text.ToString());
	player->GetGameUI()->PopWidget(this);
}

void USampleChatWindow::Take(const FString& line)
{
	GetOwningPlayer<AQPPlayerController>()->EnterChatMessage(line);
}

void USampleMarkerWindow::Take(const FString& line)
{
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	const UQPMapMarkerWrapper* const subject = Cast<UQPMapMarkerWrapper>(mInteractObject);
	AQPMapManager* const map = AQPMapManager::Get(player);
	// The server may have given it another ID meanwhile, and somebody may have removed it.
	const FMapMarker* const current = subject && map ? map->FindMapMarkerAt(subject->GetMapMarker().Location) : nullptr;
	if (current)
	{
		FMapMarker marker = *current;
		marker.Name = line;
		map->AddIndexedMapMarker(marker);
		player->Server_AddMapMarker(marker);
		map->HighlightMapMarker(player, marker);
	}
}

namespace
{
	/** The number keys choose, while the wheel is open. */
	const FScriptBodyRegistration ChooseEmote(
		TEXT("Emotes.Choose"), MakeScriptBody(
								   [](UQPInteractWidget* wheel, int32 index)
								   {
									   const TCHAR* const emotes[] = {TEXT("Emote_Wave"), TEXT("Emote_Point")};
									   AQPCharacterPlayer* const body = wheel->GetOwningPlayerPawn<AQPCharacterPlayer>();
									   const bool isOne = body && index >= 0 && index < int32(UE_ARRAY_COUNT(emotes));
									   if (isOne)
									   {
										   body->PlayEmote(LoadClass<UQPEmote>(nullptr,
											   *FString::Printf(TEXT("/Game/Players/%s.%s_C"), emotes[index], emotes[index])));
									   }
									   return isOne;
								   }));
}
