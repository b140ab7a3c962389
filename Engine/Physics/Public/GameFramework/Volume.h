#pragma once

#include "GameFramework/Actor.h"
#include "Volume.generated.h"

class UBrushComponent;

/** An actor that marks a part of the world. Its brush component defines the shape. */
UCLASS(Abstract)
class ENGINE_API AVolume : public AActor
{
	GENERATED_BODY()

public:
	explicit AVolume(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/**
	 * Returns true if the point is inside the brush, or at most `sphereRadius` away from it. Sets outDistanceToPoint to the distance, which
	 * is 0 inside the brush. If the brush has no body, returns false and a negative distance.
	 */
	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) const;
	FBoxSphereBounds GetBounds() const;
	UBrushComponent* GetBrushComponent() const { return BrushComponent; }

private:
	UPROPERTY()
	TObjectPtr<UBrushComponent> BrushComponent;
};
