#pragma once

#include "Internationalization/Text.h"
#include "Types/SlateEnums.h"

enum EKeyboardType : int
{
	Keyboard_Default,
	Keyboard_Number,
	Keyboard_Web,
	Keyboard_Email,
	Keyboard_Password,
	Keyboard_AlphaNumeric
};

struct FVirtualKeyboardOptions
{
	bool bEnableAutocorrect = false;
};

/** A text that a player edits with the virtual keyboard. */
class IVirtualKeyboardEntry
{
public:
	virtual ~IVirtualKeyboardEntry() = default;

	virtual void SetTextFromVirtualKeyboard(const FText& newText, ETextEntryType textEntryType) = 0;
	virtual void SetSelectionFromVirtualKeyboard(int32 selectionStart, int32 selectionEnd) = 0;
	/** Returns false if nothing is selected. */
	virtual bool GetSelection(int32& outSelectionStart, int32& outSelectionEnd) = 0;
	virtual FText GetText() const = 0;
	virtual FText GetHintText() const = 0;
	virtual EKeyboardType GetVirtualKeyboardType() const = 0;
	virtual FVirtualKeyboardOptions GetVirtualKeyboardOptions() const = 0;
	virtual bool IsMultilineEntry() const = 0;
};
