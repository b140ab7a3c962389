#pragma once

#include "GameFramework/MovementComponent.h"
#include "RotatingMovementComponent.generated.h"

/** Turns while it is active. */
UCLASS()
class ENGINE_API URotatingMovementComponent : public UMovementComponent
{
	GENERATED_BODY()

public:
	explicit URotatingMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	/** Degrees a second. */
	UPROPERTY()
	FRotator RotationRate = FRotator(0, 180, 0);
	/** The point it turns about, in the component's own space. */
	UPROPERTY()
	FVector PivotTranslation = FVector::ZeroVector;
	UPROPERTY()
	uint8 bRotationInLocalSpace : 1 = true;
};
