#include "Widgets/Input/SEditableTextBox.h"

void SEditableTextBox::Construct(const FArguments& arguments)
{
	Text = arguments._Text.Get();
	HintText = arguments._HintText;
	OnTextChanged = arguments._OnTextChanged;
	OnTextCommitted = arguments._OnTextCommitted;
	OnKeyDownHandler = arguments._OnKeyDownHandler;
}

void SEditableTextBox::SetText(const FText& text)
{
	if (!text.ToString().Equals(Text.ToString(), ESearchCase::CaseSensitive))
	{
		Text = text;
		bIsAllSelected = false;
		OnTextChanged.ExecuteIfBound(text);
	}
}

void SEditableTextBox::Edit(FString text)
{
	SetText(FText::FromString(MoveTemp(text)));
}

FReply SEditableTextBox::OnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	if (OnKeyDownHandler.IsBound())
	{
		const FReply reply = OnKeyDownHandler.Execute(geometry, event);
		if (reply.IsEventHandled())
		{
			return reply;
		}
	}
	const FKey& key = event.GetKey();
	if (key == EKeys::Enter)
	{
		OnTextCommitted.ExecuteIfBound(Text, ETextCommit::OnEnter);
		return FReply::Handled();
	}
	if (key == EKeys::BackSpace)
	{
		Edit(bIsAllSelected ? FString() : Text.ToString().LeftChop(1));
		return FReply::Handled();
	}
	// What writes a character is not for the game as well.
	return key.TypesText() && !event.IsControlDown() && !event.IsAltDown() ? FReply::Handled() : FReply::Unhandled();
}

FReply SEditableTextBox::OnKeyChar(const FGeometry&, const FCharacterEvent& event)
{
	if (event.GetCharacter() < ' ')
	{
		return FReply::Unhandled();
	}
	FString text = bIsAllSelected ? FString() : Text.ToString();
	text.AppendChar(event.GetCharacter());
	Edit(MoveTemp(text));
	return FReply::Handled();
}

void SEditableTextBox::OnFocusLost(const FFocusEvent& event)
{
	OnTextCommitted.ExecuteIfBound(
		Text, event.GetCause() == EFocusCause::Cleared ? ETextCommit::OnCleared : ETextCommit::OnUserMovedFocus);
}
