#pragma once

#include "Holograms/Structures/QPFoundationHologram.h"
#include "QPRampHologram.generated.h"

/** The preview of a slope. A row of them goes on down the slope, or side by side. */
UCLASS()
class VARNHOLT_API AQPRampHologram : public AQPFoundationHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	FVector GetZoopStep(int32 axis) const override;
	/** It may have a row each way. */
	bool AreMessageMembersSound() const override { return AQPFactoryBuildingHologram::AreMessageMembersSound(); }
	void SetZoopFromHitresult(const FHitResult& hitResult) override;

private:
	bool mIsRoof = false;
};
