#pragma once

#include "Interface/QPUserWidget.h"
#include "QPButtonWidget.generated.h"

class UButton;

/** A button with what belongs to it. It hands the focus on to the button itself. */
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

/** The one that gets the focus first where a window names nothing else. */
UCLASS(Abstract)
class VARNHOLT_API UQPTitleButton : public UQPButtonWidget
{
	GENERATED_BODY()
};
