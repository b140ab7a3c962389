#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPStairHologram.generated.h"

enum class EBuildableStairDirection : uint8;

/** Preview of stairs, which can only be placed in the middle of a floor */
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
	/** Height of the stairs. The location of the stairs is at half of this height. */
	float mHeight = 0.f;
};
