#include "SamplePopup.h"

#include "Components/Button.h"
#include "Components/NamedSlot.h"
#include "Components/TextBlock.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPCreateOfflineSessionPrompt.h"

static void ShowText(const USamplePopup& popup, const TCHAR* name, const FText& text)
{
	if (UTextBlock* const block = Cast<UTextBlock>(popup.GetWidgetFromName(name)))
	{
		block->SetText(text);
	}
}

void USamplePopup::Show(const FPopupData& data)
{
	FText title = data.Title;
	FText body = data.Body;
	UNamedSlot* const place = Cast<UNamedSlot>(GetWidgetFromName(TEXT("Content")));
	if (data.PopupContent && place)
	{
		place->AddChild(data.PopupContent);
		data.PopupContent->mPopupWidget = this;
		data.PopupContent->SetInstigatorAndInitialize(data.Instigator);
		data.PopupContent->SetOptionalTextElements(title, body);
	}
	ShowText(*this, TEXT("Title"), title);
	ShowText(*this, TEXT("Body"), body);
	mInstigator = data.Instigator;

	UButton* const okay = Cast<UButton>(GetWidgetFromName(TEXT("Okay")));
	UButton* const cancel = Cast<UButton>(GetWidgetFromName(TEXT("Cancel")));
	if (okay && cancel)
	{
		okay->SetVisibility(data.ID == EPopupId::PID_NONE ? ESlateVisibility::Collapsed : ESlateVisibility::Visible);
		okay->OnClicked.AddUniqueDynamic(this, &USamplePopup::Confirm);
		cancel->SetVisibility(data.ID == EPopupId::PID_OK_CANCEL ? ESlateVisibility::Visible : ESlateVisibility::Collapsed);
		cancel->OnClicked.AddUniqueDynamic(this, &USamplePopup::Cancel);
	}
}

FEventReply USamplePopup::OnBackKey()
{
	Cancel();
	return FEventReply(true);
}

void USamplePopup::Close(bool isConfirmed)
{
	if (UQPPopupWidgetContent* const content = GetContent())
	{
		isConfirmed ? content->NotifyPopupConfirmed() : content->NotifyPopupCanceled();
	}
	CallPopupClosedClicked(isConfirmed);
	UQPBlueprintFunctionLibrary::ClosePopup(GetOwningPlayer());
}

// What stands in popups.

static const FScriptBodyRegistration PreparePrompt(
	TEXT("Popups.PreparePrompt"), MakeScriptBody(
									  [](UQPCreateOfflineSessionPrompt* prompt, const UObject*)
									  {
										  USamplePopup* const popup = Cast<USamplePopup>(prompt->mPopupWidget);
										  UButton* const play = Cast<UButton>(prompt->GetWidgetFromName(TEXT("Play")));
										  UButton* const cancel = Cast<UButton>(prompt->GetWidgetFromName(TEXT("Cancel")));
										  if (popup && play && cancel)
										  {
											  play->OnClicked.AddUniqueDynamic(popup, &USamplePopup::Confirm);
											  cancel->OnClicked.AddUniqueDynamic(popup, &USamplePopup::Cancel);
										  }
									  }));
static const FScriptBodyRegistration ConfirmPrompt(
	TEXT("Popups.PlayOffline"), MakeScriptBody([](UQPCreateOfflineSessionPrompt* prompt) { prompt->CreateOfflineSession(); }));
static const FScriptBodyRegistration CancelPrompt(
	TEXT("Popups.StayInMenu"), MakeScriptBody([](UQPCreateOfflineSessionPrompt* prompt) { prompt->CancelSessionCreation(); }));
