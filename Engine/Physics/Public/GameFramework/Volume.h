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
	 * Returns true if the point is at most `sphereRadius` away from the volume.
	 * @param outDistanceToPoint   distance to the volume: 0 inside, negative if the volume has no collision
	 */
	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) const;
	FBoxSphereBounds GetBounds() const;
	UBrushComponent* GetBrushComponent() const { return BrushComponent; }

private:
	UPROPERTY()
	TObjectPtr<UBrushComponent> BrushComponent;
};
