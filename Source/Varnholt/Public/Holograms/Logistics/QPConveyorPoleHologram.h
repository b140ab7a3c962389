#pragma once

#include "Holograms/Logistics/QPPoleHologram.h"
#include "QPConveyorPoleHologram.generated.h"

class UQPFactoryConnectionComponent;

/** Preview of a conveyor pole, either on its own or as a child at the end of a belt's preview */
UCLASS()
class VARNHOLT_API AQPConveyorPoleHologram : public AQPPoleHologram
{
	GENERATED_BODY()
public:
	AQPConveyorPoleHologram();

	void BeginPlay() override;

	/** The pole's own connection, at which a belt can end */
	UQPFactoryConnectionComponent* GetSnapConnection() const { return mSnapConnection; }
	/** Places the pole so that the belt ends at `connection`. The pole snaps to the same building as the belt's preview. */
	void SnapToConnection(const UQPFactoryConnectionComponent* connection, const AQPBuildableHologram* belt);
	void SetSnappBuilding(AQPBuildable* buildable) { mSnappedBuilding = buildable; }

private:
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mSnapConnection;
};
