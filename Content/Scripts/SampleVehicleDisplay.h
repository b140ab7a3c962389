#pragma once

#include "Blueprint/UserWidget.h"
#include "SampleVehicleDisplay.generated.h"

/** Tells whoever drives a truck how fast it is, what it burns, and how they are. Content gives it a text for that. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleVehicleDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
};
