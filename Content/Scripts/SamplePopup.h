#pragma once

#include "Interface/QPPopupWidget.h"
#include "SamplePopup.generated.h"

/** A message or question with its buttons; what has buttons of its own stands in it as it is. The pause key says no. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePopup : public UQPPopupWidget
{
	GENERATED_BODY()
public:
	void Show(const FPopupData& data);
	void OnEscapePressed_Implementation() override { Cancel(); }

	UFUNCTION()
	void Confirm() { Close(true); }
	UFUNCTION()
	void Cancel() { Close(false); }
	/** Popups keep all keys from the game. */
	UFUNCTION()
	FEventReply OnBackKey();

private:
	void Close(bool isConfirmed);
};
