#pragma once

#include "Input/Events.h"

class FSlateApplication;

/** Receives input before all widgets. Each function returns true if the event was handled. Widgets then do not receive the event. */
class IInputProcessor
{
public:
	virtual ~IInputProcessor() = default;

	virtual void Tick(const float deltaTime, FSlateApplication& application) {}
	virtual bool HandleKeyDownEvent(FSlateApplication& application, const FKeyEvent& event) { return false; }
	virtual bool HandleKeyUpEvent(FSlateApplication& application, const FKeyEvent& event) { return false; }
	virtual bool HandleAnalogInputEvent(FSlateApplication& application, const FAnalogInputEvent& event) { return false; }
	virtual bool HandleMouseMoveEvent(FSlateApplication& application, const FPointerEvent& event) { return false; }
	virtual bool HandleMouseButtonDownEvent(FSlateApplication& application, const FPointerEvent& event) { return false; }
	virtual bool HandleMouseButtonUpEvent(FSlateApplication& application, const FPointerEvent& event) { return false; }
	virtual bool HandleMouseButtonDoubleClickEvent(FSlateApplication& application, const FPointerEvent& event) { return false; }
	virtual bool HandleMouseWheelOrGestureEvent(
		FSlateApplication& application, const FPointerEvent& event, const FPointerEvent* gesture)
	{
		return false;
	}
	virtual const TCHAR* GetDebugName() const { return TEXT(""); }
};
