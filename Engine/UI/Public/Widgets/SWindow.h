#pragma once

#include "Widgets/SCompoundWidget.h"

/** Root of a widget tree. All widgets inside it are on screen. */
class ENGINE_API SWindow : public SCompoundWidget
{
	SLATE_BEGIN_ARGS(SWindow) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_END_ARGS()

	SWindow() { bIsOnScreen = true; }
	void Construct(const FArguments& arguments) { SetContent(arguments._Content.Widget); }
	void SetContent(const TSharedRef<SWidget>& content) { ChildSlot.AttachWidget(content); }
	const TSharedRef<SWidget>& GetContent() const { return ChildSlot.GetWidget(); }
};
