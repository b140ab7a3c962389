#pragma once

#include "Holograms/Logistics/QPPoleHologram.h"
#include "QPConveyorPoleHologram.generated.h"

class UQPFactoryConnectionComponent;

/** The preview of a pole for belts: by itself, or as the end of a belt's preview. */
UCLASS()
class VARNHOLT_API AQPConveyorPoleHologram : public AQPPoleHologram
{
	GENERATED_BODY()
public:
	AQPConveyorPoleHologram();

	void BeginPlay() override;

	/** Where belts end. */
	UQPFactoryConnectionComponent* GetSnapConnection() const { return mSnapConnection; }
	/** Stands so that belts end at that connection. It counts as snapped to what the belt is snapped to. */
	void SnapToConnection(const UQPFactoryConnectionComponent* connection, const AQPBuildableHologram* belt);
	void SetSnappBuilding(AQPBuildable* buildable) { mSnappedBuilding = buildable; }

private:
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mSnapConnection;
};
