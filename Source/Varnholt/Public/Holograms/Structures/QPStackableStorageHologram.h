#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPStackableStorageHologram.generated.h"

class AQPBuildableStorage;

/** Preview of a container. Containers can be stacked. */
UCLASS()
class VARNHOLT_API AQPStackableStorageHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override;
	bool CanStack() const;

protected:
	bool StandsOnLegs() const override { return !IsStacked() && Super::StandsOnLegs(); }

private:
	bool IsStacked() const;
	/** Returns the container at which the player aims. Null unless both this container and the new one can be stacked. */
	AQPBuildableStorage* FindStackBelow(const FHitResult& hitResult) const;

	float mStackingHeight = 400.f;
};
