#pragma once

class UObject;
class UUserWidget;

/** Each button of the widget that has the name of a function of the widget calls it. For `NativeConstruct`. */
void BindSampleButtons(UUserWidget& widget);
/** The same with the functions of another object. */
void BindSampleButtons(const UUserWidget& widget, UObject& listener);
