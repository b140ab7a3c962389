#pragma once

#include "Fonts/FontMeasure.h"

/** Knows what widgets would look like. */
class FSlateRenderer
{
public:
	TSharedRef<FSlateFontMeasure> GetFontMeasureService() const { return FontMeasure; }

private:
	TSharedRef<FSlateFontMeasure> FontMeasure = MakeShared<FSlateFontMeasure>();
};
