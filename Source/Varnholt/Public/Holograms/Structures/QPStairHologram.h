#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPStairHologram.generated.h"

enum class EBuildableStairDirection : uint8;

/** Stairs stand in the middle of a floor, and nowhere else. */
UCLASS()
class VARNHOLT_API AQPStairHologram : public AQPFactoryBuildingHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	void CheckValidPlacement() override;

private:
	EBuildableStairDirection mStairDirection{};
	/** Its place is in the middle of it. */
	float mHeight = 0.f;
};
