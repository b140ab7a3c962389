#pragma once

#include "Fonts/SlateFontInfo.h"

/** Measures the size of texts. The width of every character is 0.6 of the font size. */
class ENGINE_API FSlateFontMeasure
{
public:
	FVector2D Measure(const FString& text, const FSlateFontInfo& font, float scale = 1.f) const;
	FVector2D Measure(const FText& text, const FSlateFontInfo& font, float scale = 1.f) const
	{
		return Measure(text.ToString(), font, scale);
	}
	/** Returns the index of the last character that is completely before the offset, or -1 if there is none. */
	int32 FindLastWholeCharacterIndexBeforeOffset(
		const FString& text, const FSlateFontInfo& font, int32 horizontalOffset, float scale = 1.f) const;
	int32 FindLastWholeCharacterIndexBeforeOffset(
		const FText& text, const FSlateFontInfo& font, int32 horizontalOffset, float scale = 1.f) const
	{
		return FindLastWholeCharacterIndexBeforeOffset(text.ToString(), font, horizontalOffset, scale);
	}
};
