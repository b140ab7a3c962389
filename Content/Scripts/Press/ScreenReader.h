#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"

struct FKey;
class SWidget;
class USampleChoice;
class UQPBaseUI;
class UWidget;

/** Something that stands together on the screen: a window, an entry of its list, a part of the display. */
struct FScreenLine
{
	/** By the name of its class. */
	FString Window;
	/** Texts in quotes, with what they are called; buttons in brackets. */
	FString Text;

	bool operator==(const FScreenLine& other) const { return Window == other.Window && Text == other.Text; }
};

/** All that somebody at the screen can read and press, widgets inside others included. What lies on top comes last. */
SAMPLESCRIPTS_API TArray<FScreenLine> ReadScreen(const UQPBaseUI& screen);

/** What somebody can press there, choose from or write into, in the order in which they read. Only what lies on top, if that wants an answer first. */
SAMPLESCRIPTS_API TArray<UWidget*> FindControls(const UQPBaseUI& screen);
/** By which `FindOnScreen` finds it. */
SAMPLESCRIPTS_API FString GetControlName(const UWidget& control);

/** The topmost button, choice or line to write in, of that name or with these words on it. Null when there is none. */
SAMPLESCRIPTS_API UWidget* FindOnScreen(const UQPBaseUI& screen, const FString& name);

/** The same for what somebody clicks, the buttons of the cheat board included. */
TSharedPtr<SWidget> FindButtonOnScreen(const UQPBaseUI& screen, const FString& name);

/** Whether something that only tells lies over everything else. Questions and menus want an answer. */
bool HasMessage(const UQPBaseUI& screen);

/** It takes what is typed. Null as long as nobody has opened it. */
TSharedPtr<SWidget> FindCheatBoard(const UQPBaseUI& screen);

/** Opens the list, types what is wanted and takes what is left: the option of that name, or else the first that has the words in it. */
SAMPLESCRIPTS_API bool ChooseOnScreen(const USampleChoice& choice, const FString& option);

/** With the keyboard, letter by letter, into the line that has the focus. */
void TypeOnScreen(const FString& words);

/** Whatever has the focus hears it, and which of Ctrl, Shift and Alt are held with it. */
void HoldKey(const FKey& key, bool isHeld);

/** With the left mouse button, whose cursor goes there. */
void HoldOnScreen(const TSharedPtr<SWidget>& widget, bool isHeld);
