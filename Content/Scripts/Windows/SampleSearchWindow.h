#pragma once

#include "SampleLineWindow.h"
#include "SampleSearchWindow.generated.h"

class AQPCharacterPlayer;

/** Finds buildings, blueprints and paints by a part of their name, and selects the first match in the build gun. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleSearchWindow : public USampleLineWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

	/** Returns the name of the first match for `words`. Empty if there is none. */
	static FString FindName(AQPCharacterPlayer& body, const FString& words);

protected:
	void Take(const FString& line) override;

private:
	UFUNCTION()
	void ShowFound(const FText& Text);
};
