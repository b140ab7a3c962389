#pragma once

#include "SampleWindow.h"
#include "SampleLockerWindow.generated.h"

class UQPPlayerHelmetCustomizationDesc;

/** Where players dress. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleLockerWindow : public USampleWindow
{
	GENERATED_BODY()
private:
	/** The next one that this player has. */
	UFUNCTION()
	void Helmet();

	/** Those that nobody has to find. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPPlayerHelmetCustomizationDesc>> Helmets;
};
