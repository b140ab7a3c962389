#pragma once

#include "SampleThingRequests.h"
#include "SamplePackingRequests.generated.h"

/** What somebody has reached at the opened packing game. */
UCLASS()
class SAMPLESCRIPTS_API USamplePackingRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Counts for everybody if nobody was better at that box. */
	UFUNCTION(Server, Reliable)
	void Server_TellResult(int32 box, const TArray<uint8>& drops);
};
