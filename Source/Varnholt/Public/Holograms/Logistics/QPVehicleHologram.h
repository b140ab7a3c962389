#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "Holograms/QPHologram.h"
#include "QPVehicleHologram.generated.h"

class AQPVehicle;

/** Preview of a vehicle. It is built with one click, and belongs to the player who builds it. */
UCLASS()
class VARNHOLT_API AQPVehicleHologram : public AQPHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

protected:
	/** Returns null if the vehicle could not be spawned. */
	virtual AQPVehicle* ConstructVehicle(FNetConstructionID constructionID);
	/** Called before the vehicle's BeginPlay. */
	virtual void ConfigureVehicle(AQPVehicle* vehicle) const {}
	/** Returns true to spawn the vehicle exactly at its transform, even if it overlaps something. False allows a free location nearby. */
	virtual bool MustStandExactlyThere() const { return false; }
	virtual FTransform GetVehicleTransform() const { return GetActorTransform(); }

	/** Default colors of new vehicles, which the preview shows */
	UPROPERTY()
	FFactoryCustomizationData mCustomizationData;
};
