#pragma once

#include "Blueprint/UserWidget.h"
#include "UObject/ScriptDelegates.h"
#include "QPManufacturingButton.generated.h"

class UButton;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FManufacturePressed, float, produceMultiplier);

/** The button that players hold to make something by hand: it tells again and again how long it was held meanwhile. */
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
	/** Seconds between two tellings. */
	void SetHoldTime(float seconds) { mHoldTime = seconds; }

	/** With the seconds that it stands for. */
	UPROPERTY(BlueprintAssignable)
	FManufacturePressed OnManufacturePressed;

private:
	bool mIsButtonHeld = false;
	float mHoldTime = 0.f;
	/** Since it last told. */
	float mHeldTime = 0.f;
	UPROPERTY()
	TObjectPtr<UButton> mButton;
};
