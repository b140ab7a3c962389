#pragma once

#include "Blueprint/UserWidget.h"
#include "QPInteractWidget.generated.h"

/** A window that players open at something in the world. */
UCLASS(Abstract)
class VARNHOLT_API UQPInteractWidget : public UUserWidget
{
	GENERATED_BODY()
};
