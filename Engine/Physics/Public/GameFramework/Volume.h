#pragma once

#include "GameFramework/Actor.h"
#include "Volume.generated.h"

class UBrushComponent;

/** An actor that marks a space. Its brush defines the shape. */
UCLASS(Abstract)
class ENGINE_API AVolume : public AActor
{
	GENERATED_BODY()

public:
	explicit AVolume(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/**
	 * Returns true if the distance from the brush to the point is at most the radius. outDistanceToPoint is always set: 0 inside, negative
	 * without a body.
	 */
	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) const;
	FBoxSphereBounds GetBounds() const;
	UBrushComponent* GetBrushComponent() const { return BrushComponent; }

private:
	UPROPERTY()
	TObjectPtr<UBrushComponent> BrushComponent;
};
