#pragma once

#include "Components/PanelWidget.h"
#include "ScrollBox.generated.h"

class SScrollBox;

/** A vertical list of widgets. Shows as many of them as there is space for. */
UCLASS()
class ENGINE_API UScrollBox : public UPanelWidget
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintCallable)
	void ScrollToEnd();
	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	TSharedRef<SWidget> RebuildWidget() override;
	void OnSlotAdded(UPanelSlot* slot) override;
	void OnSlotRemoved(UPanelSlot* slot) override;

private:
	TSharedPtr<SScrollBox> MyScrollBox;
};
