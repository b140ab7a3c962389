#pragma once

#include "Styling/SlateTypes.h"

/** Default styles for widgets. There is only one style for each type of widget, so the name has no effect. */
class ENGINE_API FAppStyle
{
public:
	static const FAppStyle& Get();

	/** Returns the style for a type of widget, for example GetWidgetStyle<FComboBoxStyle>("ComboBox"). */
	template <typename StyleType>
	const StyleType& GetWidgetStyle(FName name) const
	{
		static const StyleType style;
		return style;
	}
	/** Returns the inverted foreground color for the name "InvertedForeground", and the normal foreground color for all other names. */
	FSlateColor GetSlateColor(FName name) const;

	FLinearColor GetColor(EStyleColor entry) const { return Colors[int32(entry)]; }
	/** Changes an entry of the color table. All widgets that use this entry change their color. */
	static void SetColor(EStyleColor entry, const FLinearColor& color);

private:
	FLinearColor Colors[4] = {{0.75f, 0.75f, 0.75f}, FLinearColor::Black, {0.01f, 0.01f, 0.01f}, {0.f, 0.16f, 0.73f}};
};
