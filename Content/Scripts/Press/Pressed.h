#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "InputCoreTypes.h"
#include "Templates/SharedPointer.h"

class SWidget;
class UEditableText;
class UQPBaseUI;
class USampleChoice;

/** The screen of the player at this machine; null without a player. */
const UQPBaseUI* GetScreen();
/** Whether there is a line to write in. */
bool HasLine();

/** "hello", "all" from one word to another. */
FString JoinWords(const TArray<FString>& words, int32 first, int32 end);

/** A button of the screen, or a key: what somebody can hold down. Or a line with a name, for the words behind it. */
class FPressed
{
public:
	/** @param words   its name comes first, and the rest is to be written: `GetRest`. Not valid while there is nothing of that name. */
	explicit FPressed(const TArray<FString>& words);

	bool IsValid() const { return Button || Line || Key.IsValid(); }
	bool IsKey() const { return Key.IsValid(); }
	bool IsOnScreen() const { return Button || Line; }
	const FKey& GetKey() const { return Key; }
	/** Of the mouse, or what a gamepad has for it: with the build gun, both do the same. */
	bool IsClick() const { return Key == EKeys::LeftMouseButton || Key == EKeys::Gamepad_RightTrigger; }
	/** The line for these words only comes with the press. */
	bool OpensLine() const { return !Rest.IsEmpty() && !Choice && !Line && !HasLine(); }
	const FString& GetRest() const { return Rest; }

	/** Into the line that is there, or by choosing it. False when there is no such choice, as the log says then. */
	bool Write() const;
	void Hold(bool isHeld) const;
	void Tap() const
	{
		Hold(true);
		Hold(false);
	}

private:
	TSharedPtr<SWidget> Button;
	/** The line to write in beside the button, if it has one of its own. */
	UEditableText* Line = nullptr;
	/** What the button is, when the words behind it choose something. */
	const USampleChoice* Choice = nullptr;
	/** What was named is the line itself, and there is nothing to press. */
	bool IsLine = false;
	FKey Key;
	FString Rest;
};
