#pragma once

#include "NavAreas/NavArea.h"
#include "QPNavArea_Water.generated.h"

/** Only who can swim goes there. */
UCLASS()
class VARNHOLT_API UQPNavArea_Water : public UNavArea
{
	GENERATED_BODY()
};
