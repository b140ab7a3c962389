#pragma once

#include "Interface/QPInteractWidget.h"
#include "SamplePauseWindow.generated.h"

/** What players open with the pause key. It has a line for the name of a save, or for feedback. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePauseWindow : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

private:
	/** For hosts and administrators. */
	UFUNCTION()
	void Save();
	/** The server's players and saves. */
	UFUNCTION()
	void Administer();
	/** Sends what is in the line to those who make the game. */
	UFUNCTION()
	void Feedback();
	UFUNCTION()
	void Options();
	/** The way out for whoever is stuck: they die, and what they carry stays there. */
	UFUNCTION()
	void Respawn();
	UFUNCTION()
	void HearRespawn(bool isConfirmed);
	/** To the main menu. Whoever hosts ends the game for all. */
	UFUNCTION()
	void Leave();
	UFUNCTION()
	void HearSaved(bool success, FText errorMessage);
};
