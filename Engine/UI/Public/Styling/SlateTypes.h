#pragma once

#include "Fonts/SlateFontInfo.h"
#include "Layout/Margin.h"
#include "Styling/SlateBrush.h"
#include "SlateTypes.generated.h"

// Styles of widgets. After UnlinkColors, a style is not affected by changes of the color table.

USTRUCT(BlueprintType)
struct FTextBlockStyle
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FSlateFontInfo Font;
	UPROPERTY(EditAnywhere)
	FSlateColor ColorAndOpacity = EStyleColor::Foreground;
	UPROPERTY(EditAnywhere)
	FVector2D ShadowOffset = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	FLinearColor ShadowColorAndOpacity = FLinearColor::Black;
};

USTRUCT(BlueprintType)
struct ENGINE_API FButtonStyle
{
	GENERATED_BODY()

	void UnlinkColors();

	UPROPERTY(EditAnywhere)
	FSlateBrush Normal;
	UPROPERTY(EditAnywhere)
	FSlateBrush Hovered;
	UPROPERTY(EditAnywhere)
	FSlateBrush Pressed;
	UPROPERTY(EditAnywhere)
	FSlateColor NormalForeground = EStyleColor::Foreground;
};

USTRUCT(BlueprintType)
struct ENGINE_API FComboButtonStyle
{
	GENERATED_BODY()

	void UnlinkColors();

	UPROPERTY(EditAnywhere)
	FButtonStyle ButtonStyle;
	UPROPERTY(EditAnywhere)
	FSlateBrush DownArrowImage;
	UPROPERTY(EditAnywhere)
	FSlateBrush MenuBorderBrush;
};

USTRUCT(BlueprintType)
struct FComboBoxStyle
{
	GENERATED_BODY()

	void UnlinkColors() { ComboButtonStyle.UnlinkColors(); }

	UPROPERTY(EditAnywhere)
	FComboButtonStyle ComboButtonStyle;
};

USTRUCT(BlueprintType)
struct ENGINE_API FTableRowStyle
{
	GENERATED_BODY()

	void UnlinkColors();

	UPROPERTY(EditAnywhere)
	FSlateBrush ActiveBrush;
	UPROPERTY(EditAnywhere)
	FSlateBrush EvenRowBackgroundBrush;
	UPROPERTY(EditAnywhere)
	FSlateBrush OddRowBackgroundBrush;
	UPROPERTY(EditAnywhere)
	FSlateColor TextColor = EStyleColor::Foreground;
	UPROPERTY(EditAnywhere)
	FSlateColor SelectedTextColor = EStyleColor::InvertedForeground;
};

USTRUCT(BlueprintType)
struct FScrollBarStyle
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FSlateBrush NormalThumbImage;
	UPROPERTY(EditAnywhere)
	FSlateBrush HoveredThumbImage;
	UPROPERTY(EditAnywhere)
	float Thickness = 16.f;
};

USTRUCT(BlueprintType)
struct FEditableTextBoxStyle
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FTextBlockStyle TextStyle;
	UPROPERTY(EditAnywhere)
	FSlateBrush BackgroundImageNormal;
	UPROPERTY(EditAnywhere)
	FSlateColor BackgroundColor = EStyleColor::Background;
};
