#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"

struct FKey;
class SWidget;
class USampleChoice;
class UQPBaseUI;
class UWidget;

/** A single widget that can be read or pressed. */
struct FScreenPart
{
	enum class EKind : uint8
	{
		Text,
		/** Text that players can change. */
		Field,
		Button,
		Choice
	};

	EKind Kind = EKind::Text;
	/** Name of a text or field, if its Blueprint class defines one. Caption of a button or choice. */
	FString Name;
	/** Content of a text or field. Selected option of a choice. */
	FString Text;
	/** The first options of a choice. NumMoreOptions counts the others. */
	TArray<FString> Options;
	/** Number of further options that are not in Options. */
	int32 NumMoreOptions = 0;
};

/** A group of widgets that belong together: a window, an entry of its list, or a part of the HUD. */
struct FScreenLine
{
	/** Class name of the window or HUD widget that contains the group. */
	FString Window;
	TArray<FScreenPart> Parts;
	/** All parts as text for the log. Examples: [Close] for a button, GameName "First Steps" for a field. */
	FString Text;

	bool operator==(const FScreenLine& other) const { return Window == other.Window && Text == other.Text; }
};

/** Returns everything that can be read or pressed on the screen, including nested widgets. The topmost windows come last. */
SAMPLESCRIPTS_API TArray<FScreenLine> ReadScreen(const UQPBaseUI& screen);

/** Returns all buttons, choices and text fields in reading order. If a window needs an answer first, returns only its controls. */
SAMPLESCRIPTS_API TArray<UWidget*> FindControls(const UQPBaseUI& screen);
/** Returns the name by which `FindOnScreen` finds the control. */
SAMPLESCRIPTS_API FString GetControlName(const UWidget& control);

/** Returns the topmost button, choice or text field with that name or caption. Null if there is none. */
SAMPLESCRIPTS_API UWidget* FindOnScreen(const UQPBaseUI& screen, const FString& name);

/** Like FindOnScreen, but returns the Slate widget, and also finds the buttons in the menu with all cheats. */
TSharedPtr<SWidget> FindButtonOnScreen(const UQPBaseUI& screen, const FString& name);

/** Returns true if a message covers the screen. Questions and menus do not count. */
bool HasMessage(const UQPBaseUI& screen);

/** Returns the cheat board, which is a menu with all cheats. Null while it is closed. */
TSharedPtr<SWidget> FindCheatBoard(const UQPBaseUI& screen);

/** Opens the choice and selects the option that matches `option` best. Returns false if no option matches. */
SAMPLESCRIPTS_API bool ChooseOnScreen(const USampleChoice& choice, const FString& option);

/** Sends the text as keyboard input to the text field that has the focus. */
void TypeOnScreen(const FString& words);

/** Sends the key to the widget that has the focus, with the state of Ctrl, Shift and Alt. Repeats the key if it is held already. */
void HoldKey(const FKey& key, bool isHeld);

/** Moves the cursor onto the widget and presses or releases the left mouse button. */
void HoldOnScreen(const TSharedPtr<SWidget>& widget, bool isHeld);
