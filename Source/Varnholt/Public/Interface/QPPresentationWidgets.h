#pragma once

#include "Blueprint/UserWidget.h"
#include "QPPresentationWidgets.generated.h"

/** Announces a new game phase while a message plays. Content draws it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPhasePresentationWidget : public UUserWidget
{
	GENERATED_BODY()
};

/** A picture beside one line of a message. Content draws it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPresentationSlideWidget : public UUserWidget
{
	GENERATED_BODY()
};
