#include "Player/QPVirtualKeyboardLibrary.h"

#include "Framework/Application/SlateApplication.h"
#include "Misc/CoreGlobals.h"
#include "Widgets/Input/IVirtualKeyboardEntry.h"

namespace
{
	/** Text on the keyboard, and the callback for the result. */
	class FQPVirtualKeyboardEntry final : public IVirtualKeyboardEntry
	{
	public:
		void SetTextFromVirtualKeyboard(const FText& newText, ETextEntryType textEntryType) override
		{
			const bool isCanceled = textEntryType == ETextEntryType::TextEntryCanceled;
			if (isCanceled || textEntryType == ETextEntryType::TextEntryAccepted)
			{
				// Calls a copy of the delegate, because the callback may open the keyboard again and thereby overwrite ClosedDelegate.
				const FQPOnVirtualKeyboardClosedDelegate closed = ClosedDelegate;
				closed.ExecuteIfBound(isCanceled, newText);
			}
		}
		void SetSelectionFromVirtualKeyboard(int32, int32) override {}
		bool GetSelection(int32&, int32&) override { return false; }
		FText GetText() const override { return Text; }
		FText GetHintText() const override { return FText(); }
		EKeyboardType GetVirtualKeyboardType() const override { return Type; }
		FVirtualKeyboardOptions GetVirtualKeyboardOptions() const override { return FVirtualKeyboardOptions(); }
		bool IsMultilineEntry() const override { return false; }

		FText Text;
		FQPOnVirtualKeyboardClosedDelegate ClosedDelegate;
		EKeyboardType Type = Keyboard_Default;
	};
}

void UQPVirtualKeyboardLibrary::ShowVirtualKeyboard(
	FText InitialText, FQPOnVirtualKeyboardClosedDelegate ClosedDelegate, EQPVirtualKeyboardType KeyboardType)
{
	check(IsInGameThread());
	static const TSharedRef<FQPVirtualKeyboardEntry> entry = MakeShared<FQPVirtualKeyboardEntry>();
	entry->Text = InitialText;
	entry->ClosedDelegate = ClosedDelegate;
	switch (KeyboardType)
	{
	case EQPVirtualKeyboardType::DEFAULT:
		entry->Type = Keyboard_Default;
		break;
	case EQPVirtualKeyboardType::NUMBER:
		entry->Type = Keyboard_Number;
		break;
	}
	FSlateApplication::Get().ShowVirtualKeyboard(true, 0, entry);
}
