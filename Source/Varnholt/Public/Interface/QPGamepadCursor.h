#pragma once

#include "Framework/Application/AnalogCursor.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPGamepadCursor.generated.h"

class APlayerController;
class ULocalPlayer;
class SWidget;

/**
 * The mouse cursor that a gamepad's stick moves, while a window wants one. There is one at a screen.
 *
 * Whoever walks from button to button with the directional pad instead presses what has the focus, wherever the cursor is.
 */
class VARNHOLT_API FQPGamepadCursor : public FAnalogCursor
{
public:
	FQPGamepadCursor() = default;
	FQPGamepadCursor(const APlayerController* player, float radius);

	/** The player's keys go to widgets first, and the cursor is there. */
	static void EnableAnalogCursor(APlayerController* player, const TSharedPtr<SWidget>& widgetToFocus);
	/** The player's keys are for the game alone. */
	static void DisableAnalogCursor(APlayerController* player);
	/** Takes the cursor away, whoever hears the keys. */
	static void RemoveCursor();

	float GetRadius() const { return Radius; }

	bool HandleKeyDownEvent(FSlateApplication& application, const FKeyEvent& event) override;
	bool HandleKeyUpEvent(FSlateApplication& application, const FKeyEvent& event) override;
	bool HandleAnalogInputEvent(FSlateApplication& application, const FAnalogInputEvent& event) override;

private:
	static TSharedPtr<FQPGamepadCursor> ActiveCursor;

	float Radius = 0.f;
	TWeakObjectPtr<ULocalPlayer> PlayerContext;
	/** The player has used the directional pad since the stick. */
	bool LeadsFocus = false;
	/** The key that means "yes" was pressed for the focus, and so is its end. */
	bool PressesFocus = false;
};

/** The cursor for scripts. */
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
