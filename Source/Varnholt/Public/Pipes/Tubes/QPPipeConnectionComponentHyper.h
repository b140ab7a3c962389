#pragma once

#include "Pipes/QPPipeConnectionComponentBase.h"
#include "QPPipeConnectionComponentHyper.generated.h"

/** The end of a tube. */
UCLASS()
class VARNHOLT_API UQPPipeConnectionComponentHyper : public UQPPipeConnectionComponentBase
{
	GENERATED_BODY()
};
