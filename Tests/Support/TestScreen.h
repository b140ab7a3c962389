#pragma once

#include "Containers/String.h"
#include "InputCoreTypes.h"
#include "Math/Vector2D.h"
#include "Templates/SharedPointer.h"
#include "Templates/UniquePtr.h"

class FSlateApplication;
class FTestDisk;
class SWidget;

/**
 * A screen with keyboard, mouse and gamepad. Input passes through the same code as in a real game: processors, widgets, viewport, player.
 * Worlds that are created while a screen exists have a viewport.
 *
 *	FTestScreen screen;
 *	FTestWorld world({.GameMode = AGameMode::StaticClass()});
 *	FTestPlayer ann(world);
 *	screen.Press(EKeys::E);
 *	world.Step();
 *
 * In an FNetBench, each machine with a player has its own screen: see FNetMachine.
 */
class FTestScreen
{
public:
	/** Makes a screen and its disk current until the end of the scope. Null for a machine without a screen. */
	class FTurn
	{
	public:
		explicit FTurn(const FTestScreen* screen);
		~FTurn();
		FTurn(const FTurn&) = delete;

	private:
		FSlateApplication* Before;
		FTestDisk* DiskBefore;
	};

	/** With `isAlone`, this is the screen of the whole program. With `hasDisk`, it comes with its own saves and settings. */
	explicit FTestScreen(bool isAlone = true, bool hasDisk = false);
	~FTestScreen();
	FTestScreen(const FTestScreen&) = delete;
	FTestScreen& operator=(const FTestScreen&) = delete;

	// These functions return true if the input was handled.

	/** Presses a key or mouse button. A held key repeats after half a second, then 20 times per second of game time. */
	bool Press(const FKey& key);
	bool Release(const FKey& key);
	bool Tap(const FKey& key);
	/** Sends only characters, without key presses. */
	void Type(const TCHAR* text);
	/** Moves a stick (-1 to 1) or a trigger (0 to 1). Beyond 0.5, the left stick also presses the key of its direction. */
	bool MoveStick(const FKey& axis, float value);
	bool MoveMouse(const FVector2D& delta);
	bool TurnWheel(float notches);

	/** Moves the mouse pointer over a widget. Null for the game view. */
	void PointAt(const TSharedPtr<SWidget>& widget);
	bool Click(const TSharedPtr<SWidget>& widget);

	/** Text in the virtual keyboard. Empty if the keyboard is closed. */
	FString GetVirtualKeyboardText() const;
	/** Accepts or cancels the virtual keyboard with this text, and closes it. */
	void AnswerVirtualKeyboard(const TCHAR* text, bool isCanceled = false);

private:
	class FKeyRepeat;

	/** Null if the program's own disk is used. */
	TUniquePtr<FTestDisk> Disk;
	TUniquePtr<FSlateApplication> Application;
	TSharedPtr<FKeyRepeat> KeyRepeat;
};
