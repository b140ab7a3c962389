#pragma once

#include "CoreTypes.h"
#include "Templates/SharedPointer.h"
#include "UObject/ObjectMacros.h"
#include "InputMode.generated.h"

class SWidget;
class UGameViewportClient;

UENUM(BlueprintType)
enum class EMouseLockMode : uint8
{
	DoNotLock,
	LockOnCapture,
	LockAlways,
	LockInFullscreen
};

enum class EMouseCaptureMode : uint8
{
	NoCapture,
	CapturePermanently,
	CapturePermanently_IncludingInitialMouseDown,
	CaptureDuringMouseDown,
	CaptureDuringRightMouseDown
};

/** Whether widgets, the game, or both receive a player's input. */
struct ENGINE_API FInputModeDataBase
{
	virtual ~FInputModeDataBase() = default;

	/** Applies this input mode to the viewport, and sets the focus. */
	void Apply(UGameViewportClient& viewport) const;

	TSharedPtr<SWidget> WidgetToFocus;
	EMouseLockMode MouseLockMode = EMouseLockMode::DoNotLock;
	EMouseCaptureMode MouseCaptureMode = EMouseCaptureMode::CapturePermanently_IncludingInitialMouseDown;
	bool HideCursorDuringCapture = false;
	/** True if the game receives no keys. */
	bool IgnoreGameInput = false;
	bool FocusViewport = false;
	/** True if all held keys are released when this mode is set. */
	bool FlushInput = false;
};

struct FInputModeUIOnly : FInputModeDataBase
{
	FInputModeUIOnly()
	{
		MouseCaptureMode = EMouseCaptureMode::NoCapture;
		IgnoreGameInput = true;
	}
	FInputModeUIOnly& SetWidgetToFocus(TSharedPtr<SWidget> widget)
	{
		WidgetToFocus = widget;
		return *this;
	}
	FInputModeUIOnly& SetLockMouseToViewportBehavior(EMouseLockMode mode)
	{
		MouseLockMode = mode;
		return *this;
	}
};

struct FInputModeGameAndUI : FInputModeDataBase
{
	FInputModeGameAndUI()
	{
		MouseLockMode = EMouseLockMode::LockOnCapture;
		MouseCaptureMode = EMouseCaptureMode::CaptureDuringMouseDown;
		HideCursorDuringCapture = true;
	}
	FInputModeGameAndUI& SetWidgetToFocus(TSharedPtr<SWidget> widget)
	{
		WidgetToFocus = widget;
		return *this;
	}
	FInputModeGameAndUI& SetLockMouseToViewportBehavior(EMouseLockMode mode)
	{
		MouseLockMode = mode;
		return *this;
	}
	FInputModeGameAndUI& SetHideCursorDuringCapture(bool hide)
	{
		HideCursorDuringCapture = hide;
		return *this;
	}
};

struct FInputModeGameOnly : FInputModeDataBase
{
	FInputModeGameOnly()
	{
		MouseLockMode = EMouseLockMode::LockOnCapture;
		HideCursorDuringCapture = true;
		FocusViewport = true;
	}
};
