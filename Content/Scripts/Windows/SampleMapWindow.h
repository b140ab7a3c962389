#pragma once

#include "SampleListWindow.h"
#include "SampleMapWindow.generated.h"

/** Map with a list of what is on it. Unexplored areas are dark. A click adds a marker, the middle mouse button pings the place. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleMapWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
};
