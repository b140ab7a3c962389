#pragma once

#include "Internationalization/Text.h"
#include "Widgets/SCompoundWidget.h"

/** A line of text on the screen while a map loads, or until the player's own controller exists. */
class DAWNVEIL_API SQPMinimalLoadingScreen : public SCompoundWidget
{
	SLATE_BEGIN_ARGS(SQPMinimalLoadingScreen) : _LoadingText(NSLOCTEXT("LoadingScreen", "LoadingsScreenDefaultText", "")) {}
	SLATE_ARGUMENT(FText, LoadingText)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { SetLoadingText(arguments._LoadingText); }

	void SetLoadingText(const FText& text) { LoadingText = text; }

private:
	FText LoadingText;
};
