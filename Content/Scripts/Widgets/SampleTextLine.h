#pragma once

#include "Interface/QPEditableText.h"
#include "SampleTextLine.generated.h"

struct FKeyEvent;

/** Returns true if the key only types text while a text field has the focus. Escape, up, down and gamepad buttons keep their function. */
bool IsForTyping(const FKeyEvent& event);

/** Text field of a menu. For players with a gamepad it opens the on-screen keyboard. */
UCLASS()
class USampleTextLine : public UQPEditableText
{
	GENERATED_BODY()
public:
	/** Maximum length of most texts in server calls. */
	static constexpr int32 MaxNameLength = 250;

	/** Has to be called in the menu's `NativeOnKeyDown`. Returns true if the key has opened the on-screen keyboard. */
	bool OpenKeyboard(const FKeyEvent& event);
	/** Called by the button beside the field, because on the map the gamepad's pointer can only press buttons. */
	void BeginToWrite();

private:
	void ShowKeyboard();
	UFUNCTION()
	void HearVirtualKeyboard(bool bCanceled, const FText& NewText);
};
