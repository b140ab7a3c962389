#pragma once

#include "SampleThingRequests.h"
#include "Templates/SubclassOf.h"
#include "SampleTestBuildingRequests.generated.h"

class UQPItemDescriptor;

/** Requests for test buildings, which create or destroy any amount of items. Settings that the opened building lacks are ignored. */
UCLASS()
class SAMPLESCRIPTS_API USampleTestBuildingRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Sets the item that the source creates. Null for none. */
	UFUNCTION(Server, Reliable)
	void Server_SetSource(TSubclassOf<UQPItemDescriptor> item);
	/** Turns the building on or off. Only for buildings that handle fluids. */
	UFUNCTION(Server, Reliable)
	void Server_SetEnabled(bool isEnabled);
	/** Sets the rate, in items or cubic meters per minute. 0 for no limit. */
	UFUNCTION(Server, Reliable)
	void Server_SetRate(float rate);
	/** Sets the pressure that a source adds, or that a sink requires, in meters. */
	UFUNCTION(Server, Reliable)
	void Server_SetPressure(float pressure);
	/** Sets how many cubic meters have to be in the pipe before the sink takes any. */
	UFUNCTION(Server, Reliable)
	void Server_SetMinimumContent(float content);
};
