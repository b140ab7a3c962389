#include "Fonts/FontMeasure.h"
#include "Styling/AppStyle.h"

const FAppStyle& FAppStyle::Get()
{
	static FAppStyle style;
	return style;
}

void FAppStyle::SetColor(EStyleColor entry, const FLinearColor& color)
{
	const_cast<FAppStyle&>(Get()).Colors[int32(entry)] = color;
}

FSlateColor FAppStyle::GetSlateColor(FName name) const
{
	return name == TEXT("InvertedForeground") ? EStyleColor::InvertedForeground : EStyleColor::Foreground;
}

FLinearColor FSlateColor::GetSpecifiedColor() const
{
	return bFollowsTable ? FAppStyle::Get().GetColor(TableEntry) : SpecifiedColor;
}

void FSlateColor::Unlink()
{
	SpecifiedColor = GetSpecifiedColor();
	bFollowsTable = false;
}

bool FSlateColor::operator==(const FSlateColor& other) const
{
	return bFollowsTable == other.bFollowsTable &&
		   (bFollowsTable ? TableEntry == other.TableEntry : SpecifiedColor == other.SpecifiedColor);
}

static void Unlink(std::initializer_list<FSlateBrush*> brushes, std::initializer_list<FSlateColor*> colors)
{
	for (FSlateBrush* const brush : brushes)
	{
		brush->TintColor.Unlink();
	}
	for (FSlateColor* const color : colors)
	{
		color->Unlink();
	}
}

void FButtonStyle::UnlinkColors()
{
	Unlink({&Normal, &Hovered, &Pressed}, {&NormalForeground});
}

void FComboButtonStyle::UnlinkColors()
{
	ButtonStyle.UnlinkColors();
	Unlink({&DownArrowImage, &MenuBorderBrush}, {});
}

void FTableRowStyle::UnlinkColors()
{
	Unlink({&ActiveBrush, &EvenRowBackgroundBrush, &OddRowBackgroundBrush}, {&TextColor, &SelectedTextColor});
}

static double GetCharacterWidth(const FSlateFontInfo& font, float scale)
{
	return 0.6 * font.Size * scale;
}

FVector2D FSlateFontMeasure::Measure(const FString& text, const FSlateFontInfo& font, float scale) const
{
	return FVector2D(text.Len() * GetCharacterWidth(font, scale), font.Size * scale);
}

int32 FSlateFontMeasure::FindLastWholeCharacterIndexBeforeOffset(
	const FString& text, const FSlateFontInfo& font, int32 horizontalOffset, float scale) const
{
	const double width = GetCharacterWidth(font, scale);
	const int32 fitting = width > 0. ? FMath::FloorToInt(horizontalOffset / width) : text.Len();
	return FMath::Clamp(fitting, 0, text.Len()) - 1;
}
