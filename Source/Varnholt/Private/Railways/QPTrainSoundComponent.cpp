#include "Railways/QPTrainSoundComponent.h"

#include "AkComponent.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "Railways/QPTrain.h"

UQPTrainSoundComponent::UQPTrainSoundComponent()
{
	PrimaryComponentTick.bCanEverTick = true;
}

void UQPTrainSoundComponent::OnRegister()
{
	Super::OnRegister();
	const auto create = [this](const TCHAR* name)
	{
		UAkComponent* const sound = NewObject<UAkComponent>(GetOwner(), name);
		sound->SetupAttachment(this);
		sound->RegisterComponent();
		return sound;
	};
	mWheelsetsAkComponent = create(TEXT("WheelsetsAkComponent"));
	mEnginesAkComponent = create(TEXT("EnginesAkComponent"));
	mAllVehicleCentersAkComponent = create(TEXT("AllVehicleCentersAkComponent"));
	mTrainOwner = GetTypedOuter<AQPTrain>();
}

void UQPTrainSoundComponent::OnUnregister()
{
	for (TObjectPtr<UAkComponent>* const sound : {&mWheelsetsAkComponent, &mEnginesAkComponent, &mAllVehicleCentersAkComponent})
	{
		if (UAkComponent* const former = Exchange(*sound, nullptr))
		{
			former->DestroyComponent();
		}
	}
	mTrainOwner = nullptr;
	Super::OnUnregister();
}

void UQPTrainSoundComponent::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (IsValid(mTrainOwner.Get()))
	{
		UpdateAudioPositions();
		UpdateSmoothedStatistics(deltaTime);
		UpdateParameters();
		UpdateTriggers();
	}
}

void UQPTrainSoundComponent::UpdateAudioPositions()
{
	const FVector above(0, 0, 500);
	TArray<FVector> wheelsets;
	TArray<FVector> engines;
	TArray<FVector> centers;
	for (const AQPRailroadVehicle* const vehicle : mTrainOwner->GetSimulationData().SimulatedVehicles)
	{
		if (!IsValid(vehicle))
		{
			continue;
		}
		const FVector place = vehicle->GetActorLocation();
		centers.Add(place + above);
		if (vehicle->IsA<AQPLocomotive>())
		{
			engines.Add(place + above);
		}
		const UQPRailroadVehicleMovementComponent* const movement = vehicle->GetRailroadVehicleMovementComponent();
		for (int32 index = 0; movement && index < movement->GetNumWheelsets(); ++index)
		{
			wheelsets.Add(place + vehicle->GetActorForwardVector() * movement->GetWheelsetOffset(index));
		}
	}
	mWheelsetsAkComponent->SetMultiplePositions(wheelsets, EAkMultiPositionType::MultiDirections);
	mEnginesAkComponent->SetMultiplePositions(engines, EAkMultiPositionType::MultiDirections);
	mAllVehicleCentersAkComponent->SetMultiplePositions(centers, EAkMultiPositionType::MultiDirections);
}

void UQPTrainSoundComponent::UpdateSmoothedStatistics(float dt)
{
	constexpr float PerSecond = 5;
	const float alpha = FMath::Min(PerSecond * dt, 1.f);
	float values[4];
	mTrainOwner->GetTelemetry(values[0], values[1], values[2], values[3]);
	mSpeed = FMath::Lerp(mSpeed, values[0], alpha);
	mTractionPct = FMath::Lerp(mTractionPct, values[1], alpha);
	mAirBrakingPct = FMath::Lerp(mAirBrakingPct, values[2], alpha);
	mDynamicBrakePct = FMath::Lerp(mDynamicBrakePct, values[3], alpha);
}

void UQPTrainSoundComponent::UpdateParameters()
{
	for (UAkComponent* const sound :
		{mWheelsetsAkComponent.Get(), mEnginesAkComponent.Get(), mAllVehicleCentersAkComponent.Get()})
	{
		sound->SetRTPCValue(nullptr, mSpeed * 0.036f, 0, TEXT("RTPC_V_Train_Speed"));
	}
	mWheelsetsAkComponent->SetRTPCValue(nullptr, mAirBrakingPct, 0, TEXT("RTPC_V_Train_BrakeForce"));
	mEnginesAkComponent->SetRTPCValue(
		nullptr, FMath::Clamp(mTractionPct * 200, 10.f, 200.f) * mSpeed * 0.00036f, 0, TEXT("RTPC_V_Train_Tracktive_Force"));
}

void UQPTrainSoundComponent::UpdateTriggers()
{
	const auto update = [this](bool& last, bool isOn, void (UQPTrainSoundComponent::*on)(), void (UQPTrainSoundComponent::*off)())
	{
		if (Exchange(last, isOn) != isOn)
		{
			(this->*(isOn ? on : off))();
		}
	};
	using Self = UQPTrainSoundComponent;
	constexpr float Noticeable = 0.01f;
	update(mLastMoving, FMath::Abs(mSpeed) > 0.5f, &Self::OnStartedMoving, &Self::OnStoppedMoving);
	update(mLastAirBraking, mAirBrakingPct > Noticeable, &Self::OnAirBrakesApplied, &Self::OnAirBrakesReleased);
	update(mLastDynamicBraking, mDynamicBrakePct > Noticeable, &Self::OnDynamicBrakesApplied, &Self::OnDynamicBrakesReleased);
	update(mLastThrottle, mTractionPct > Noticeable, &Self::OnThrottleApplied, &Self::OnThrottleReleased);
}

void UQPTrainSoundComponent::RestartSounds_Implementation()
{
	mLastMoving = mSpeed > 0.5f;
	mLastMoving ? OnStartedMoving() : StartIdleSounds();
}
