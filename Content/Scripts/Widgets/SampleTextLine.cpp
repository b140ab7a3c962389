#include "SampleTextLine.h"

#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Player/QPVirtualKeyboardLibrary.h"
#include "Widgets/SWidget.h"

bool IsForTyping(const FKeyEvent& event)
{
	const FKey& key = event.GetKey();
	return key != EKeys::Escape && key != EKeys::Up && key != EKeys::Down && !key.IsGamepadKey();
}

bool USampleTextLine::OpenKeyboard(const FKeyEvent& event)
{
	if (event.GetKey() != EKeys::Gamepad_FaceButton_Bottom || !HasKeyboardFocus())
	{
		return false;
	}
	ShowKeyboard();
	return true;
}

void USampleTextLine::BeginToWrite()
{
	SetKeyboardFocusAndSelectAllText();
	if (UQPBlueprintFunctionLibrary::IsUsingController(this))
	{
		ShowKeyboard();
	}
}

void USampleTextLine::ShowKeyboard()
{
	FQPOnVirtualKeyboardClosedDelegate whenClosed;
	whenClosed.BindDynamic(this, &USampleTextLine::HearVirtualKeyboard);
	UQPVirtualKeyboardLibrary::ShowVirtualKeyboard(GetText(), whenClosed, EQPVirtualKeyboardType::DEFAULT);
}

void USampleTextLine::HearVirtualKeyboard(bool bCanceled, const FText& NewText)
{
	if (!bCanceled)
	{
		SetText(NewText);
		// Confirming the on-screen keyboard counts as pressing Enter.
		OnTextCommitted.Broadcast(NewText, ETextCommit::OnEnter);
	}
}
