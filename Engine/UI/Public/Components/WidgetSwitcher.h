#pragma once

#include "Components/PanelWidget.h"
#include "WidgetSwitcher.generated.h"

class SWidgetSwitcher;

/** Several pages, of which one is shown. */
UCLASS()
class ENGINE_API UWidgetSwitcher : public UPanelWidget
{
	GENERATED_BODY()

public:
	/** Does nothing if the index is out of range. */
	UFUNCTION(BlueprintCallable)
	virtual void SetActiveWidgetIndex(int32 Index);
	UFUNCTION(BlueprintCallable)
	virtual void SetActiveWidget(UWidget* Widget);
	UFUNCTION(BlueprintPure)
	UWidget* GetActiveWidget() const { return GetChildAt(ActiveWidgetIndex); }

	/** The shown page does not change, unless it is the removed one. */
	bool RemoveChildAt(int32 Index) override;
	void SynchronizeProperties() override;
	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	TSharedRef<SWidget> RebuildWidget() override;
	void OnSlotAdded(UPanelSlot* slot) override;
	void OnSlotRemoved(UPanelSlot* slot) override;

private:
	UPROPERTY(EditAnywhere)
	int32 ActiveWidgetIndex = 0;
	TSharedPtr<SWidgetSwitcher> MyWidgetSwitcher;
};
