#pragma once

#include "Blueprint/UserWidget.h"
#include "QPControllerDragWidget.generated.h"

/** A widget that a player drags with a gamepad. It follows the focus. UQPGameUI::SetControllerDragWidget starts and ends the drag. */
UCLASS(Abstract)
class VARNHOLT_API UQPControllerDragWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	UFUNCTION(BlueprintImplementableEvent)
	void DragStarted();
	UFUNCTION(BlueprintImplementableEvent)
	void DragEnded();
	UFUNCTION(BlueprintImplementableEvent)
	void HandleFocusChanged();

private:
	FDelegateHandle FocusChangingHandle;
};
