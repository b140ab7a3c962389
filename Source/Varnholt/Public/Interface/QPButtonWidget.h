#pragma once

#include "Interface/QPUserWidget.h"
#include "QPButtonWidget.generated.h"

class UButton;

/** A widget that contains a button and passes the focus on to it. */
UCLASS(Abstract)
class VARNHOLT_API UQPButtonWidget : public UQPUserWidget
{
	GENERATED_BODY()
public:
	FReply NativeOnFocusReceived(const FGeometry& geometry, const FFocusEvent& event) override;

	UFUNCTION(BlueprintCallable)
	void SetButton(UButton* inButton) { mButton = inButton; }
	UFUNCTION(BlueprintImplementableEvent)
	void SimulateKeyPress();

private:
	UPROPERTY()
	TObjectPtr<UButton> mButton;
};

/** The first title button in a window gets the focus when the window opens, unless mDefaultFocusWidgetClass is set. */
UCLASS(Abstract)
class VARNHOLT_API UQPTitleButton : public UQPButtonWidget
{
	GENERATED_BODY()
};
