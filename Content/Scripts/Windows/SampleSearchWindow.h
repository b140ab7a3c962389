#pragma once

#include "SampleLineWindow.h"
#include "SampleSearchWindow.generated.h"

class AQPCharacterPlayer;

/** Finds a building, a drawing or a paint by its name, or by a part of it, and gives it to the build gun. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleSearchWindow : public USampleLineWindow
{
	GENERATED_BODY()
public:
	/** What that player would get for these words. Empty for nothing. */
	static FString FindName(AQPCharacterPlayer& body, const FString& words);

protected:
	void Take(const FString& line) override;
};
