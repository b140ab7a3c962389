#include "Power/QPPowerCircuitWidget.h"

#include "Power/QPPowerCircuit.h"

void UQPPowerCircuitWidget::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	if (!mGetPowerCircuitEvent.IsBound())
	{
		return;
	}
	const bool wasValid = IsValid(mPowerCircuit);
	mPowerCircuit = mGetPowerCircuitEvent.Execute();
	if (IsValid(mPowerCircuit) != wasValid)
	{
		IsPowerCircuitValidChanged(!wasValid);
	}
}
