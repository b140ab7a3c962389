#pragma once

#include "Common/QPConstructDisqualifier.h"
#include "QPBlueprintDismantleDisqualifiers.generated.h"

/** There are buildings in the designer. */
UCLASS()
class VARNHOLT_API UQPDDBuildablesInsideBlueprintDesigner : public UQPConstructDisqualifier
{
	GENERATED_BODY()
public:
	UQPDDBuildablesInsideBlueprintDesigner()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/OccupiedBlueprintDesigner"))
	{
	}
};
