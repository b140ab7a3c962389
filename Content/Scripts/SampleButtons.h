#pragma once

class UUserWidget;

/** Each button that has the name of a function of the widget calls it. For `NativeConstruct`. */
void BindSampleButtons(UUserWidget& widget);
