#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "InputCoreTypes.h"
#include "Templates/SharedPointer.h"

class SWidget;
class UEditableText;
class UQPBaseUI;
class UQPInteractWidget;
class USampleChoice;

/** Returns the screen of the local player. Null without a player. */
const UQPBaseUI* GetScreen();
/** Returns the topmost window that is open during a game, or null. */
UQPInteractWidget* FindWindow();
/** Returns true if a window is open in which the player can type a text. */
bool HasLine();

/** Joins the words from words[first] to words[end - 1] with spaces. Removes the double quotes in which players may write names. */
FString JoinWords(const TArray<FString>& words, int32 first, int32 end);
/** Joins the words from words[first] on with spaces, and keeps double quotes. For texts that players write for each other. */
FString JoinText(const TArray<FString>& words, int32 first);

/** Target of the console command `Press NAME TEXT`: a button, key, choice or text field. */
class FPressed
{
public:
	/** @param words   words after `Press`: the name of the target, then the text */
	explicit FPressed(const TArray<FString>& words);

	bool IsValid() const { return Button || Line || Key.IsValid(); }
	bool IsKey() const { return Key.IsValid(); }
	bool IsOnScreen() const { return Button || Line; }
	const FKey& GetKey() const { return Key; }
	/** Returns true for the primary mouse button and its gamepad equivalent. The build gun treats both alike. */
	bool IsClick() const { return Key == EKeys::LeftMouseButton || Key == EKeys::Gamepad_RightTrigger; }
	/** Returns true if there is text to type, but no text field is open yet. */
	bool OpensLine() const { return !Rest.IsEmpty() && !Choice && !Line && !HasLine(); }
	const FString& GetRest() const { return Rest; }

	/** Types GetRest() into the text field, or selects the option with this name. Returns false if there is no such option. */
	bool Write() const;
	void Hold(bool isHeld) const;
	void Tap() const
	{
		Hold(true);
		Hold(false);
	}

private:
	TSharedPtr<SWidget> Button;
	/** Text field that belongs to the button, if there is one. */
	UEditableText* Line = nullptr;
	/** Choice that the command names, or null. For a choice, Rest is the name of the option to select. */
	const USampleChoice* Choice = nullptr;
	/** True if the command names the text field itself. False if it names the button beside the text field. */
	bool IsLine = false;
	FKey Key;
	FString Rest;
};
