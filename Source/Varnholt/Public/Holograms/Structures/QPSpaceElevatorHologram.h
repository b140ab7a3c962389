#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPSpaceElevatorHologram.generated.h"

/** A world has one lift to orbit. */
UCLASS()
class VARNHOLT_API AQPSpaceElevatorHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
protected:
	void CheckValidPlacement() override;
};
