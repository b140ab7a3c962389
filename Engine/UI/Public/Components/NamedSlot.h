#pragma once

#include "Components/PanelWidget.h"
#include "NamedSlot.generated.h"

class SBox;

/** A placeholder in a user widget. The content is set where the user widget is used. */
UCLASS()
class ENGINE_API UNamedSlot : public UContentWidget
{
	GENERATED_BODY()

public:
	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	TSharedRef<SWidget> RebuildWidget() override;
	void OnSlotAdded(UPanelSlot* slot) override;
	void OnSlotRemoved(UPanelSlot* slot) override;

private:
	TSharedPtr<SBox> MyBox;
};
