#pragma once

#include "Components/PanelWidget.h"
#include "VerticalBox.generated.h"

class SVerticalBox;

UCLASS()
class ENGINE_API UVerticalBox : public UPanelWidget
{
	GENERATED_BODY()

public:
	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	UClass* GetSlotClass() const override;
	TSharedRef<SWidget> RebuildWidget() override;
	void OnSlotAdded(UPanelSlot* slot) override;
	void OnSlotRemoved(UPanelSlot* slot) override;

	TSharedPtr<SVerticalBox> MyVerticalBox;
};
