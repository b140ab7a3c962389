#pragma once

#include "Interface/QPInteractWidget.h"
#include "SamplePauseWindow.generated.h"

/** Pause menu. Its text field takes the name of a save, or feedback. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePauseWindow : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

private:
	/** Saves the game. Only works for hosts and administrators. */
	UFUNCTION()
	void Save();
	/** Opens the window with the server's players and saves. */
	UFUNCTION()
	void Administer();
	/** Sends the text field's content to the developers. */
	UFUNCTION()
	void Feedback();
	UFUNCTION()
	void Options();
	/** Kills the player's character after a question, for players who are stuck. The items stay where the character was. */
	UFUNCTION()
	void Respawn();
	UFUNCTION()
	void HearRespawn(bool isConfirmed);
	/** Continues the game. */
	UFUNCTION()
	void Close();
	/** Returns to the main menu. If the host leaves, the game ends for all players. */
	UFUNCTION()
	void Leave();
	UFUNCTION()
	void HearSaved(bool success, FText errorMessage);
};
