#pragma once

#include "Blueprint/UserWidget.h"
#include "Pause.h"
#include "SampleStateDisplay.generated.h"

class AQPCharacterPlayer;

/**
 * Shows one line for each tool, piece of equipment and vehicle of the player, and for the building that the player looks at.
 *
 * The lines come from `SampleStateInterface`. The derived Blueprint class contains a panel named "Entries" for them.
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
