#pragma once

#include "SampleThingRequests.h"
#include "SampleCapsuleRequests.generated.h"

/** Requests for the capsule that the player has open. */
UCLASS()
class SAMPLESCRIPTS_API USampleCapsuleRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Opens the capsule if the player pays its price. */
	UFUNCTION(Server, Reliable)
	void Server_OpenCapsule();
	/** Removes the capsule once it is empty. */
	UFUNCTION(Server, Reliable)
	void Server_ClearAway();
};
