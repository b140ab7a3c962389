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

/**
 * Button that gets the focus when a window opens. If the window contains several, the first one gets it. Has no effect if the window sets
 * mDefaultFocusWidgetClass.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPTitleButton : public UQPButtonWidget
{
	GENERATED_BODY()
};
