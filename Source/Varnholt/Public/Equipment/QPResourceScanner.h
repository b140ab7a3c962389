#pragma once

#include "Equipment/QPEquipment.h"
#include "QPResourceScanner.generated.h"

/** Shows the way to the next deposits. */
UCLASS()
class VARNHOLT_API AQPResourceScanner : public AQPEquipment
{
	GENERATED_BODY()
};
