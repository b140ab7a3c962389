#pragma once

#include "Blueprint/UserWidget.h"
#include "UObject/ScriptDelegates.h"
#include "QPManufacturingButton.generated.h"

class UButton;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FManufacturePressed, float, produceMultiplier);

/** A button that players hold to craft by hand. It reports at regular intervals how long it has been held. */
UCLASS(Abstract)
class VARNHOLT_API UQPManufacturingButton : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeDestruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

	UFUNCTION(BlueprintCallable)
	void SetButton(UButton* inButton);
	UFUNCTION(BlueprintCallable)
	void OnPressedButton() { mIsButtonHeld = true; }
	UFUNCTION(BlueprintCallable)
	void OnReleasedButton() { mIsButtonHeld = false; }
	bool IsButtonHeld() const { return mIsButtonHeld; }
	/** Sets how long the button has to be held for each call of OnManufacturePressed, in seconds. */
	void SetHoldTime(float seconds) { mHoldTime = seconds; }

	/** The parameter is the time since the last call, in seconds. */
	UPROPERTY(BlueprintAssignable)
	FManufacturePressed OnManufacturePressed;

private:
	bool mIsButtonHeld = false;
	float mHoldTime = 0.f;
	/** Counts up to mHoldTime while the button is held, in seconds. */
	float mHeldTime = 0.f;
	UPROPERTY()
	TObjectPtr<UButton> mButton;
};
