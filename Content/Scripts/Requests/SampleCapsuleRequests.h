#pragma once

#include "SampleThingRequests.h"
#include "SampleCapsuleRequests.generated.h"

/** What players do with the capsule that they have open. */
UCLASS()
class SAMPLESCRIPTS_API USampleCapsuleRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** For its price. */
	UFUNCTION(Server, Reliable)
	void Server_OpenCapsule();
	/** Once it is empty. */
	UFUNCTION(Server, Reliable)
	void Server_ClearAway();
};
