#pragma once

#include "SampleThingRequests.h"
#include "Templates/SubclassOf.h"
#include "SampleTestBuildingRequests.generated.h"

class UQPItemDescriptor;

/** What testers set at buildings that make and swallow things without end. Those that the opened one does not have change nothing. */
UCLASS()
class SAMPLESCRIPTS_API USampleTestBuildingRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** What a source gives. Null for nothing. */
	UFUNCTION(Server, Reliable)
	void Server_SetSource(TSubclassOf<UQPItemDescriptor> item);
	/** For fluids. */
	UFUNCTION(Server, Reliable)
	void Server_SetEnabled(bool isEnabled);
	/** Items or cubic metres a minute. 0 for as many as there is room for. */
	UFUNCTION(Server, Reliable)
	void Server_SetRate(float rate);
	/** Metres: what a source adds, or what a sink waits for. */
	UFUNCTION(Server, Reliable)
	void Server_SetPressure(float pressure);
	/** Cubic metres that a sink waits for. */
	UFUNCTION(Server, Reliable)
	void Server_SetMinimumContent(float content);
};
