#pragma once

#include "Components/PanelWidget.h"
#include "WidgetSwitcher.generated.h"

class SWidgetSwitcher;

/** Contains several pages, and shows only one of them. */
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

	/** Removes a page. The displayed page stays the same, unless it is the removed page. */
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
