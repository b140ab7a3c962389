#pragma once

#include "Styling/SlateTypes.h"

/** The look of everything that brings none of its own: one style for each kind of widget, whatever name it is asked by. */
class ENGINE_API FAppStyle
{
public:
	static const FAppStyle& Get();

	/** GetWidgetStyle<FComboBoxStyle>("ComboBox") */
	template <typename StyleType>
	const StyleType& GetWidgetStyle(FName name) const
	{
		static const StyleType style;
		return style;
	}
	/** "InvertedForeground"; the plain foreground for any other name. */
	FSlateColor GetSlateColor(FName name) const;

	FLinearColor GetColor(EStyleColor entry) const { return Colors[int32(entry)]; }
	/** Everything that follows the table changes at once. */
	static void SetColor(EStyleColor entry, const FLinearColor& color);

private:
	FLinearColor Colors[4] = {{0.75f, 0.75f, 0.75f}, FLinearColor::Black, {0.01f, 0.01f, 0.01f}, {0.f, 0.16f, 0.73f}};
};
