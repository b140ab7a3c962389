#include "Vehicles/QPAnimInstanceTruckStation.h"

#include "Vehicles/QPBuildableDockingStation.h"

void FAnimInstanceProxyTruckStation::Initialize(UAnimInstance* instance)
{
	FAnimInstanceProxy::Initialize(instance);
	if (const UQPAnimInstanceTruckStation* const animation = Cast<UQPAnimInstanceTruckStation>(instance))
	{
		RampUpTime = animation->mRampUpTime;
		RampDownTime = animation->mRampDownTime;
		StateMachineName = animation->mStateMachineName;
	}
}

void FAnimInstanceProxyTruckStation::PreUpdate(UAnimInstance* instance, float deltaSeconds)
{
	FAnimInstanceProxy::PreUpdate(instance, deltaSeconds);
	const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(instance->GetOwningActor());
	if (!IsValid(station))
	{
		return;
	}
	HasPower = station->HasPower();
	IsProducing = station->Factory_IsProducing();
	IsLoading = station->IsLoadUnloading() && station->GetIsInLoadMode();
	IsUnloading = station->IsLoadUnloading() && !station->GetIsInLoadMode();
	OfflineToLoadTransition = IsLoading && IsProducing;
	OfflineToUnloadTransition = IsUnloading && IsProducing;
	if (!StateMachineName.IsNone())
	{
		constexpr float Blend = 0.2f;
		const bool isEnding = GetRelevantAnimTimeRemaining(StateMachineName) < Blend;
		LoadToOfflineTransition = isEnding && !IsLoading;
		UnloadToOfflineTransition = isEnding && !IsUnloading;
	}
}

void FAnimInstanceProxyTruckStation::Update(float deltaSeconds)
{
	FAnimInstanceProxy::Update(deltaSeconds);
	const float time = IsUnloading ? RampUpTime : -RampDownTime;
	// If the ramp time is 0, the play rate jumps to its final value.
	AnimPlayRate = time != 0 ? FMath::Clamp(AnimPlayRate + deltaSeconds / time, 0.f, 1.f) : float(IsUnloading);
}
