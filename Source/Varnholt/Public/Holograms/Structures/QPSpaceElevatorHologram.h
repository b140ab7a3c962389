#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPSpaceElevatorHologram.generated.h"

/** Preview of the space elevator. A world can only have one. */
UCLASS()
class VARNHOLT_API AQPSpaceElevatorHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
protected:
	void CheckValidPlacement() override;
};
