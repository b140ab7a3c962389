#include "SampleLineWindow.h"

#include "Components/EditableText.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPMapMarkerWrapper.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPVirtualKeyboardLibrary.h"
#include "SampleChoice.h"
#include "SampleDecorRequests.h"
#include "SampleTextLine.h"
#include "SampleWidgets.h"

void USampleLineWindow::NativeConstruct()
{
	Super::NativeConstruct();
	if (UEditableText* const line = Cast<UEditableText>(GetWidgetFromName(TEXT("Line"))))
	{
		line->OnTextCommitted.AddUniqueDynamic(this, &USampleLineWindow::HearLine);
		SetDefaultFocusWidget(line);
		if (UQPBlueprintFunctionLibrary::IsUsingController(this))
		{
			FQPOnVirtualKeyboardClosedDelegate whenClosed;
			whenClosed.BindDynamic(this, &USampleLineWindow::HearVirtualKeyboard);
			UQPVirtualKeyboardLibrary::ShowVirtualKeyboard(line->GetText(), whenClosed, EQPVirtualKeyboardType::DEFAULT);
		}
	}
}

void USampleLineWindow::HearVirtualKeyboard(bool bCanceled, const FText& NewText)
{
	bCanceled ? CloseWindow(*this) : HearLine(NewText, ETextCommit::OnEnter);
}

FReply USampleLineWindow::NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	// Ignores repeated events of the enter key that opened the window, because the player may still hold it down.
	return event.GetKey() == EKeys::Enter && event.IsRepeat() ? FReply::Handled()
															  : Super::NativeOnPreviewKeyDown(geometry, event);
}

FReply USampleLineWindow::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	const FReply reply = Super::NativeOnKeyDown(geometry, event);
	return IsForTyping(event) ? FReply::Handled() : reply;
}

void USampleLineWindow::HearLine(const FText& Text, ETextCommit::Type CommitMethod)
{
	if (CommitMethod == ETextCommit::OnEnter && GetOwningPlayer())
	{
		Take(Text.ToString());
		CloseWindow(*this);
	}
}

void USampleChatWindow::Take(const FString& line)
{
	GetOwningPlayer<AQPPlayerController>()->EnterChatMessage(line);
}

void USampleMarkerWindow::NativeConstruct()
{
	Super::NativeConstruct();
	ChosenIcon = INDEX_NONE;
	if (USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(TEXT("Icon"))))
	{
		choice->OfferIcons(TEXT("Icon"), false,
			[this](int32 icon)
			{
				ChosenIcon = icon;
				// Returns the focus to the text field, so that the player can continue to type the name.
				GetWidgetFromName(TEXT("Line"))->SetUserFocus(GetOwningPlayer());
			});
		choice->Show(INDEX_NONE);
	}
}

void USampleMarkerWindow::Take(const FString& line)
{
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	const UQPMapMarkerWrapper* const subject = Cast<UQPMapMarkerWrapper>(mInteractObject);
	AQPMapManager* const map = AQPMapManager::Get(player);
	// Searches by location, because the server may have changed the marker's ID or removed the marker since the window was opened.
	const FMapMarker* const current = subject && map ? map->FindMapMarkerAt(subject->GetMapMarker().Location) : nullptr;
	USampleDecorRequests* const ask = player->GetRemoteCallObjectOfClass<USampleDecorRequests>();
	if (current && ask)
	{
		const FMapMarker marker = *current;
		ask->Server_NameMarker(marker.Location, line.Left(USampleTextLine::MaxNameLength));
		if (ChosenIcon != INDEX_NONE)
		{
			ask->Server_SetMarkerIcon(marker.Location, ChosenIcon);
		}
		map->HighlightMapMarker(player, marker);
	}
}
