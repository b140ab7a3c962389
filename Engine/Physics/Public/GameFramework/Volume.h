#pragma once

#include "GameFramework/Actor.h"
#include "Volume.generated.h"

class UBrushComponent;

/** A piece of space with a meaning, in the shape of its brush. */
UCLASS(Abstract)
class ENGINE_API AVolume : public AActor
{
	GENERATED_BODY()

public:
	explicit AVolume(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/**
	 * True when the brush is no farther than the radius. The distance is written in every case: 0 inside, the real one outside,
	 * negative without a body.
	 */
	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) const;
	FBoxSphereBounds GetBounds() const;
	UBrushComponent* GetBrushComponent() const { return BrushComponent; }

private:
	UPROPERTY()
	TObjectPtr<UBrushComponent> BrushComponent;
};
