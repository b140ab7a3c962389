#pragma once

#include "Interface/QPEditableText.h"
#include "SampleTextLine.generated.h"

struct FKeyEvent;

/** Whoever writes does nothing else: only keys that close the window, or lead to what is above and below the line, are for others. */
bool IsForTyping(const FKeyEvent& event);

/** The line of a menu. Players with a gamepad fill it with the keyboard on the screen. */
UCLASS()
class USampleTextLine : public UQPEditableText
{
	GENERATED_BODY()
public:
	/** The server refuses calls with longer texts, but for those that are made for them. */
	static constexpr int32 MaxNameLength = 250;

	/** For `NativeOnKeyDown` of the menu: true when the key has brought up the keyboard for it. */
	bool OpenKeyboard(const FKeyEvent& event);
	/** For the button beside the line. On the map, it is all that a gamepad's pointer can press. */
	void BeginToWrite();

private:
	void ShowKeyboard();
	UFUNCTION()
	void HearVirtualKeyboard(bool bCanceled, const FText& NewText);
};
