#pragma once

#include "UObject/Object.h"
#include "QPScannableDetails.generated.h"

/** How a scanner shows one kind of thing, for kinds whose look depends on the world. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPScannableDetails : public UObject
{
	GENERATED_BODY()
};
