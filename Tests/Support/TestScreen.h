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
 * A screen with keyboard, mouse and gamepad. What is done here takes the whole road of real input: processors, widgets, viewport,
 * player. Worlds that are made while it is there have a viewport.
 *
 *	FTestScreen screen;
 *	FTestWorld world({.GameMode = AGameMode::StaticClass()});
 *	FTestPlayer ann(world);
 *	screen.Press(EKeys::E);
 *	world.Step();
 *
 * On the bench of several machines each has its own: see FNetMachine.
 */
class FTestScreen
{
public:
	/** What happens meanwhile happens at the machine of this screen; null for one without any. */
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

	/** Alone, it is the screen of everything in this program. Its machine has the program's disk, unless it has one of its own. */
	explicit FTestScreen(bool isAlone = true, bool hasDisk = false);
	~FTestScreen();
	FTestScreen(const FTestScreen&) = delete;
	FTestScreen& operator=(const FTestScreen&) = delete;

	// True when somebody took it.

	/** A key or mouse button. A key that stays down is repeated after half a second, then 20 times a second of the game. */
	bool Press(const FKey& key);
	bool Release(const FKey& key);
	bool Tap(const FKey& key);
	/** Presses no keys: the characters alone. */
	void Type(const TCHAR* text);
	/** -1 to 1, or 0 to 1 for a trigger. Pushed far, the left stick presses the key of its direction as well. */
	bool MoveStick(const FKey& axis, float value);
	bool MoveMouse(const FVector2D& delta);
	bool TurnWheel(float notches);

	/** The mouse is over this widget from now on; over the game for none. */
	void PointAt(const TSharedPtr<SWidget>& widget);
	bool Click(const TSharedPtr<SWidget>& widget);

	/** What stands at the keyboard on the screen; empty without one. */
	FString GetVirtualKeyboardText() const;
	/** Accepts a text there, or gives up. The keyboard closes. */
	void AnswerVirtualKeyboard(const TCHAR* text, bool isCanceled = false);

private:
	class FKeyRepeat;

	/** Null for the program's. */
	TUniquePtr<FTestDisk> Disk;
	TUniquePtr<FSlateApplication> Application;
	TSharedPtr<FKeyRepeat> KeyRepeat;
};
