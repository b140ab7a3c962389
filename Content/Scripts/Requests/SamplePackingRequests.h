#pragma once

#include "SampleThingRequests.h"
#include "SamplePackingRequests.generated.h"

/** Requests for the packing game that the player has open. */
UCLASS()
class SAMPLESCRIPTS_API USamplePackingRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Reports the result of a packing game. If it is the best result for this box, all players see it. */
	UFUNCTION(Server, Reliable)
	void Server_TellResult(int32 box, const TArray<uint8>& drops);
};
