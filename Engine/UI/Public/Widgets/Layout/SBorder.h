#pragma once

#include "Styling/SlateBrush.h"
#include "Widgets/SCompoundWidget.h"

/** Shows its content in front of a background. */
class SBorder : public SCompoundWidget
{
	SLATE_BEGIN_ARGS(SBorder) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_ARGUMENT(const FSlateBrush*, BorderImage)
	SLATE_ATTRIBUTE(FSlateColor, BorderBackgroundColor)
	SLATE_ARGUMENT(FMargin, Padding)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments)
	{
		BackgroundColor = arguments._BorderBackgroundColor;
		ChildSlot.Padding(arguments._Padding)[arguments._Content.Widget];
	}

	void SetContent(const TSharedRef<SWidget>& content) { ChildSlot.AttachWidget(content); }

private:
	TAttribute<FSlateColor> BackgroundColor;
};
