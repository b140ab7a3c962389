#pragma once

#include "Holograms/Structures/QPFoundationHologram.h"
#include "QPRampHologram.generated.h"

/** Preview of a ramp. Rows continue along the slope, or sideways. */
UCLASS()
class VARNHOLT_API AQPRampHologram : public AQPFoundationHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	FVector GetZoopStep(int32 axis) const override;
	/** Skips the check of AQPFoundationHologram, which allows only one row. Ramps can have a row in each direction. */
	bool AreMessageMembersSound() const override { return AQPFactoryBuildingHologram::AreMessageMembersSound(); }
	void SetZoopFromHitresult(const FHitResult& hitResult) override;

private:
	bool mIsRoof = false;
};
