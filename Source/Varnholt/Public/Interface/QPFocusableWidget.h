#pragma once

#include "UObject/Interface.h"
#include "QPFocusableWidget.generated.h"

class UWidget;

/** Why somebody looks for a widget that takes the focus. */
UENUM(BlueprintType)
enum class EQPFocusReason : uint8
{
	Navigation,
	Explicit
};

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPFocusableWidget : public UInterface
{
	GENERATED_BODY()
};

/** A widget that knows who inside it shall have the focus. */
class VARNHOLT_API IQPFocusableWidget
{
	GENERATED_BODY()
public:
	/** The widget itself for whoever takes it first; null for nobody. */
	UFUNCTION(BlueprintImplementableEvent)
	UWidget* GetWidgetToFocus(EQPFocusReason focusReason);
};
