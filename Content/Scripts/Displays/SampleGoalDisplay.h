#pragma once

#include "Blueprint/UserWidget.h"
#include "Pause.h"
#include "SampleGoalDisplay.generated.h"

class USampleGoals;

/** Shows players what to do next: the steps of the tutorial, then the goals of the current game phase. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleGoalDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

private:
	void Refresh();
	void Show(const FString& title, const TArray<FString>& objectives, const TArray<FString>& hints) const;
	/** Shows the current phase's goals once the tutorial is done. */
	void ShowPhase() const;
	/** Returns what players can still buy or research after the last phase. */
	TArray<FString> FindPastimes() const;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USampleGoals> Goals;

	FPause Pause;
};
