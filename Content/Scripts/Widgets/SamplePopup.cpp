#include "SamplePopup.h"

#include "Components/NamedSlot.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPCreateOfflineSessionPrompt.h"
#include "SampleWidgets.h"

void USamplePopup::Show(const FPopupData& data)
{
	FText title = data.Title;
	FText body = data.Body;
	UNamedSlot* const place = Cast<UNamedSlot>(GetWidgetFromName(TEXT("Content")));
	if (data.PopupContent && place)
	{
		place->AddChild(data.PopupContent);
		BindSampleButtons(*data.PopupContent, *this);
		data.PopupContent->mPopupWidget = this;
		data.PopupContent->SetInstigatorAndInitialize(data.Instigator);
		data.PopupContent->SetOptionalTextElements(title, body);
	}
	ShowText(*this, TEXT("Title"), title);
	ShowText(*this, TEXT("Body"), body);
	mInstigator = data.Instigator;

	BindSampleButtons(*this);
	SetShown(*this, TEXT("Okay"), data.ID != EPopupId::PID_NONE);
	SetShown(*this, TEXT("Cancel"), data.ID == EPopupId::PID_OK_CANCEL);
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

// Popup contents

static const FScriptBodyRegistration ConfirmPrompt(
	TEXT("Popups.PlayOffline"), MakeScriptBody([](UQPCreateOfflineSessionPrompt* prompt) { prompt->CreateOfflineSession(); }));
static const FScriptBodyRegistration CancelPrompt(
	TEXT("Popups.StayInMenu"), MakeScriptBody([](UQPCreateOfflineSessionPrompt* prompt) { prompt->CancelSessionCreation(); }));
