#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "Holograms/QPHologram.h"
#include "QPVehicleHologram.generated.h"

class AQPVehicle;

/** The preview of a vehicle, which is built at once and belongs to whoever builds it. */
UCLASS()
class VARNHOLT_API AQPVehicleHologram : public AQPHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

protected:
	/** Null when it could not be made. */
	virtual AQPVehicle* ConstructVehicle(FNetConstructionID constructionID);
	/** Tells it what it has to know before it begins to play. */
	virtual void ConfigureVehicle(AQPVehicle* vehicle) const {}
	/** It begins there, whatever it touches; others look for a free place near by. */
	virtual bool MustStandExactlyThere() const { return false; }
	/** Where the vehicle begins. */
	virtual FTransform GetVehicleTransform() const { return GetActorTransform(); }

	/** How it is shown: as new vehicles are painted. */
	UPROPERTY()
	FFactoryCustomizationData mCustomizationData;
};
