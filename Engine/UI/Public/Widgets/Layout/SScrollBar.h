#pragma once

#include "Styling/SlateTypes.h"
#include "Widgets/DeclarativeSyntaxSupport.h"

class SScrollBar : public SWidget
{
	SLATE_BEGIN_ARGS(SScrollBar) {}
	SLATE_ARGUMENT(const FScrollBarStyle*, Style)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { SetStyle(arguments._Style); }

	/** Null restores the default style. */
	void SetStyle(const FScrollBarStyle* style) { Style = style ? *style : FScrollBarStyle(); }

private:
	FScrollBarStyle Style;
};
