#pragma once

#include "Blueprint/UserWidget.h"
#include "Pause.h"
#include "SampleGoalDisplay.generated.h"

class USampleGoals;

/** Tells players what to do next: the step of their first hours, and then what the next phase of the game wants. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleGoalDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

private:
	void Refresh();
	void Show(const FString& title, const TArray<FString>& objectives, const TArray<FString>& hints) const;
	/** After the first hours. */
	void ShowPhase() const;
	/** What there is left to buy and to learn after the last phase. */
	TArray<FString> FindPastimes() const;

	/** The way through the phases. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USampleGoals> Goals;

	FPause Pause;
};
