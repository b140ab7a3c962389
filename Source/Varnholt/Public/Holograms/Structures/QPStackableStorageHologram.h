#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPStackableStorageHologram.generated.h"

class AQPBuildableStorage;

/** Containers go on top of each other. */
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

private:
	/** Null unless both can be stacked. */
	AQPBuildableStorage* FindStackBelow(const FHitResult& hitResult) const;

	float mStackingHeight = 400.f;
};
