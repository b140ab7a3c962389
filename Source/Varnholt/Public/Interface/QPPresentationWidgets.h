#pragma once

#include "Blueprint/UserWidget.h"
#include "QPPresentationWidgets.generated.h"

/** Announces a new game phase while a story message plays. Drawn by the widget's Blueprint. */
UCLASS(Abstract)
class VARNHOLT_API UQPPhasePresentationWidget : public UUserWidget
{
	GENERATED_BODY()
};

/** A picture that is shown during one line of a story message. Drawn by the widget's Blueprint. */
UCLASS(Abstract)
class VARNHOLT_API UQPPresentationSlideWidget : public UUserWidget
{
	GENERATED_BODY()
};
