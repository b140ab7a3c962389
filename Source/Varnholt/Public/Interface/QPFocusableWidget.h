#pragma once

#include "UObject/Interface.h"
#include "QPFocusableWidget.generated.h"

class UWidget;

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

/** A widget that chooses which widget inside it gets the focus. */
class VARNHOLT_API IQPFocusableWidget
{
	GENERATED_BODY()
public:
	/** Returns the inner widget that gets the focus, or this widget itself. Null if no widget should get the focus. */
	UFUNCTION(BlueprintImplementableEvent)
	UWidget* GetWidgetToFocus(EQPFocusReason focusReason);
};
