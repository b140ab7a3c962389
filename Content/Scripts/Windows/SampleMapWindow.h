#pragma once

#include "SampleListWindow.h"
#include "SampleMapWindow.generated.h"

/** The map, dark where nobody was, with a list of what is on it. A click sets a marker there with the player's name, the wheel's button shows the place to the others. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleMapWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
};
