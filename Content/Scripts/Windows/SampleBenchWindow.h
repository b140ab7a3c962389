#pragma once

#include "SampleListWindow.h"
#include "SampleBenchWindow.generated.h"

/** The window of a workbench: its player makes things for as long as the mouse holds the button. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleBenchWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

private:
	UFUNCTION()
	void Produce(float seconds);
};
