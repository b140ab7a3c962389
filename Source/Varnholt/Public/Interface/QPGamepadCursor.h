#pragma once

#include "Framework/Application/AnalogCursor.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPGamepadCursor.generated.h"

class APlayerController;
class ULocalPlayer;
class SWidget;

/**
 * Mouse cursor that is moved with a gamepad stick, while a window needs one. There is only one per screen.
 *
 * If the player moves the focus with the directional pad instead, the accept key presses the focused widget, wherever the cursor is.
 */
class VARNHOLT_API FQPGamepadCursor : public FAnalogCursor
{
public:
	FQPGamepadCursor() = default;
	FQPGamepadCursor(const APlayerController* player, float radius);

	/** Shows the cursor. Key presses go to the widgets first, and then to the game if no widget has handled them. */
	static void EnableAnalogCursor(APlayerController* player, const TSharedPtr<SWidget>& widgetToFocus);
	/** Removes the cursor. From then on, key presses go to the game only. */
	static void DisableAnalogCursor(APlayerController* player);
	/** Removes the cursor, but does not change whether key presses go to the widgets or to the game. */
	static void RemoveCursor();

	float GetRadius() const { return Radius; }

	bool HandleKeyDownEvent(FSlateApplication& application, const FKeyEvent& event) override;
	bool HandleKeyUpEvent(FSlateApplication& application, const FKeyEvent& event) override;
	bool HandleAnalogInputEvent(FSlateApplication& application, const FAnalogInputEvent& event) override;

private:
	static TSharedPtr<FQPGamepadCursor> ActiveCursor;

	float Radius = 0.f;
	TWeakObjectPtr<ULocalPlayer> PlayerContext;
	/** True if the player has moved the focus with the directional pad since the stick was last used. */
	bool bUsesDpadFocus = false;
	/** True while the accept key is held for the focused widget, which also has to receive the release. */
	bool bIsPressingFocus = false;
};

/** Lets Blueprints control the virtual cursor. */
UCLASS()
class VARNHOLT_API UQPVirtualCursorFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	static void EnableVirtualCursor(APlayerController* PC) { FQPGamepadCursor::EnableAnalogCursor(PC, nullptr); }
	UFUNCTION(BlueprintCallable)
	static void DisableVirtualCursor(APlayerController* PC) { FQPGamepadCursor::DisableAnalogCursor(PC); }
};
