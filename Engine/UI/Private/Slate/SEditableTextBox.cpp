#include "Widgets/Input/SEditableTextBox.h"

void SEditableTextBox::Construct(const FArguments& arguments)
{
	BoundText = arguments._Text;
	LastBoundText = BoundText.Get();
	Text = LastBoundText;
	HintText = arguments._HintText;
	OnTextChanged = arguments._OnTextChanged;
	OnTextCommitted = arguments._OnTextCommitted;
	OnKeyDownHandler = arguments._OnKeyDownHandler;
}

static bool IsSame(const FText& a, const FText& b)
{
	return a.ToString().Equals(b.ToString(), ESearchCase::CaseSensitive);
}

void SEditableTextBox::Tick(const FGeometry&, const double, const float)
{
	if (BoundText.IsBound() && !IsSame(BoundText.Get(), LastBoundText))
	{
		LastBoundText = BoundText.Get();
		Text = LastBoundText;
	}
}

void SEditableTextBox::SetText(const FText& text)
{
	if (!IsSame(text, Text))
	{
		Text = text;
		bIsAllSelected = false;
		OnTextChanged.ExecuteIfBound(text);
	}
}

/** Returns the text without its last character, which may consist of two UTF-16 code units. */
static FString WithoutLastCharacter(const FString& text)
{
	const auto isHalf = [&](int32 fromEnd, uint32 kind)
	{ return text.Len() >= fromEnd && (text[text.Len() - fromEnd] & 0xfc00u) == kind; };
	return text.LeftChop(isHalf(1, 0xdc00) && isHalf(2, 0xd800) ? 2 : 1);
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
		Edit(bIsAllSelected ? FString() : WithoutLastCharacter(Text.ToString()));
		return FReply::Handled();
	}
	// Keys that type characters, and modifier keys, count as handled, so that the game does not receive them.
	return key.TypesText() || key.IsModifierKey() ? FReply::Handled() : FReply::Unhandled();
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
