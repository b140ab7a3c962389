#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "InputCoreTypes.h"
#include "Templates/SharedPointer.h"

class SWidget;
class UEditableText;
class UQPBaseUI;
class USampleChoice;

/** Returns the screen of the local player. Null without a player. */
const UQPBaseUI* GetScreen();
/** Returns true if the player can type a text now, because a text field named "Line" or the cheat board is open. */
bool HasLine();

/** Joins the words from `first` to before `end` with spaces. */
FString JoinWords(const TArray<FString>& words, int32 first, int32 end);

/** The button, key, choice or text field that the player names in a `Press` command, and the text after the name. */
class FPressed
{
public:
	/**
	 * @param words   a name, and optionally a text after it, as in "GameName First Steps". GetRest returns the text. If no button, field or
	 * key has the name, the object is invalid
	 */
	explicit FPressed(const TArray<FString>& words);

	bool IsValid() const { return Button || Line || Key.IsValid(); }
	bool IsKey() const { return Key.IsValid(); }
	bool IsOnScreen() const { return Button || Line; }
	const FKey& GetKey() const { return Key; }
	/** Returns true for the primary mouse button and its gamepad equivalent. The build gun treats both alike. */
	bool IsClick() const { return Key == EKeys::LeftMouseButton || Key == EKeys::Gamepad_RightTrigger; }
	/** Returns true if the command contains a text, but the text field for it only opens when the key or button is pressed. */
	bool OpensLine() const { return !Rest.IsEmpty() && !Choice && !Line && !HasLine(); }
	const FString& GetRest() const { return Rest; }

	/** Types the text into its field, or selects the option with that name. If there is no such option, logs that and returns false. */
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
	/** Set if the name belongs to a choice. Rest is then the name of the option to select. */
	const USampleChoice* Choice = nullptr;
	/** True if the name is that of a text field. In this case, there is nothing to press. */
	bool IsLine = false;
	FKey Key;
	FString Rest;
};
