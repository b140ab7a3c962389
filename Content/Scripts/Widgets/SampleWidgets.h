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

// What screens, windows and menus have in common. Their parts are known by name, and content may leave each of them out.

/** Each button of the widget that has the name of a function of the widget calls it. For `NativeConstruct`. */
void BindSampleButtons(UUserWidget& widget);
/** The same with the functions of another object. */
void BindSampleButtons(const UUserWidget& widget, UObject& listener);

/** In the text block of that name. */
void ShowText(const UUserWidget& widget, const TCHAR* name, const FText& text);
void ShowText(const UUserWidget& widget, const TCHAR* name, const FString& text);
void SetShown(const UUserWidget& widget, const TCHAR* name, bool isShown);
/** What somebody has written, without blanks around it. */
FString ReadLine(const UUserWidget& widget, const TCHAR* name = TEXT("Line"));
/** At the end of the list. */
UTextBlock* AddText(UWidgetTree& tree, UPanelWidget& list, const FText& text);

/** Of those that lie on the screen of a game. */
void CloseWindow(UQPInteractWidget& window);
/** Before everything else, until the player has read it. */
void ShowMessage(UUserWidget& widget, const FText& message);
/** The same with a menu of the content, which lies in `Interface`. */
void OpenPopup(APlayerController* player, const FText& title, const TCHAR* menu);
