#pragma once

#include "Interface/QPUserWidget.h"
#include "QPWindow.generated.h"

/** The frame around the content of a window. */
UCLASS(Abstract)
class VARNHOLT_API UQPWindow : public UQPUserWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	UUserWidget* GetCloseButton();
};
