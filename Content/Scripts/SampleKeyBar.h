#pragma once

#include "Interface/QPButtonHintBar.h"
#include "SampleKeyBar.generated.h"

/** Tells which keys do what, for the device that the player has in hand: by the widgets around the focus, or by the actions that it lists. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleKeyBar : public UQPButtonHintBar
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

private:
	UFUNCTION()
	void HearDevice(EInputDeviceType newDeviceType) { Refresh(); }
	UFUNCTION()
	void HearNewKey(FName actionName) { Refresh(); }
	void Refresh();

	/** By the names under which players change their keys. */
	UPROPERTY(EditAnywhere)
	TArray<FName> Actions;
};
