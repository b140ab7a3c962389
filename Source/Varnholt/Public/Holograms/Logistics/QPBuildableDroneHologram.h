#pragma once

#include "Holograms/Logistics/QPVehicleHologram.h"
#include "QPBuildableDroneHologram.generated.h"

class AQPBuildableDroneStation;

/** Preview of a drone. It can only be placed on a drone station that has no drone yet. */
UCLASS()
class VARNHOLT_API AQPBuildableDroneHologram : public AQPVehicleHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void GetIgnoredClearanceActors(TArray<AActor*>& out_actors) const override;

protected:
	void CheckValidPlacement() override;
	AQPVehicle* ConstructVehicle(FNetConstructionID constructionID) override;

private:
	void Unsnap();
	/** Returns the reason why no drone can be placed on the snapped station, or null. */
	TSubclassOf<UQPConstructDisqualifier> FindObstacle() const;

	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableDroneStation> mSnappedStation;
};
