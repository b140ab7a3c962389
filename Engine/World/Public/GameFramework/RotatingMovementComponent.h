#pragma once

#include "GameFramework/MovementComponent.h"
#include "RotatingMovementComponent.generated.h"

/** Rotates the updated component while this component is active. */
UCLASS()
class ENGINE_API URotatingMovementComponent : public UMovementComponent
{
	GENERATED_BODY()

public:
	explicit URotatingMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	/** Speed of the rotation around each axis, in degrees per second. */
	UPROPERTY()
	FRotator RotationRate = FRotator(0, 180, 0);
	/** Center of the rotation, relative to the updated component. */
	UPROPERTY()
	FVector PivotTranslation = FVector::ZeroVector;
	UPROPERTY()
	uint8 bRotationInLocalSpace : 1 = true;
};
