#pragma once

#include "Interface/QPUserWidget.h"
#include "QPWindow.generated.h"

/** The frame around what a window shows. */
UCLASS(Abstract)
class VARNHOLT_API UQPWindow : public UQPUserWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	UUserWidget* GetCloseButton();
};
