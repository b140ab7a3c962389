#pragma once

#include "Widgets/SCompoundWidget.h"

/** Limits the size of its content. */
class SBox : public SCompoundWidget
{
	SLATE_BEGIN_ARGS(SBox) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_ARGUMENT(FMargin, Padding)
	SLATE_ARGUMENT(float, MinDesiredWidth)
	/** 0 means no limit. */
	SLATE_ARGUMENT(float, MaxDesiredHeight)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments)
	{
		MaxDesiredHeight = arguments._MaxDesiredHeight;
		ChildSlot.Padding(arguments._Padding)[arguments._Content.Widget];
	}

	void SetContent(const TSharedRef<SWidget>& content) { ChildSlot.AttachWidget(content); }
	const TSharedRef<SWidget>& GetContent() const { return ChildSlot.GetWidget(); }

private:
	float MaxDesiredHeight = 0.f;
};
