#pragma once

#include "Styling/SlateTypes.h"
#include "Widgets/DeclarativeSyntaxSupport.h"

/** A read-only text. */
class STextBlock : public SWidget
{
	SLATE_BEGIN_ARGS(STextBlock) {}
	SLATE_ATTRIBUTE(FText, Text)
	SLATE_ARGUMENT(const FTextBlockStyle*, TextStyle)
	/** Font, colors and shadow. If set, they replace those of the style. */
	SLATE_ATTRIBUTE(FSlateFontInfo, Font)
	SLATE_ATTRIBUTE(FSlateColor, ColorAndOpacity)
	SLATE_ATTRIBUTE(FVector2D, ShadowOffset)
	SLATE_ATTRIBUTE(FLinearColor, ShadowColorAndOpacity)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments)
	{
		Text = arguments._Text;
		Style = arguments._TextStyle ? *arguments._TextStyle : FTextBlockStyle();
		Style.ShadowOffset = arguments._ShadowOffset.Get(Style.ShadowOffset);
		Style.ShadowColorAndOpacity = arguments._ShadowColorAndOpacity.Get(Style.ShadowColorAndOpacity);
		Font = arguments._Font;
		Color = arguments._ColorAndOpacity;
	}

	const FText& GetText() const { return Text.Get(); }
	void SetText(TAttribute<FText> text) { Text = MoveTemp(text); }
	void SetColorAndOpacity(TAttribute<FSlateColor> color) { Color = MoveTemp(color); }

private:
	TAttribute<FText> Text;
	FTextBlockStyle Style;
	TAttribute<FSlateFontInfo> Font;
	TAttribute<FSlateColor> Color;
};
