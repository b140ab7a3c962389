#pragma once

#include "Equipment/QPEquipment.h"
#include "QPBuildGun.generated.h"

/** With it players build, paint and take down. */
UCLASS()
class VARNHOLT_API AQPBuildGun : public AQPEquipment
{
	GENERATED_BODY()
};
