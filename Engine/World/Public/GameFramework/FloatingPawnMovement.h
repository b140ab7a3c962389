#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "FloatingPawnMovement.generated.h"

/** Flies in the direction of the input, without gravity. */
UCLASS()
class ENGINE_API UFloatingPawnMovement : public UPawnMovementComponent
{
	GENERATED_BODY()

public:
	explicit UFloatingPawnMovement(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	float GetMaxSpeed() const override { return MaxSpeed; }

	UPROPERTY()
	float MaxSpeed = 1200.f;
	UPROPERTY()
	float Acceleration = 4000.f;
	UPROPERTY()
	float Deceleration = 8000.f;
	UPROPERTY()
	float TurningBoost = 8.f;

protected:
	virtual void ApplyControlInputToVelocity(float deltaTime);
};
