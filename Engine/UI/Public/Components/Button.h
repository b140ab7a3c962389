#pragma once

#include "Components/PanelWidget.h"
#include "Styling/SlateTypes.h"
#include "Button.generated.h"

class SButton;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnButtonClickedEvent);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnButtonPressedEvent);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnButtonReleasedEvent);

/** A button. Its content is any other widget. */
UCLASS()
class ENGINE_API UButton : public UContentWidget
{
	GENERATED_BODY()

public:
	void ReleaseSlateResources(bool releaseChildren) override;

	UPROPERTY(BlueprintAssignable)
	FOnButtonClickedEvent OnClicked;
	UPROPERTY(BlueprintAssignable)
	FOnButtonPressedEvent OnPressed;
	UPROPERTY(BlueprintAssignable)
	FOnButtonReleasedEvent OnReleased;

protected:
	TSharedRef<SWidget> RebuildWidget() override;
	void OnSlotAdded(UPanelSlot* slot) override;
	void OnSlotRemoved(UPanelSlot* slot) override;

private:
	UPROPERTY(EditAnywhere)
	FButtonStyle WidgetStyle;
	UPROPERTY(EditAnywhere)
	bool IsFocusable = true;
	TSharedPtr<SButton> MyButton;
};
