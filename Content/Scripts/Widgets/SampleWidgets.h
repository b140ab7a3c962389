#pragma once

#include "Containers/String.h"
#include "Internationalization/Text.h"

class APlayerController;
class UObject;
class UPanelWidget;
class UQPInteractWidget;
class UTextBlock;
class UUserWidget;
class UWidgetTree;

// Helpers for screens, windows and menus. They find widgets by name, and do nothing if there is no such widget.

/** Makes each button call the function of the widget that has the button's name. Has to be called in `NativeConstruct`. */
void BindSampleButtons(UUserWidget& widget);
/** Makes each button call the function of `listener` that has the button's name. */
void BindSampleButtons(const UUserWidget& widget, UObject& listener);

/** Sets the content of the text block with that name. */
void ShowText(const UUserWidget& widget, const TCHAR* name, const FText& text);
void ShowText(const UUserWidget& widget, const TCHAR* name, const FString& text);
void SetShown(const UUserWidget& widget, const TCHAR* name, bool isShown);
/** Returns the content of the text field, without spaces around it. */
FString ReadLine(const UUserWidget& widget, const TCHAR* name = TEXT("Line"));
/** Adds a text block at the end of the list. */
UTextBlock* AddText(UWidgetTree& tree, UPanelWidget& list, const FText& text);

/** Closes a window that is open during a game. */
void CloseWindow(UQPInteractWidget& window);
/** Shows a message in a popup. */
void ShowMessage(UUserWidget& widget, const FText& message);
/** Shows a widget class from the content folder `Interface` in a popup. */
void OpenPopup(APlayerController* player, const FText& title, const TCHAR* menu);
