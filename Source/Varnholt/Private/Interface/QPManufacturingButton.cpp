#include "Interface/QPManufacturingButton.h"

#include "Components/Button.h"

void UQPManufacturingButton::SetButton(UButton* inButton)
{
	mButton = inButton;
	if (inButton)
	{
		inButton->OnPressed.AddUniqueDynamic(this, &UQPManufacturingButton::OnPressedButton);
		inButton->OnReleased.AddUniqueDynamic(this, &UQPManufacturingButton::OnReleasedButton);
	}
}

void UQPManufacturingButton::NativeDestruct()
{
	// The button may still be held, but it has to be pressed again when the widget comes back.
	mIsButtonHeld = false;
	Super::NativeDestruct();
}

void UQPManufacturingButton::NativeTick(const FGeometry&, float deltaTime)
{
	mHeldTime = mIsButtonHeld ? mHeldTime + deltaTime : 0.f;
	if (mIsButtonHeld && mHeldTime >= mHoldTime)
	{
		mHeldTime = 0.f;
		OnManufacturePressed.Broadcast(mHoldTime);
	}
}
