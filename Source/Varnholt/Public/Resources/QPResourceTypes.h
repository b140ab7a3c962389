#pragma once

#include "UObject/ObjectMacros.h"
#include "QPResourceTypes.generated.h"

/** Purity of a node, which determines how fast its resource is extracted. */
UENUM(BlueprintType)
enum class EResourcePurity : uint8
{
	RP_Inpure UMETA(DisplayName = "Impure"),
	RP_Normal UMETA(DisplayName = "Normal"),
	RP_Pure UMETA(DisplayName = "Pure"),
	RP_MAX UMETA(Hidden),
};

UENUM(BlueprintType)
enum class EResourceAmount : uint8
{
	RA_Poor UMETA(DisplayName = "Poor"),
	RA_Normal UMETA(DisplayName = "Normal"),
	RA_Rich UMETA(DisplayName = "Rich"),
	RA_Infinite UMETA(DisplayName = "Infinite"),
	RA_MAX UMETA(Hidden),
};
