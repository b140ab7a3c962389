#pragma once

#include "Components/PanelWidget.h"
#include "WidgetSwitcher.generated.h"

class SWidgetSwitcher;

/** Pages, of which one is shown. */
UCLASS()
class ENGINE_API UWidgetSwitcher : public UPanelWidget
{
	GENERATED_BODY()

public:
	/** Nothing happens for an index out of range. */
	UFUNCTION(BlueprintCallable)
	virtual void SetActiveWidgetIndex(int32 Index);
	UFUNCTION(BlueprintCallable)
	virtual void SetActiveWidget(UWidget* Widget);
	UFUNCTION(BlueprintPure)
	UWidget* GetActiveWidget() const { return GetChildAt(ActiveWidgetIndex); }

	/** The page that is shown stays, unless it is the one that goes. */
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
