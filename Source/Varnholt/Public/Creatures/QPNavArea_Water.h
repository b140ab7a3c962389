#pragma once

#include "NavAreas/NavArea.h"
#include "QPNavArea_Water.generated.h"

/** Navigation area of water volumes. Only for characters that can swim. */
UCLASS()
class VARNHOLT_API UQPNavArea_Water : public UNavArea
{
	GENERATED_BODY()
};
