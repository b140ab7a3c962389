#pragma once

#include "Interface/QPButtonHintBar.h"
#include "Interface/QPComboBoxSearch.h"
#include "Interface/QPGridNavigationHelper.h"
#include "Interface/QPMultiplayerVerticalBox.h"
#include "Interface/QPUserWidget.h"
#include "HintWidgets.generated.h"

/** Offers the hints that a test sets. */
UCLASS()
class UHintingWidget : public UQPUserWidget
{
	GENERATED_BODY()
public:
	UHintingWidget() { bIsFocusable = true; }
	void GetKeyHints_Implementation(FName hintTag, TArray<FQPKeyHint>& out_keyHints) override { out_keyHints.Append(Hints); }

	TArray<FQPKeyHint> Hints;
};

UCLASS()
class UHintingPopup : public UHintingWidget
{
	GENERATED_BODY()
public:
	UHintingPopup() { bIsPopup = true; }
};

UCLASS()
class UTestHintBar : public UQPButtonHintBar
{
	GENERATED_BODY()
public:
	void SetMode(EQPButtonHintBarMode mode) { mMode = mode; }
};

UCLASS()
class UTestPlayerRow : public UQPWidgetMultiplayer
{
	GENERATED_BODY()
};

/** Records the events of widgets. */
UCLASS()
class UWidgetListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void HearChoice(FString option, ESelectInfo::Type how) { Heard += option + FString::Printf(TEXT(" %d, "), int32(how)); }
	UFUNCTION()
	void HearOpening() { Heard += TEXT("opening, "); }
	UFUNCTION()
	void HearBorder(EUINavigation direction, FGeometry geometry)
	{
		Heard += FString::Printf(TEXT("border %d, "), int32(direction));
	}
	UFUNCTION()
	void HearPage(UWidget* before, UWidget* after)
	{
		Heard += FString::Printf(TEXT("%s to %s, "), *GetNameSafe(before), *GetNameSafe(after));
	}

	FString Heard;
};
