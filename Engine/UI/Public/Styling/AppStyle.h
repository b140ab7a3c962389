#pragma once

#include "Styling/SlateTypes.h"

/** Default styles for widgets. There is one style for each type of widget, independent of the requested name. */
class ENGINE_API FAppStyle
{
public:
	static const FAppStyle& Get();

	/** For example GetWidgetStyle<FComboBoxStyle>("ComboBox"). */
	template <typename StyleType>
	const StyleType& GetWidgetStyle(FName name) const
	{
		static const StyleType style;
		return style;
	}
	/** Knows "InvertedForeground". Returns the normal foreground color for all other names. */
	FSlateColor GetSlateColor(FName name) const;

	FLinearColor GetColor(EStyleColor entry) const { return Colors[int32(entry)]; }
	/** Changes a color for everything that uses the color table. */
	static void SetColor(EStyleColor entry, const FLinearColor& color);

private:
	FLinearColor Colors[4] = {{0.75f, 0.75f, 0.75f}, FLinearColor::Black, {0.01f, 0.01f, 0.01f}, {0.f, 0.16f, 0.73f}};
};
