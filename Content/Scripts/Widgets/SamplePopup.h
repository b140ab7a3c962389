#pragma once

#include "Interface/QPPopupWidget.h"
#include "SamplePopup.generated.h"

/**
 * A message or question with the buttons Okay and Cancel. The pause key cancels.
 *
 * Derived Blueprint classes may contain these buttons themselves, and more.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePopup : public UQPPopupWidget
{
	GENERATED_BODY()
public:
	void Show(const FPopupData& data);
	void OnEscapePressed_Implementation() override { Cancel(); }

	UFUNCTION()
	void Okay() { Close(true); }
	UFUNCTION()
	void Cancel() { Close(false); }
	/** Handles the key, so that it does not reach the game. */
	UFUNCTION()
	FEventReply OnBackKey();

private:
	void Close(bool isConfirmed);
};
