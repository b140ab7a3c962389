#pragma once

#include "SampleCamp.h"
#include "RailwayCamp.generated.h"

/**
 * Leaves what somebody wants who lays a railway: a drill on iron and a pump in a pond, with power, and parts for a line from there to
 * where the ground is still free. Players know how to build railways from then on. It does so once, and is gone then.
 */
UCLASS()
class SAMPLESCRIPTS_API ARailwayCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
