#include "Railways/QPLocomotiveMovementComponent.h"

#include "Net/Replication.h"

void UQPLocomotiveMovementComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPLocomotiveMovementComponent, mReplicatedState);
}

float FRailroadVehicleInputRate::InterpInputValue(float dt, float current, float target) const
{
	const float rate = (target - current > 0) == (current > 0) ? RiseRate : FallRate;
	return current + FMath::Clamp(target - current, -rate * dt, rate * dt);
}

int32 UQPLocomotiveMovementComponent::GetSteering(bool consume)
{
	const int32 steering = int32(mSteeringInput);
	if (consume)
	{
		mSteeringInput = 0;
	}
	return steering;
}
