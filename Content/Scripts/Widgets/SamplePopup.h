#pragma once

#include "Interface/QPPopupWidget.h"
#include "SamplePopup.generated.h"

/**
 * A message or question with its buttons Okay and Cancel. What stands in it may have them instead, and others that are its own. The pause
 * key says no.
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
	/** Popups keep all keys from the game. */
	UFUNCTION()
	FEventReply OnBackKey();

private:
	void Close(bool isConfirmed);
};
