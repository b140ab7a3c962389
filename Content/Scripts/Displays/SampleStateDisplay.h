#pragma once

#include "Blueprint/UserWidget.h"
#include "Pause.h"
#include "SampleStateDisplay.generated.h"

class AQPCharacterPlayer;

/**
 * Tells players of what they hold, wear and drive, and of the building that they look at, a line for each: `SampleStateInterface` has what
 * it says. Content gives the display a panel named "Entries" for them.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleStateDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

private:
	TArray<FString> FindLines(const AQPCharacterPlayer& body) const;

	FString Shown;
	FPause Pause;
};
